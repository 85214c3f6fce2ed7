// The hub's own readers meet the made-up services: whatever they cannot read here, they could not read outside.
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { createScanning } from '../../../../host/games/scanning.ts';
import type { HostParts } from '../../../../host/parts.ts';
import { createWebRelays } from '../../../../host/relays/relays.ts';
import { type Internet, startInternet } from '../index.ts';

/**
 * Runs the video, news, picture and store readers of the host against one made-up internet, and
 * fetches other pages from it directly. That internet starts before the first test and closes
 * after the last, so whatever a service remembers carries over from test to test. Readers get at
 * it only through the fetch in parts, which is why no test needs the real network.
 */
let internet: Internet;
let parts: Pick<HostParts, 'platform' | 'mainDiag'>;

before(async () => {
  internet = await startInternet();
  // The cast covers a platform with nothing but web.fetch in it; a reader that begins to use
  // another part of the platform needs that part added here.
  parts = { platform: { web: { fetch: internet.fetch } } as HostParts['platform'], mainDiag: () => {} };
});
after(() => internet.close());

/**
 * A wrong type fails at once with the address as its message, while a bad status only comes back
 * as false, so the caller still has to assert the result.
 */
const isPicture = async (url: string) => {
  const answer = await internet.fetch(url, { method: 'HEAD' });
  assert.match(answer.headers.get('content-type') ?? '', /^image\//, url);
  return answer.ok;
};

test('video search, news and SteamGridDB answer what the relays read', async () => {
  const { searchYouTube, fetchNews, sgdbApi } = createWebRelays(parts);
  const videos = await searchYouTube('Glacier Choir soundtrack');
  assert.ok(videos.ok);
  const [first] = videos.results;
  assert.equal(first?.title, 'Glacier Choir – Original Soundtrack (full album)');
  assert.ok(await isPicture(first.thumb));

  const news = await fetchNews('9100070');
  assert.ok(news.ok);
  // newsOf puts the press article ahead of the studio's posts when no feed is named, so this title
  // also shows that the article did not end up in first place.
  assert.match(news.items[0]?.t ?? '', /^Festival Night/);
  assert.ok(await isPicture(news.items[0]?.img ?? ''));

  // Unwraps the data list and fails with the path when the relay reports an error, so the checks
  // below need not look at ok again.
  const body = async (path: string) => {
    const answer = await sgdbApi({ path, key: 'my-key' });
    assert.ok(answer.ok, path);
    return (answer.body as { data: { id: number; url: string }[] }).data;
  };
  // The id found by name is used for the picture requests, which ties the search and the pictures
  // to the same game.
  const [game] = await body('/search/autocomplete/glacier%20choir');
  for (const kind of ['grids', 'heroes', 'logos']) {
    assert.ok(await isPicture((await body(`/${kind}/game/${game?.id}`))[0]?.url ?? ''), kind);
  }
  assert.deepEqual(await sgdbApi({ path: '/games/steam/1', key: 'my-key' }), { ok: false, error: 'notfound' });
  // Same path as the line before, yet another error: a bad key is reported ahead of a missing
  // game.
  assert.deepEqual(await sgdbApi({ path: '/games/steam/1', key: 'bad' }), { ok: false, error: 'badkey' });
});

test('the Steam store knows the games by name and by number', async () => {
  const { steamMatch } = createScanning({
    ...parts,
    getWindow: () => null,
    fetchSteamAppTypes: async () => ({ types: {}, noEntry: [] }),
  });
  // Lower case on purpose: the match must not depend on how the name is written.
  const match = await steamMatch({ name: 'the last orchardist' });
  assert.ok(match.ok);
  assert.equal(match.appid, 9_100_100);
  assert.ok(await isPicture(match.capsule));

  const ask = async (path: string) => (await internet.fetch(`https://store.steampowered.com${path}`)).json();
  // Asks for one known and one unknown number together; the unknown one must come back as its own
  // entry with success false and not spoil the other.
  const facts = await ask('/api/appdetails?appids=9100150,5&filters=price_overview');
  assert.equal(facts[9_100_150].data.price_overview.final_formatted, '$23.99');
  assert.equal(facts[5].success, false);

  // A trailer is a list of lists of pieces, each named beside the one before.
  let piece = (await ask('/api/appdetails?appids=9100070'))[9_100_070].data.movies[0].hls_h264;
  // Two steps down: the first list names a second list, and that one names a piece of video.
  for (let step = 0; step < 2; step++) {
    const list = await (await internet.fetch(piece)).text();
    // Lines that begin with # are instructions, so the first other line is an address. It is
    // relative to the list it stands in, hence piece as the base, and piece then becomes the base
    // of the next step.
    piece = new URL(list.split('\n').find(line => line && !line.startsWith('#')) ?? '', piece).href;
  }
  assert.equal((await internet.fetch(piece)).headers.get('content-type'), 'video/iso.segment');
  assert.ok((await ask('/api/featuredcategories?cc=us')).specials.items.length > 5);
  assert.match(
    (await ask('/search/results/?query&start=0&count=50&infinite=1')).results_html,
    /data-ds-appid="9100150"/,
  );
});

test('every page of the shop browser holds pictures that exist', async () => {
  const pages = [
    'https://store.steampowered.com/',
    'https://store.steampowered.com/app/9100150/',
    'https://steamcommunity.com/app/9100070',
    'https://store.epicgames.com/',
    'https://www.xbox.com/',
    'https://store.ubisoft.com/',
    'https://www.ea.com/',
    'https://www.gog.com/',
    'https://saltquillreach.fandom.com/',
  ];
  for (const url of pages) {
    // The header makes the request look like a page loaded into a frame, as opposed to a plain
    // fetch.
    const text = await (await internet.fetch(url, { headers: { 'Sec-Fetch-Dest': 'iframe' } })).text();
    const pictures = [...text.matchAll(/<img[^>]* src="([^"]+)"/g)].map(([, src = '']) => src);
    // A page without pictures would pass the next line, because every() is true for an empty list.
    assert.ok(pictures.length, url);
    assert.ok((await Promise.all(pictures.map(isPicture))).every(Boolean), url);
  }
});

test('iTunes answers twenty searches a minute, then 403 without a body', async () => {
  const search = () => internet.fetch('https://itunes.apple.com/search?term=Mossgiant%20soundtrack&limit=25');
  // Four results are the three soundtrack pieces and the piano cover. All twenty searches and the
  // one after them must fall within the same minute, and no earlier test may have used up any of
  // the allowance.
  for (let count = 0; count < 20; count++) assert.match(await (await search()).text(), /"resultCount":4/);
  const refusal = await search();
  assert.deepEqual([refusal.status, await refusal.text()], [403, '']);
});
