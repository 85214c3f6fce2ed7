import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PLAYER } from '../../platform/standin/catalog.ts';
import { json } from '../../platform/standin/internet/answers.ts';
import { personNumber } from '../../platform/standin/internet/services/steam-people/state.ts';
import { until } from '../../tests/until.ts';
import { good, heldBack, signedInFor, steamFor } from './testing.ts';
import { failure, KEY_REFUSED_ERROR, STEAM_NO_IDENTITY_ERROR } from './web-api.ts';

const me = { key: ' k&y ', profile: '', steamid: ` ${PLAYER.steamId} ` };

test('the library by key finds its account by SteamID, else by profile', async t => {
  const { fetchSteamLibrary, visitsTo, log, internet } = await steamFor(t);
  const { games } = good(await fetchSteamLibrary({ ...me, profile: 'ignored' }));
  assert.deepEqual(games[0], { appid: 9_100_010, name: 'Saltquill Reach', playtime_forever: 2820 });
  assert.equal(visitsTo('key=k%26y&').length, 1);
  assert.equal(good(await fetchSteamLibrary({ ...me, steamid: '7656', profile: 'mara' })).steamid, PLAYER.steamId);
  assert.equal(visitsTo('Vanity').length, 1);
  const nameless = [{ appid: 70, name: 1942, playtime_forever: 5 }];
  internet.serve(visitsTo('GetOwnedGames')[0]?.url.href ?? '', json({ response: { games: nameless } }));
  assert.equal(good(await fetchSteamLibrary(me)).games[0]?.name, '');

  assert.deepEqual(await fetchSteamLibrary({ ...me, key: ' ' }), failure('No Steam API key saved.'));
  assert.deepEqual(await fetchSteamLibrary({ ...me, steamid: '7656' }), failure(STEAM_NO_IDENTITY_ERROR));
  assert.equal((await fetchSteamLibrary({ ...me, steamid: '', profile: 'Nobody' })).ok, false);
  assert.match(log[0] ?? '', /^\[steam\] library identity resolve failed: Steam could not find that profile/);
});

test('a mistyped key is named as the reason, wherever it is used', async t => {
  const { fetchSteamLibrary, fetchAchievements, fetchFriends, internet, log } = await steamFor(t);
  const refusals = async (key: string) => {
    const answers = [
      await fetchSteamLibrary({ ...me, key }),
      await fetchSteamLibrary({ key, profile: 'mara', steamid: '' }),
      await fetchAchievements({ ...me, key, appid: 9_100_010 }),
      await fetchFriends({ key, profile: 'mara', steamid: '' }),
    ];
    return answers.map(answer => answer.ok || answer.error);
  };
  assert.deepEqual(await refusals('bad'), Array(4).fill(KEY_REFUSED_ERROR));
  assert.equal(log[0], '[steam] library fetch failed: http 403 from IPlayerService/GetOwnedGames');
  internet.fail('api.steampowered.com', 401);
  assert.deepEqual(await refusals('key'), Array(4).fill(KEY_REFUSED_ERROR));
  internet.fail('api.steampowered.com', 429);
  assert.deepEqual(await refusals('key'), Array(4).fill('Steam returned 429.'));
});

test('achievements by key: the schema lists them, the player only marks them', async t => {
  const { fetchAchievements, internet } = await steamFor(t);
  const ask = async (changes = {}) => fetchAchievements({ ...me, appid: 9_100_010, ...changes });
  const { total, unlocked, achievements } = good(await ask());
  assert.deepEqual([total, unlocked, achievements[17]?.hidden], [24, 9, true]);
  assert.match(achievements[0]?.gray ?? '', /^https:.*community_assets.*9100010\/ach-01-gray\.jpg$/);
  assert.equal(good(await ask({ appid: 5 })).total, 0);
  assert.deepEqual(await ask({ appid: '7x' }), failure('No Steam app id.'));
  assert.deepEqual(await ask({ key: '' }), failure('Not logged in to Steam.', 'not-logged-in'));

  internet.fail('GetPlayerAchievements', 400);
  assert.equal(good(await ask()).unlocked, 0);
  for (const [part, how] of [
    ['GetPlayerAchievements', 429],
    ['GetPlayerAchievements', 'cut'],
    ['GetSchemaForGame', 503],
    ['GetSchemaForGame', 'blocked'],
    ['GetSchemaForGame', 'dropped'],
  ] as const) {
    internet.heal();
    internet.fail(part, how);
    assert.equal((await ask()).ok, false, `${part} ${how}`);
  }
  internet.heal();
  assert.equal((await ask({ key: 'bad' })).ok, false);
});

test('of a profile that is not public, the sign-in tells what the key cannot', async t => {
  const steam = await signedInFor(t);
  steam.pretend.isProfilePublic = false;
  const ask = async (steamid = PLAYER.steamId) =>
    steam.fetchAchievements({ key: 'key', profile: '', steamid, appid: 9_100_010 });
  assert.equal(good(await ask()).unlocked, 9);
  const hidden = await ask('76561198000000007');
  assert.equal(hidden.ok || hidden.errorKind, 'not-public');

  // Home asks before the stored sign-in is back.
  const pause = heldBack(steam.clock.sleep);
  steam.clock.sleep = pause.call;
  const next = steam.start();
  void next.restoreSoon();
  const early = next.fetchAchievements({ key: 'key', profile: '', steamid: PLAYER.steamId, appid: 9_100_010 });
  await until(() => steam.visitsTo('GetPlayerAchievements').length === 3);
  pause.release();
  assert.equal(good(await early).unlocked, 9);
});

test('friends by key come in presence order, and a failed chunk costs only its own', async t => {
  const { fetchFriends, internet, visitsTo, log } = await steamFor(t);
  const names = async () => good(await fetchFriends(me)).friends.map(({ name }) => name);
  assert.equal((await names()).join(' '), 'Juno Okoro Tobias Bastien Ines Saoirse Wren Lotte Marisol Pim');

  const odd = { steamid: personNumber(0), personaname: 7, gameextrainfo: 1942, gameid: '70' };
  internet.serve(visitsTo('GetPlayerSummaries')[0]?.url.href ?? '', json({ response: { players: [odd] } }));
  assert.deepEqual(
    good(await fetchFriends(me)).friends.map(({ name, game }) => [name, game]),
    [['Unknown', '']],
  );

  const strangers = Array.from({ length: 249 }, (_, index) => ({ steamid: String(index + 1) }));
  const friends = [...strangers, { steamid: PLAYER.steamId }];
  internet.serve(visitsTo('GetFriendList')[0]?.url.href ?? '', json({ friendslist: { friends } }));
  internet.fail('steamids=101,', 500);
  assert.deepEqual(await names(), ['Mara']);
  assert.equal(visitsTo('GetPlayerSummaries').length, 2 + 3);
  assert.match(log[0] ?? '', /failed for 1 chunk\(s\) \(http 500 from/);
  internet.fail('GetPlayerSummaries', 'dropped');
  assert.deepEqual(await fetchFriends(me), failure('Steam could not load friend details just now.'));

  for (const [status, kind] of [[401, 'friends-private'], [403, 'friends-key'], [500]] as [number, string?][]) {
    internet.fail('GetFriendList', status);
    const answer = await fetchFriends(me);
    assert.equal(answer.ok || answer.errorKind, kind);
  }
});
