/*
 * Checks the wording, sorting and matching rules of the friends window without a page or a host.
 * The clock is frozen and the storage is a prepared one, so ages and saved groups come out the
 * same on each run. Four friends serve most of the tests, and a library of fifteen games serves
 * those on shared games. The tests share the state of the modules they import and depend on their
 * order: pins seeded in one are still there later, and the last one swaps the storage for one that
 * cannot save.
 */
import assert from 'node:assert/strict';
import { mock, test } from 'node:test';
import { storageOf, useStorage } from '../../../tests/storage.ts';
import { on } from '../../core/events.ts';
import { GAMES } from '../../core/stores/library.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { friendOf } from '../testing.ts';
import { matchingFriends, underHeadings } from './arrange.ts';
import { friendAlertOn, isFriendPinned, seedFriendPinsFromSteam, setFriendLabel, toggleFriendPin } from './extras.ts';
import type { FriendProfile } from './profiles.ts';
import { gameNightResult, gamesInCommonText } from './shared-games.ts';
import { friendStateClass, friendStatusText, friendSubText, friendsStaleAgeText, lastOnlineText } from './texts.ts';

/**
 * Noon on 20 June 2026 in local time, as months count from 0. Local times keep the expected clock
 * texts right in any time zone.
 */
const NOW = new Date(2026, 5, 20, 12).getTime();
/**
 * In seconds, while NOW is in milliseconds; hence the factors of 1000 below.
 */
const DAY = 86_400;
// Only Date is mocked; timeouts and intervals would still run in real time.
mock.timers.enable({ apis: ['Date'], now: NOW });

/**
 * The alerts are damaged on purpose, a number in place of the saved settings, and the nicknames
 * and groups beside them must still be read. Bo's nickname is nothing but spaces.
 */
const meta = { nicknames: { Ada: 'Countess', Bo: '  ' }, groups: { Ada: 'Work', Bo: 'Work', Cy: 'chess' }, alerts: 7 };
useStorage(storageOf({ 'zolvarin-friend-meta-v1': JSON.stringify(meta) }));

/**
 * Ada is in a game and a favourite, Bo is around without a game, and Cy and Di are offline. Di has
 * no group either.
 */
const ada = friendOf('Ada', { game: 'Orbit', steamFavorite: true });
const friends = [ada, friendOf('Bo', { personastate: 5 }), friendOf('Cy'), friendOf('Di')];
/**
 * Puts headings in brackets and joins all in one line, so a single comparison covers both order
 * and grouping.
 */
const namesIn = (entries: ReturnType<typeof underHeadings>) =>
  entries.map(entry => (typeof entry === 'string' ? `[${entry}]` : entry.name)).join(' ');

test('presence is worded and coloured', () => {
  // A running game outranks the state: the first friend is busy as well, yet shows the game. A
  // state without a wording of its own, here 9, falls back to Online.
  const cases = [
    [{ game: 'Orbit', personastate: 2 }, 'In game: Orbit', 'st-ingame'],
    [{ personastate: 2 }, 'Busy', 'st-busy'],
    [{ personastate: 4 }, 'Snooze', 'st-away'],
    [{ personastate: 5 }, 'Looking to trade', 'st-online'],
    [{ personastate: 9 }, 'Online', 'st-online'],
    [{}, 'Offline', 'st-offline'],
  ] as const;
  for (const [fields, ...shown] of cases) {
    assert.deepEqual([friendStatusText(friendOf('', fields)), friendStateClass(friendOf('', fields))], shown);
  }
  assert.equal(friendSubText({ ...ada, richPresence: 'Docking', lastLogoff: NOW }), 'Docking');
  // friendSince is in seconds, and 1e9 of them end in September 2001; lastLogoff is in
  // milliseconds. Both parts must appear, joined by the dot.
  assert.match(friendSubText(friendOf('', { friendSince: 1e9, lastLogoff: NOW })), /2001.* · Last online just now$/);
});

test('times gone by change their unit at the right moment', () => {
  // Each pair sits at or next to a change of unit: 59 seconds are still just now, 60 are a minute.
  // Units are rounded down, so 34 days, nearly five weeks, give 4.
  const lastOnline = { 59: 'just now', 60: '1 minute ago', 7200: '2 hours ago', [DAY]: '1 day ago' };
  for (const [seconds, text] of Object.entries({ ...lastOnline, [34 * DAY]: '4 weeks ago' })) {
    assert.equal(lastOnlineText(NOW - Number(seconds) * 1000), `Last online ${text}`);
  }
  // From 35 days on a date is shown, here one in May 2026.
  assert.match(lastOnlineText(NOW - 35 * DAY * 1000), /2026/);
  const at = (hour: number, minute: number) => new Date(2026, 5, 1, hour, minute).getTime();
  // Minutes are rounded to the nearest here: 89 seconds are 1.48 minutes and give one, 91 are 1.52
  // and give two. The last two check midnight and the afternoon on a twelve-hour clock.
  assert.deepEqual([undefined, NOW - 89_000, NOW - 91_000, at(0, 5), at(13, 7)].map(friendsStaleAgeText), [
    'a little while ago',
    'a minute ago',
    '2 minutes ago',
    '12:05 AM',
    '1:07 PM',
  ]);
});

test('filter and search narrow the list, by name or nickname; damaged alerts spoil nothing else', () => {
  assert.equal(namesIn(matchingFriends(friends, 'online', '')), 'Ada Bo');
  assert.equal(namesIn(matchingFriends(friends, 'ingame', '')), 'Ada');
  // Spaces around the search and its case do not count. Ada is found by her nickname Countess, Cy
  // by name.
  assert.equal(namesIn(matchingFriends(friends, 'all', ' C ')), 'Ada Cy');
  assert.equal(namesIn(matchingFriends(friends, 'all', 'ada')), 'Ada');
  assert.equal(friendAlertOn(ada), false);
});

test('favourites are pinned once, above the groups, and only in a list of the sign-in', () => {
  // Steam did not tell who the favourites are: this must not count as the one time.
  seedFriendPinsFromSteam([friendOf('Ada')]);
  seedFriendPinsFromSteam(friends);
  // Ada is not repeated under Work, her group. Group headings sort without regard to case, so
  // chess precedes Work, and those without a group come last.
  assert.equal(namesIn(underHeadings(friends, true)), '[Pinned] Ada [chess] Cy [Work] Bo [Friends] Di');
  assert.equal(namesIn(underHeadings(friends, false)), '[chess] Cy [Work] Ada Bo [Friends] Di');
  // With no pins and no groups among the friends, the heading is left out too.
  assert.equal(namesIn(underHeadings([friendOf('Di')], true)), 'Di');
  // Seeding again must not bring back a pin that the user has removed.
  toggleFriendPin(ada);
  seedFriendPinsFromSteam(friends);
  assert.equal(isFriendPinned(ada), false);
});

const FIFTEEN = Array.from({ length: 15 }, (_, index) => index + 1);
// The second game carries its id in steamAppid and the others in appid, so both places are
// covered. GAMES is the shared library itself, so the games stay for the tests below.
GAMES.push(
  ...FIFTEEN.map(id => ({ title: `G${id}`, [id === 2 ? 'steamAppid' : 'appid']: id }) as never as LibraryGame),
);
/**
 * Called without ids, it makes a profile whose game list is hidden, not one that visibly owns
 * nothing.
 */
const owning = (...ownedAppids: number[]): FriendProfile => ({
  ok: true,
  steamid: '',
  level: 1,
  gamesVisible: ownedAppids.length > 0,
  ownedAppids,
});

test('games in common are those of the library, twelve by name', () => {
  assert.equal(gamesInCommonText('Ada', owning(2, 99, 1)), 'G2, G1.');
  // Fifteen shared games less the twelve named leave 3.
  assert.match(gamesInCommonText('Ada', owning(...FIFTEEN)), /G11, G12, and 3 more\.$/);
  assert.equal(gamesInCommonText('Ada', owning(99)), 'No games in common with your library.');
  assert.match(gamesInCommonText('Ada', owning()), /^Ada's game list is not visible/);
  assert.equal(gamesInCommonText('Ada', { ok: false, error: 'No key.' }), 'No key.');
});

test('game night leaves out whose games are unknown, and never guesses', () => {
  const night = (profiles: Record<string, FriendProfile>) =>
    gameNightResult(Object.entries(profiles).map(([name, profile]) => ({ name, profile })));
  // Bo's list is hidden and does not count. Ada and Cy share 3, 99 and 1, in Ada's order; 99 is
  // not in the library, which leaves G3 and G1.
  const some = night({ Ada: owning(3, 99, 1, 2), Bo: owning(), Cy: owning(1, 99, 3) });
  assert.deepEqual(
    some.games?.map(game => game.title),
    ['G3', 'G1'],
  );
  assert.equal(some.summary, 'Games all 2 picked friends own, from your library: 2.');
  assert.match(some.callout ?? '', /^Bo's game list/);
  assert.match(night({ Ada: owning(1), Bo: owning(2) }).note ?? '', /^No game is owned/);
  const none = night({ Ada: owning(), Bo: owning() });
  assert.match(`${none.callout} ${none.summary}`, /^Ada, Bo are left out.*not visible\. None of the picked/);
  const refused: FriendProfile = { ok: false, error: 'Steam refused the key.' };
  // Ada and Cy failed for the same reason, so one sentence names both. Bo was reached but hides
  // the list, and is told apart from them.
  const failed = night({ Ada: refused, Bo: owning(), Cy: refused });
  assert.equal(
    `${failed.callout} ${failed.summary}`,
    "Bo's game list is not visible, so they are left out of this pick. Ada, Cy could not be checked: Steam refused the key. " +
      'No game list could be loaded, so shared games cannot be worked out.',
  );
});

test('a pin or a nickname that cannot be stored is told; the first pins, which nobody asked for, are not', () => {
  let told = 0;
  // Listening starts before anything is saved, so a failure told for the seeded pins would be
  // counted.
  on('saveFailed', () => told++);
  // Replaces the storage for whatever runs afterwards, so a test that needs to save has to set its
  // own.
  useStorage(storageOf({}, 0));
  seedFriendPinsFromSteam(friends);
  assert.equal(told, 0);
  toggleFriendPin(ada);
  setFriendLabel('nicknames', ada, 'Lady');
  assert.equal(told, 2);
});
