// What shapes the outside pages that the dashboard shows: the ad filter, the embed Referer, the roadmap file.
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { FilteredRequest, Platform } from '../../platform/platform.ts';
import { makeUpPlatform } from '../../tests/made-up-platform.ts';
import { until } from '../../tests/until.ts';
import { judge, readHostList, setupAdblock } from './adblock.ts';
import { withEmbedReferer } from './embed-referer.ts';
import { createRoadmap } from './roadmap.ts';

/**
 * Its site, by the last two labels, is fandom.com, so requests to other fandom.com hosts count as
 * the page's own.
 */
const WIKI = 'https://embertide.fandom.com/wiki/Lantern';

test('ads are blocked on content pages of other sites only', () => {
  // The text mixes line endings, case, indentation and a blank line on purpose. It must come out
  // as four entries: ads.example, tracker.wide.test, zip and fandom.com.
  const hosts = readHostList('# ads\r\nADS.example\r\n\r\n  tracker.wide.test\nzip\nfandom.com');
  // A listed name covers its subdomains but not its parent: tracker.wide.test leaves wide.test
  // allowed, while the single label zip blocks evil.zip. Names match by whole labels, so
  // notads.example passes and notsteampowered.com gets no storefront exemption. A page may load
  // from its own site even when that is listed, as static.fandom.com shows.
  const cases: [string, string, ReturnType<typeof judge>][] = [
    ['https://ads.example/a.js', WIKI, 'blocked'],
    ['http://deep.er.ads.example/a.js', WIKI, 'blocked'],
    ['https://notads.example/a.js', WIKI, 'allowed'],
    ['https://wide.test/a.js', WIKI, 'allowed'],
    ['https://evil.zip/a.js', WIKI, 'blocked'],
    ['https://ads.example/a.js', 'https://news.ads.example/', 'allowed'],
    ['https://static.fandom.com/a.js', WIKI, 'allowed'],
    ['https://ads.example/a.js', 'https://store.steampowered.com/app/570/', 'untouched'],
    ['https://ads.example/a.js', 'https://notsteampowered.com/', 'blocked'],
    ['https://ads.example/a.js', 'about:blank', 'untouched'],
    ['https://ads.example/a.js', '', 'untouched'],
    ['data:text/javascript,1', WIKI, 'untouched'],
  ];
  for (const [url, pageUrl, verdict] of cases) {
    assert.equal(judge(hosts, { url, pageUrl, isPage: false }), verdict, `${url} on ${pageUrl}`);
  }
  // Opening a listed host as a page is left alone; the list applies only to what a page loads.
  assert.equal(judge(hosts, { url: 'https://ads.example/', pageUrl: WIKI, isPage: true }), 'untouched');
});

test('the filter counts its decisions, and is absent without a list', async t => {
  const { platform } = makeUpPlatform(t);
  const { appDir, profileDir } = platform.app;
  // Setup hands its filter over here, so the length tells whether blocking was switched on at all.
  const filters: ((request: FilteredRequest) => boolean)[] = [];
  const sleepers: (() => void)[] = [];
  const writes: Promise<void>[] = [];
  // Only the members that setup and its counter use are replaced. The sleep ends when the test
  // calls the stored wake function, so no real time has to pass.
  const shop = {
    ...platform,
    appFiles: { readText: () => readFileSync(join(appDir, 'list.txt'), 'utf8') },
    // Windows keeps a folder for as long as a file in it is open, so the test outlasts the write.
    files: {
      write(path: string, text: string) {
        writes.push(platform.files.write(path, text));
        return writes.at(-1);
      },
    },
    clock: { sleep: () => new Promise<void>(wake => sleepers.push(wake)) },
    web: { filterRequests: (partition: string, filter: (typeof filters)[0]) => filters.push(filter) && partition },
  } as unknown as Platform;

  // The first call finds no list file and the second a list with only a comment. Neither may
  // register a filter.
  setupAdblock(shop);
  writeFileSync(join(appDir, 'list.txt'), '# nothing but words\n');
  setupAdblock(shop);
  assert.equal(filters.length, 0);

  writeFileSync(join(appDir, 'list.txt'), 'ads.example');
  setupAdblock(shop);
  // The filter answers true to let a request through and false to stop it.
  const ask = (url: string, pageUrl = WIKI) => filters[0]?.({ url, pageUrl, isPage: false });
  assert.deepEqual(
    [
      ask('https://ads.example/1'),
      ask('https://ads.example/2'),
      ask('https://cdn.example/'),
      ask('https://ads.example/', ''),
    ],
    [false, false, true, true],
  );
  platform.blockingFiles.makeDir(profileDir());
  // Three requests were counted but only one sleep began, because a flush that is already due
  // takes in the later counts too.
  assert.equal(sleepers.length, 1);
  sleepers[0]?.();
  // The write starts some turns after the wake-up, so the test waits for it to appear and then for
  // it to finish before it reads the file. The request without a page address passed but was
  // untouched, so allowed stays at 1.
  await until(() => writes.length);
  await writes[0];
  assert.deepEqual(JSON.parse(readFileSync(join(profileDir(), 'adblock-stats.json'), 'utf8')), {
    blocked: 2,
    allowed: 1,
    hosts: { 'ads.example': 2 },
  });
});

test('an embedded player names a real site, unless its request names one already', () => {
  const site = { Referer: 'https://www.dunmarrow.example/' };
  const cases: [Record<string, string>, Record<string, string>][] = [
    [{}, site],
    [{ Referer: 'http://127.0.0.1:48231/' }, site],
    [
      { referer: 'HTTP://LocalHost', Accept: '*/*' },
      { ...site, Accept: '*/*' },
    ],
    [{ REFERER: 'http://[::1]/x' }, site],
    [{ referer: 'https://localhost.example/' }, { referer: 'https://localhost.example/' }],
    [{ Referer: 'http://127.0.0.10/' }, { Referer: 'http://127.0.0.10/' }],
  ];
  for (const [before, after] of cases) assert.deepEqual(withEmbedReferer(before), after);
});

test('the roadmap board takes what it can read, once', t => {
  const { platform } = makeUpPlatform(t);
  const log: string[] = [];
  // Each call builds a fresh board over the file as it then stands and asks twice, so a repeated
  // read would show up as a second log line. Null writes no file.
  const boardOf = (text: string | null) => {
    if (text !== null) writeFileSync(join(platform.app.appDir, 'roadmap-data.json'), text);
    const { roadmapGetState } = createRoadmap({
      platform,
      mainDiag: (tag, message) => log.push(`[${tag}] ${message}`),
    });
    roadmapGetState();
    const answer = roadmapGetState();
    return answer.ok && answer.state;
  };
  const empty = { bugs: [], future: [], ideas: [] };
  assert.deepEqual(boardOf(null), empty);
  assert.equal(log.length, 1);
  assert.match(log[0] ?? '', /^\[settings\] roadmap data unreadable, opening an empty board: /);
  assert.deepEqual(boardOf('[1]'), empty);
  // Entries without text are dropped, a missing done becomes false, unknown fields vanish, and a
  // list that is not a list turns empty.
  assert.deepEqual(boardOf('{"bugs":[{"text":"a","more":1},{"text":""},null,{"text":"b","done":true}],"ideas":"x"}'), {
    ...empty,
    bugs: [
      { text: 'a', done: false },
      { text: 'b', done: true },
    ],
  });
  // Content of the wrong shape is not logged; the one line is still that of the absent file.
  assert.equal(log.length, 1);

  // The path is relative, so the tests must start in the project's root folder. An entry in the
  // real file that the reader would drop or alter fails here.
  const shipped = JSON.parse(readFileSync('assets/host/roadmap-data.json', 'utf8'));
  assert.deepEqual(boardOf(JSON.stringify(shipped)), {
    bugs: shipped.bugs,
    future: shipped.future,
    ideas: shipped.ideas,
  });
});
