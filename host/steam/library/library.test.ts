import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PLAYER } from '../../../platform/standin/catalog.ts';
import { json, redirect } from '../../../platform/standin/internet/answers.ts';
import { good, signedInFor } from '../testing.ts';
import { failure } from '../web-api.ts';
import { parseAchievementsXml } from './achievements-xml.ts';
import { parseGamesPage } from './games-page.ts';

const HOME = `https://steamcommunity.com/profiles/${PLAYER.steamId}`;
const byKey = { key: 'key', profile: '', steamid: PLAYER.steamId };
const bySession = { key: '', profile: '', steamid: '', viaSession: true };
const ssrPage = (data: unknown) =>
  `<script type="application/json" id="valve-ssr-data">${JSON.stringify(data)}</script>`;

test('the sign-in alone gives what the key gives', async t => {
  const steam = await signedInFor(t);
  assert.deepEqual(good(await steam.steamSessionLibrary()).games, good(await steam.fetchSteamLibrary(byKey)).games);
  assert.deepEqual(
    await steam.fetchWishlist(bySession),
    good(await steam.fetchWishlist({ ...byKey, viaSession: false })),
  );
  const achievements = async (who = {}) => {
    const answer = good(await steam.fetchAchievements({ ...who, appid: 9_100_010 }));
    return answer.achievements.map(({ api, hidden, ...shown }) => shown);
  };
  assert.deepEqual(await achievements(), await achievements(byKey));
  assert.match(steam.log[0] ?? '', /appid=9100010 url=steamcommunity\S+9100010\/ status=200 .*total=24 unlocked=9$/);
  // Steam leads from this game's number to its short name, and from a game without achievements to the profile.
  assert.equal(good(await steam.fetchAchievements({ appid: 9_100_020 })).total, 24);
  assert.equal(good(await steam.fetchAchievements({ appid: 5 })).total, 0);
  steam.internet.serve(
    `${HOME}/stats/5/?xml=1`,
    '<playerstats><error>The profile is not set up.</error></playerstats>',
  );
  const refused = await steam.fetchAchievements({ appid: 5 });
  assert.equal(refused.ok || refused.errorKind, 'steam-error');
});

test('the sign-in page costs one new mint; only when it stays is the session retired', async t => {
  for (const source of ['import', 'achievements']) {
    const steam = await signedInFor(t);
    const read = async () => {
      const answer = await (source === 'import'
        ? steam.steamSessionLibrary()
        : steam.fetchAchievements({ appid: 9_100_010 }));
      return answer.ok || answer.errorKind || answer.error;
    };
    steam.pretend.sessionsValidFrom = Date.now();
    steam.internet.fail('finalizelogin', 429);
    assert.match(String(await read()), /could not be loaded right now/);
    steam.internet.heal();
    assert.equal(await read(), true);

    for (const page of ['games', 'games?tab=all', 'stats/9100010/?xml=1']) {
      steam.internet.serve(`${HOME}/${page}`, redirect('/login/home/'));
    }
    assert.equal(await read(), 'session-expired');
    assert.equal(steam.visitsTo('finalizelogin').length, 4);
    assert.match(steam.log.at(-2) ?? '', /fingerprint: .*url=steamcommunity\.com\/login\/home\//);
    assert.equal(steam.log.at(-1), `[steam] session retired source=${source} store=kept`);
  }
});

test('a games page that has changed is described, and nothing is guessed', async t => {
  const steam = await signedInFor(t);
  const page = `<title> Games </title>${ssrPage({ route: '/games', list: [{ appid: 1, playtime_forever: 2 }, {}] })}`;
  steam.internet.serve(`${HOME}/games`, page);
  good(await steam.steamSessionLibrary());
  steam.internet.serve(`${HOME}/games?tab=all`, 'new');
  const error = 'Steam did not return your games list. It may have changed; nothing was guessed.';
  assert.deepEqual(await steam.steamSessionLibrary(), failure(error));
  const url = `url=steamcommunity.com/profiles/${PLAYER.steamId}/games status=200`;
  assert.deepEqual(steam.log, [
    `[steam] library import page fingerprint: ${url} bytes=${page.length} title="Games" ssr=present ssrKeys=route,list route=/games largestArray=2 gameLikeCandidate=2 everyAppid=FAILED firstEntryKeys=appid,playtime_forever rgGames=absent | attempt2: ${url} bytes=3 ssr=absent`,
  ]);
});

test('games pages of both forms', () => {
  const game = (fields: object) => ({ appid: '7', name: 'A "]" B', ...fields });
  const legacy = (games: object[]) => `<script>var rgGames = ${JSON.stringify(games)}; var more = [];</script>`;
  const nested = (depth: number): unknown => (depth ? { inner: nested(depth - 1) } : [game({ playtimeForever: 1.5 })]);
  const cases: [page: string, minutes: number[] | undefined][] = [
    [ssrPage([game({ hours_forever: '1,5' }), game({ hours_forever: 'abc', playtime_forever: 90 })]), [900, 0]],
    [ssrPage(nested(16)), [2]],
    [ssrPage(nested(17)), undefined],
    [ssrPage({ store: [game({})] }), undefined],
    [ssrPage({ text: '{"game_count":0,"games":[]}' }), []],
    [ssrPage({ game_count: 0, games: [], other: [game({ name: '', playtime_forever: 1 })] }), undefined],
    [ssrPage({}) + legacy([game({ hours_forever: '2.5' }), game({ playtime_forever: 9 })]), [150, 0]],
    [legacy([]), []],
    [legacy([{ id: 7, title: 'renamed fields' }]), undefined],
    [legacy([game({})]).slice(0, 40), undefined],
  ];
  for (const [page, minutes] of cases) {
    assert.deepEqual(
      parseGamesPage(page)?.map(({ playtime_forever }) => playtime_forever),
      minutes,
      page,
    );
  }
});

test('a statistics document is read whole or not at all', () => {
  const entry = (closed: string, name: string) =>
    `<achievement closed = '${closed}'><apiname>a</apiname><name>${name}</name><iconClosed>i</iconClosed><unlockTimestamp>5</unlockTimestamp></achievement>`;
  const stats = (entries: string) => `<playerstats><achievements>${entries}</achievements></playerstats>`;
  const cases: [xml: string, read: unknown][] = [
    [
      stats(entry('1', '<![CDATA[ &amp; ]]>') + entry('0', '&amp;amp; &#x1F600;&#065;&#x110000;')),
      ['&amp; i 5', '&amp; 😀A&#x110000; i 0'],
    ],
    ['<playerstats/>', []],
    ['<playerstats><achievements /><error>late</error></playerstats>', []],
    ['<playerstats><error></error><achievements/></playerstats>', 'steam-error'],
    [stats(entry('1', 'A')).slice(0, -3), null],
    [`<playerstats><achievements>${entry('1', 'A')}</playerstats>`, null],
    [stats(entry('2', 'A')), null],
    [stats(entry('1', '')), null],
    [stats(`<achievement closed="1"/>${entry('1', 'A')}`), null],
    ['<html></html>', null],
  ];
  for (const [xml, expected] of cases) {
    const read = parseAchievementsXml(xml);
    assert.deepEqual(
      Array.isArray(read) ? read.map(one => `${one.name} ${one.gray} ${one.unlocktime}`) : read,
      expected,
      xml,
    );
  }
});

test('the wishlist: a refused access token is renewed once, and says nothing about the sign-in', async t => {
  const steam = await signedInFor(t);
  const wishes = async () => {
    const answer = await steam.fetchWishlist(bySession);
    return answer.ok ? answer.appids.map(({ appid, name }) => appid + name).join(' ') : answer.error;
  };
  steam.pretend.sessionsValidFrom = Date.now();
  assert.match(await wishes(), /^9100/);
  const asked = steam.visitsTo('GetWishlist').at(-1)?.url.href ?? '';
  steam.internet.serve(asked, json({ response: {} }));
  assert.equal(await wishes(), '');
  steam.internet.serve(asked, json({ wishes: [] }));
  assert.match(await wishes(), /nothing was guessed/);
  steam.internet.fail('GetWishlist', 401);
  assert.match(await wishes(), /could not be loaded right now/);
  assert.deepEqual([steam.visitsTo('finalizelogin').length, (await steam.status()).state], [3, 'logged-in']);
});
