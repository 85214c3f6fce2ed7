import assert from 'node:assert/strict';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import type { SchemeHandler } from '../../platform/platform.ts';
import { until } from '../../tests/until.ts';
import { createAppdetails } from '../steam/store/appdetails.ts';
import { CACHE_DIR_NAME, fileFor } from './cache/disk.ts';
import { createMedia } from './media.ts';
import { bytesOf, setUpMedia } from './testing.ts';

const GAMES = [9_100_010, 9_100_020].map(appid => ({ key: String(appid), appid, name: '', hours: 0 }));

/** Two games, resolved, with their covers and heroes in the cache. */
async function setUp(t: TestContext) {
  const rig = await setUpMedia(t);
  const { fetch, dir } = rig.options;
  const schemes = new Map<string, SchemeHandler>();
  const lines: string[] = [];
  const page = { hasUserStorage: true };
  const web = { ...rig.platform.web, fetch, engineFetch: fetch, handleScheme: schemes.set.bind(schemes) };
  const media = createMedia(
    {
      platform: { ...rig.platform, web },
      mainDiag: (_tag, message) => lines.push(message),
      push() {},
      getWindow: () => null,
      pageHasUserStorage: () => page.hasUserStorage,
    },
    createAppdetails(rig.options),
  );
  media.takeOverSchemes();
  const host = media.handlers;
  await host.artEnsure({ games: GAMES });

  await until(async () => JSON.stringify(await host.artDiag({})).includes('fully settled'));
  const answer = await host.artGetState({});
  const urls = Object.values(answer.ok ? answer.state.games : {}).flatMap(({ grid, hero }) => [grid.url, hero.url]);
  const isStored = (url: string) => existsSync(join(dir, CACHE_DIR_NAME, fileFor(url)));
  await host.artWarm({ urls });
  await until(() => urls.every(isStored));
  async function load(url: string, destination = '') {
    const request = { url, method: 'GET', headers: {}, destination, body: null, signal: new AbortController().signal };
    return (await schemes.get(url.split(':')[0] ?? '')?.(request)) ?? assert.fail();
  }
  return { ...rig, host, urls, isStored, lines, page, load };
}

test("a game that leaves the library takes its pictures along, unless the page still shows them or isn't the user's", async t => {
  const { host, urls, isStored, lines, page } = await setUp(t);
  await host.artReferenced({ urls: urls.slice(3) });
  page.hasUserStorage = false;
  await host.artEnsure({ games: [] });
  page.hasUserStorage = true;
  await host.artEnsure({ games: GAMES.slice(0, 1) });
  await until(() => lines.includes('stored art removed for 1 removed game(s): 1 file(s) deleted'));
  assert.deepEqual(urls.map(isStored), [true, true, false, true]);
});

test('without a network, pictures come from the cache and are pinned from it', async t => {
  const { host, urls, internet, load, page } = await setUp(t);
  const [url = ''] = urls;
  internet.offline = true;
  const cached = await bytesOf(await load(url, 'image'));
  host.pinStoreSync({ games: [{ key: '1', appid: 1, title: '', art: { grid: { url } } }] });
  await until(() => host.pinStoreGetState().state.games[1]?.art.grid.complete);
  page.hasUserStorage = false;
  host.pinStoreSync({ games: [] });
  assert.deepEqual(await bytesOf(await load('pinasset://pin/1/grid.jpg')), cached);
  await assert.rejects(load('https://store.steampowered.com/'));
});

test('other requests pass with their redirects, and without the headers of a packed body', async t => {
  const { internet, load } = await setUp(t);
  internet.serve('https://a.example/old', { status: 302, headers: { Location: '/new' } });
  internet.serve('https://a.example/new', 'page '.repeat(1000));
  assert.equal((await load('https://a.example/old')).headers.location, 'https://a.example/new');
  const page = await load('https://a.example/new');
  assert.deepEqual([page.headers['content-encoding'], page.headers['content-length']], [undefined, undefined]);
  assert.equal((await bytesOf(page)).length, 5000);
});
