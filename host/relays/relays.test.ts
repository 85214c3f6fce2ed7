/*
 * Runs the web relays against a small HTTP server on this machine, with the real fetch in between.
 * A test sets how the server answers, calls a relay, and then checks the result together with the
 * requests, log lines and opened links that were recorded. Those records are shared by all tests
 * and emptied before each one, so the tests must not run side by side. The service addresses are
 * redirected to the server before the first test and put back after the last.
 */
import assert from 'node:assert/strict';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { after, before, beforeEach, test } from 'node:test';
import { gzipSync } from 'node:zlib';
import { SERVICES } from '../../common/services.ts';
import { createFetch } from '../../platform/node/fetch.ts';
import type { Platform } from '../../platform/platform.ts';
import { processorMs } from '../../tests/processor-time.ts';
import { newsLeadImage } from './news.ts';
import { createWebRelays } from './relays.ts';

// Every outside service is this one small server; each test says how it answers.
let answer: (request: IncomingMessage, response: ServerResponse) => void;
let asked: IncomingMessage[];
let log: string[];
let opened: string[];
/**
 * When set, it replaces the time limit that a relay asks for, so tests of hanging answers end
 * quickly.
 */
let timeoutMs: number | undefined;

const fetch = createFetch();
const server = createServer((request, response) => {
  asked.push(request);
  answer(request, response);
});
const platform = {
  web: {
    // The override is spread last to win over the relay's own limit; while it is undefined, the
    // spread adds nothing.
    fetch: (url: string, options = {}) => fetch(url, { ...options, ...(timeoutMs && { timeoutMs }) }),
  },
  system: {
    async openLink(url: string) {
      // Stands for a system that has no program for the link.
      if (url.includes('no-browser')) throw new Error('No program opens this link.');
      opened.push(url);
    },
  },
} as unknown as Platform;
/**
 * The relays are built before the server has an address. This works because they read SERVICES at
 * the time of a call.
 */
const relays = createWebRelays({ platform, mainDiag: (tag, message) => log.push(`[${tag}] ${message}`) });
/**
 * A copy, since the setup below changes the shared object itself.
 */
const genuine = { ...SERVICES };
let local = '';

before(async () => {
  // Port 0 lets the system choose a free one, so the address is known only once the server
  // listens.
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
  local = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  Object.assign(SERVICES, { youtube: local, steamApi: local, sgdb: local });
});
after(() => {
  Object.assign(SERVICES, genuine);
  // Some tests leave answers open for good, and close alone would wait for those connections.
  server.closeAllConnections();
  server.close();
});
beforeEach(() => {
  asked = [];
  log = [];
  opened = [];
  timeoutMs = undefined;
});

const json = (value: unknown) => (_request: unknown, response: ServerResponse) => response.end(JSON.stringify(value));
const status = (code: number) => (_request: unknown, response: ServerResponse) => response.writeHead(code).end('no');

/**
 * The stray brace after the script keeps a reader from simply cutting at the last brace of the
 * page.
 */
const resultsPage = (contents: unknown) =>
  `<!doctype html><title>results</title><script>var ytInitialData = ${JSON.stringify({ contents })};</script>}`;
/**
 * The empty run in the middle must not disturb the joined title.
 */
const video = (videoId: string, more = {}) => ({
  videoRenderer: { videoId, title: { runs: [{ text: `Title ` }, {}, { text: videoId }] }, ...more },
});

test('a video search reads the first results out of the page', async () => {
  const owner = (name: string) => ({ runs: [{ text: name }] });
  // Covers the uneven shapes of a result: a brace inside a string, three places for the channel
  // name, a video nested in a shelf, a repeated id and an entry without one. Ten distinct ids
  // remain, more than the eight that are returned.
  const videos = [
    video('one', { ownerText: owner('A } brace'), lengthText: { simpleText: '3:21' } }),
    video('two', { ownerText: { runs: [] }, longBylineText: owner('Long') }),
    { shelf: { items: [video('three', { shortBylineText: 'Short' }), video('one')] } },
    { videoRenderer: { title: 'No id' } },
    ...['five', 'six', 'seven', 'eight', 'nine', 'ten', 'eleven'].map(id => video(id)),
  ];
  answer = (_request, response) => response.end(resultsPage(videos));
  // Without its outer spaces the search has exactly 200 characters, the longest that is accepted,
  // so trimming must come before the length check.
  const found = await relays.searchYouTube(`  ${'ember tide &'.padEnd(200, 'x')} `);
  assert.ok(found.ok);
  // Compares the order over whatever length came back; the count has its own check below.
  assert.deepEqual(
    found.results.map(result => result.id),
    ['one', 'two', 'three', 'five', 'six', 'seven', 'eight', 'nine'].slice(0, found.results.length),
  );
  assert.equal(found.results.length, 8);
  assert.deepEqual(found.results[0], {
    id: 'one',
    title: 'Title one',
    channel: 'A } brace',
    duration: '3:21',
    thumb: 'https://i.ytimg.com/vi/one/mqdefault.jpg',
  });
  // The channel comes from the owner, then the long byline, then the short one, which may be plain
  // text. The fourth video has none and gets an empty name.
  assert.deepEqual(
    found.results.slice(1, 4).map(result => result.channel),
    ['Long', 'Short', ''],
  );
  const request = asked[0];
  // The & has to arrive encoded, or it would end the search text and begin another parameter.
  assert.match(request?.url ?? '', /^\/results\?search_query=ember%20tide%20%26x+&ucbcb=1$/);
  assert.match(request?.headers['user-agent'] ?? '', /^Mozilla.* Chrome\/\d+/);
  assert.equal(request?.headers['accept-language'], 'en-US,en;q=0.9');
});

test('a video search that finds nothing says why', async () => {
  const page = (text: string) => (_request: unknown, response: ServerResponse) => response.end(text);
  // An object that never closes counts as a page without results, while one that closes but does
  // not parse counts as a changed format. An empty list and a dropped connection have their own
  // messages.
  const cases: [typeof answer, RegExp][] = [
    [status(429), /^YouTube returned 429 — try again in a moment\.$/],
    [page('<html>Before you continue</html>'), /^YouTube did not return search results/],
    [page('ytInitialData = {"open": [{'), /^YouTube did not return search results/],
    [page('ytInitialData = {not: json}'), /^YouTube changed its page format/],
    [page(resultsPage([])), /^No videos found/],
    [(_request, response) => response.destroy(), /^YouTube search failed \(.*connection was lost\) — check the conn/],
  ];
  for (const [how, error] of cases) {
    answer = how;
    const found = await relays.searchYouTube('ember tide');
    assert.match(found.ok ? '' : found.error, error);
  }
  // Both refusals below must happen before anything is sent.
  asked = [];
  assert.deepEqual(await relays.searchYouTube('   '), { ok: false, error: 'Type a search first.' });
  assert.deepEqual(await relays.searchYouTube('x'.repeat(201)), { ok: false, error: 'That search is too long.' });
  assert.equal(asked.length, 0);
  assert.deepEqual(log, []);
});

test('news come newest first, at most four, with their lead image', async () => {
  // The undated item stands second, so it must be moved behind the others by the sort. With five
  // items and room for four, it is the one cut off.
  const dates = [5, undefined, 4, 3, 2];
  const newsitems = dates.map(date => ({
    title: `Day ${date}`,
    url: 'https://news',
    date,
    contents: '[img]http://a/b.png[/img]',
  }));
  answer = json({ appnews: { newsitems } });
  const news = await relays.fetchNews(' 570 ');
  assert.ok(news.ok);
  assert.deepEqual(
    news.items.map(item => item.d),
    [5, 4, 3, 2],
  );
  assert.deepEqual(news.items[0], {
    t: 'Day 5',
    u: 'https://news',
    d: 5,
    s: 'Community Announcements',
    c: '[img]http://a/b.png[/img]',
    img: 'http://a/b.png',
  });
  assert.equal(
    asked[0]?.url,
    '/ISteamNews/GetNewsForApp/v2/?appid=570&count=10&maxlength=0&format=json&feeds=steam_community_announcements',
  );

  // A game without announcements is a success with an empty list.
  answer = json({ appnews: {} });
  assert.deepEqual(await relays.fetchNews(570), { ok: true, items: [] });
  assert.deepEqual(await relays.fetchNews('570/../x'), { ok: false, error: 'No Steam app id.' });
  answer = status(503);
  assert.deepEqual(await relays.fetchNews(570), { ok: false, error: 'Steam returned 503' });
  // Only the refused request is logged; the malformed id is not.
  assert.deepEqual(log, ['[steam] news fetch failed for appid 570: http 503 from ISteamNews/GetNewsForApp']);
});

test('the lead image is the first kind of picture that a body holds', () => {
  const clan = 'https://clan.akamai.steamstatic.com/images/';
  // The first and fourth bodies hold two pictures, and the later one wins because its pattern
  // comes first. In the second, data-src is passed over, since a hyphen may not stand before src.
  // Placeholders become full image addresses, and a bare address ends at the space. Other schemes
  // and relative paths give no picture.
  const cases: [string, string][] = [
    ['<IMG alt="x" SRC="https://a/html.png"> later [IMG]https://a/bb.png[/img]', 'https://a/bb.png'],
    ["<img data-src='https://a/lazy.png' src='https://a/html.png'>", 'https://a/html.png'],
    ['[img]{STEAM_CLAN_IMAGE}/123/ab.PNG[/img] {STEAM_CLAN_IMAGE}/9/c.jpg', `${clan}123/ab.PNG`],
    ['[img src="https://a/quoted b.png"][/img] [img = "https://a/equals.png"]', 'https://a/equals.png'],
    ['[img src="{STEAM_CLAN_LOC_IMAGE}/123/ab.png"][/img]', `${clan}123/ab.png`],
    ['[img src="https://a/quoted b.png"][/img]', 'https://a/quoted b.png'],
    ['[img src=https://a/bare.png width=3]', 'https://a/bare.png'],
    ['[img]ftp://a/b.png[/img] <img src="/local.png">', ''],
    ['', ''],
  ];
  for (const [body, image] of cases) assert.equal(newsLeadImage(body), image);

  // Each piece is the beginning of a picture that never completes. With 200,000 in a row, a
  // pattern that rescans the rest from every start would far exceed the limit. Processor time is
  // measured, so other load on the machine counts less.
  const hostile = ['<img src', '{STEAM_CLAN_IMAGE}/', '[img]https://', '[img src= ', '[img ='];
  for (const piece of hostile) {
    const costMs = processorMs(() => newsLeadImage(piece.repeat(200_000)));
    assert.ok(costMs < 1000, `${costMs} ms for ${piece}`);
  }
});

test('the SteamGridDB relay tells the page and the log how it went, and never the key', async () => {
  const key = 'secret-key';
  // Gives what the page gets and what was logged as a pair. The log is emptied on each call,
  // because one test asks many times. An undefined answer falls back to the default one.
  const ask = async (path: string, how: typeof answer = json({}), sent = key) => {
    answer = how;
    log = [];
    const got = await relays.sgdbApi({ path, key: sent });
    return [got.ok ? got.body : got.error, log.join()];
  };
  // The log gives a count only when data is a list, with the singular for one; an object is just
  // ok.
  assert.deepEqual(await ask('/games/1', json({ data: [1, 2] })), [
    { data: [1, 2] },
    '[sgdb] api /games/1 -> ok (2 results)',
  ]);
  assert.deepEqual(await ask('/games/1', json({ data: [1] }), ` ${key} `), [
    { data: [1] },
    '[sgdb] api /games/1 -> ok (1 result)',
  ]);
  assert.deepEqual(await ask('/games/1', json({ data: {} })), [{ data: {} }, '[sgdb] api /games/1 -> ok']);
  // One of the three keys was sent with spaces around it, so this also shows that it is trimmed.
  for (const request of asked) {
    assert.equal(request.url, '/api/v2/games/1');
    assert.equal(request.headers.authorization, `Bearer ${key}`);
  }
  const refusals: [number, string, string][] = [
    [401, 'badkey', 'http 401 (key rejected)'],
    [403, 'badkey', 'http 403 (key rejected)'],
    [404, 'notfound', 'http 404 (not found)'],
    [500, 'http500', 'http 500'],
  ];
  for (const [code, error, note] of refusals) {
    assert.deepEqual(await ask('/x', status(code)), [error, `[sgdb] api /x -> failed: ${note}`]);
  }
  const unreadable = 'the answer could not be read';
  // JSON parse errors can quote the text they failed on, and this body contains the key. The fixed
  // wording keeps it out of both the answer and the log.
  assert.deepEqual(await ask('/x', (_request, response) => response.end(`<p>${key}</p>`)), [
    unreadable,
    `[sgdb] api /x -> failed: ${unreadable}`,
  ]);

  asked = [];
  assert.deepEqual(await ask('games/1'), ['Bad SGDB path.', '[sgdb] api games/1 -> failed: bad path']);
  assert.deepEqual(await ask('/x', undefined, ' '), [
    'No SteamGridDB key saved.',
    '[sgdb] api /x -> failed: no key saved',
  ]);
  // A line break and a snowman cannot stand in a header value, and an error about that could
  // repeat the value.
  assert.doesNotMatch((await ask('/x', undefined, `${key}\nmore ☃`)).join(), /secret/);
  // A bad path, an empty key and an unusable key all stop before the network.
  assert.equal(asked.length, 0);
});

test('a text fetch answers what came, whatever the status', async () => {
  answer = (request, response) => {
    // The redirect is followed, and the answer names the address that was reached in the end, not
    // the one asked for.
    if (request.url === '/from') return response.writeHead(302, { location: '/to' }).end();
    response.writeHead(404).end('gone, sorry');
  };
  const expected = { ok: false, status: 404, url: `${local}/to`, text: 'gone, sorry' };
  assert.deepEqual(await relays.fetchText({ url: ` ${local}/from ` }), expected);
  assert.match(asked[0]?.headers['user-agent'] ?? '', /^Zolvarin \(https:/);
  // A refused address comes back as it was given, with status 0 because no request was made.
  for (const url of ['file:///etc/passwd', 'steam://run/1', 'nothing', '']) {
    const error = 'Only http: and https: URLs can be fetched.';
    assert.deepEqual(await relays.fetchText({ url }), { ok: false, status: 0, url, text: '', error });
  }
  assert.deepEqual(log, []);
});

test('answers that never end, turn in circles or are not what they claim end in a failure or a cut', async () => {
  const endless = (_request: unknown, response: ServerResponse) => {
    // Each write waits for the one before and then yields, so the client gets its turn. The loop
    // ends once the client has dropped the connection.
    const more = () => response.destroyed || response.write('wörter '.repeat(9000), () => setImmediate(more));
    more();
  };
  answer = endless;
  const cut = await relays.fetchText({ url: local });
  // The sent text has 7 characters but 8 bytes a word, so the limit of 1,500,000 must count
  // characters, and a letter split between two chunks must survive. A plain comparison avoids
  // printing texts of that size on failure.
  assert.ok(cut.text === 'wörter '.repeat(300_000).slice(0, 1_500_000));

  answer = (_request, response) => response.writeHead(200, { 'content-encoding': 'gzip' }).end(gzipSync('packed'));
  assert.equal((await relays.fetchText({ url: local })).text, 'packed');

  timeoutMs = 200;
  // Two of these never finish and need the short time limit; the others fail by a redirect loop, a
  // body that is not gzip, and a redirect away from the web.
  const bad: Record<string, typeof answer> = {
    'slow body': (_request, response) => response.write('a'),
    silent: () => {},
    circle: (_request, response) => response.writeHead(302, { location: '/' }).end(),
    'wrong packing': (_request, response) => response.writeHead(200, { 'content-encoding': 'gzip' }).end('not packed'),
    'to a file': (_request, response) => response.writeHead(302, { location: 'file:///etc/passwd' }).end(),
  };
  for (const [name, how] of Object.entries(bad)) {
    answer = how;
    const got = await relays.fetchText({ url: local });
    // The last value is false when an error text is present.
    assert.deepEqual([got.ok, got.status, got.text, !got.error], [false, 0, '', false], name);
    const news = await relays.fetchNews(1);
    assert.equal(news.ok, false, name);
  }
  // The slow body comes first, and the text fetch writes no log line, so the first entry belongs
  // to the news request that ran out of time.
  assert.match(log[0] ?? '', /^\[steam\] news fetch failed: timeout \(/);
});

test('only web links reach the browser', async () => {
  const refused = { ok: false, error: 'Only web links can be opened in the browser.' };
  // A leading space is enough for a refusal, as the address is not trimmed here.
  for (const url of ['steam://run/1', 'file:///C:/x.exe', ' https://example.com', 'javascript:alert(1)']) {
    assert.deepEqual(await relays.openExternal({ url }), refused);
  }
  // The scheme may be in capitals, and the link is passed on exactly as written.
  assert.deepEqual(await relays.openExternal({ url: 'HTTPS://example.com/' }), { ok: true });
  assert.deepEqual(await relays.openExternal({ url: 'https://no-browser' }), {
    ok: false,
    error: 'No program opens this link.',
  });
  // Neither the refused links nor the one that failed to open were recorded.
  assert.deepEqual(opened, ['HTTPS://example.com/']);
});
