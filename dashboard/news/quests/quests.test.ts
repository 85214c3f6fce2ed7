/*
 * Checks the quest cycle, the stored ticks and lists, and the search for a list's game. The store
 * keeps its lists in the shared `DAILIES`, so each test that needs it first puts its own storage
 * in place and then calls restoreQuests to read it. Calling that again stands for a restart of the
 * program. `GAMES` is shared as well, and the last test adds its games to it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { contentsOf, storageOf, useStorage } from '../../../tests/storage.ts';
import { GAMES } from '../../core/stores/library.ts';
import { gameOf } from '../../core/testing.ts';
import { dailiesCycleKeys } from './cycle.ts';
import { dailyGameFor, dailyResetText } from './lists.ts';
import {
  addGame,
  changeQuest,
  DAILIES,
  DAILIES_KEY,
  type DailyGame,
  type DailyQuest,
  isDailyDone,
  pruneDailiesDone,
  restoreQuests,
  setDone,
} from './store.ts';

test('day and week turn at 04:00 Pacific time, across clock changes and wherever the PC stands', () => {
  // Each moment in UTC maps to the expected day and Monday. In winter 04:00 Pacific is 12:00Z, in
  // summer 11:00Z, so the March and November pairs sit one minute apart around the reset on the
  // days when the clocks change. The last case is midnight on 1 January in Pacific time, which
  // still belongs to 31 December and to the week of the 28th.
  const cases = {
    '2026-12-22T11:59Z': '2026-12-21 2026-12-21',
    '2026-12-22T12:00Z': '2026-12-22 2026-12-21',
    '2026-12-21T11:59Z': '2026-12-20 2026-12-14',
    '2026-03-08T10:59Z': '2026-03-07 2026-03-02',
    '2026-03-08T11:00Z': '2026-03-08 2026-03-02',
    '2026-11-01T11:59Z': '2026-10-31 2026-10-26',
    '2026-11-01T12:00Z': '2026-11-01 2026-10-26',
    '2027-01-01T08:00Z': '2026-12-31 2026-12-28',
  };
  // These zones lie 14 hours ahead of UTC and 11 behind it, so any use of the PC's own date would
  // give a wrong key.
  for (const zone of ['Pacific/Kiritimati', 'Pacific/Pago_Pago']) {
    process.env.TZ = zone;
    for (const [time, keys] of Object.entries(cases)) {
      assert.equal(Object.values(dailiesCycleKeys(new Date(time))).join(' '), keys, time);
    }
  }
});

test('ticks last for their cycle, follow a new title, and count when set just after the reset', t => {
  // This is 03:00 Pacific on a Tuesday, one hour before the reset, so ticks set now belong to
  // Monday the 21st.
  t.mock.timers.enable({ apis: ['Date'], now: new Date('2026-12-22T11:00Z') });
  useStorage(storageOf({ [DAILIES_KEY]: [{ game: 'G', quests: [{ t: 'a' }, { t: 'b' }, { t: 'c' }] }] }));
  restoreQuests();
  const list = DAILIES[0] as DailyGame;
  const [a, b, c] = list.quests as [DailyQuest, DailyQuest, DailyQuest];
  for (const quest of [a, b]) setDone(list, quest, true);
  // Renames a ticked quest and makes it weekly in one step; its tick has to survive both.
  changeQuest(list, b, { t: 'weekly', n: '', w: true });
  const ticksAfterRestart = () => {
    restoreQuests();
    pruneDailiesDone();
    return DAILIES.flatMap(game => game.quests.map(quest => isDailyDone(game, quest)));
  };
  assert.deepEqual(ticksAfterRestart(), [true, true, false]);
  // One hour on it is exactly 04:00. The daily tick of `a` has run out, the weekly one holds, and
  // `c`, ticked at that very moment, counts for the new day.
  t.mock.timers.tick(3_600_000);
  setDone(list, c, true);
  assert.deepEqual(ticksAfterRestart(), [false, true, true]);
  // Six days later it is Monday the 28th at 04:00, so the weekly tick ends too.
  t.mock.timers.tick(6 * 86_400_000);
  assert.deepEqual(ticksAfterRestart(), [false, false, false]);
  assert.equal(dailyResetText(list), 'Resets daily at 04:00 PT · Weeklies reset Monday 04:00 PT');
});

test('a damaged list is mended or put aside, never written over', () => {
  useStorage(storageOf({ [DAILIES_KEY]: [{ game: 'Bare' }, null] }));
  restoreQuests();
  // The entry without quests gets an empty list, and its name is found again in capitals, so
  // addGame refuses it.
  assert.deepEqual([DAILIES[0]?.quests, addGame('BARE')], [[], null]);
  const storage = storageOf({ [DAILIES_KEY]: '[{"game":"Cut' });
  useStorage(storage);
  restoreQuests();
  addGame('New');
  // The text that was cut off is still stored unchanged beside the new list.
  assert.deepEqual(Object.values(contentsOf(storage)), ['[{"game":"Cut', [{ game: 'New', quests: [] }]]);
});

test('a list finds the copy of its game that can be played', () => {
  // The second twin wins because it is installed, although the first comes earlier. The last game
  // is given no title here, so only the alias's app id can lead to it.
  GAMES.push(gameOf(1, { title: 'Twin' }), gameOf(2, { title: 'twin', installed: true }), gameOf(1938090));
  const names = ['TWIN', 'Call of Duty: Modern Warfare 4 + Warzone', 'Nobody'];
  assert.deepEqual(
    names.map(name => dailyGameFor(name)?.appid),
    [2, 1938090, undefined],
  );
});
