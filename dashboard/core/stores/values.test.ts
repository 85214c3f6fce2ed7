/*
 * Checks how a game's values are picked and worded, and how pasted video links and volume settings
 * are turned into what the players take. The first test layers overrides on one game and reads it
 * back after each change, so its steps depend on their order. The others run tables of input and
 * expected result through pure functions.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { storageOf, useStorage } from '../../../tests/storage.ts';
import { perceivedVol, ytVol } from '../sound/volume.ts';
import { fmtHoursFromMinutes, gameFromCustom } from './library.ts';
import { setOv } from './overrides.ts';
import { effExe, effHours, effPlatform, fmtHours, parseYtId, platformName } from './values.ts';

test('the choice of the user stands above what was found', () => {
  useStorage(storageOf({}));
  // The platform is emptied so that neither the user nor the library names one and the fallback,
  // steam, is reached.
  const game = { ...gameFromCustom({ id: 'a', name: 'Orbit', hours: '5', exe: 'D:\\o.exe' }), platform: '' };
  assert.deepEqual([effHours(game), effPlatform(game), effExe(game)], ['5 hrs', 'steam', 'D:\\o.exe']);
  setOv(game, { hours: '0 hrs', platform: 'gog', exePath: 'E:\\o.exe' });
  assert.deepEqual([effHours(game), effPlatform(game), effExe(game)], ['0 hrs', 'gog', 'E:\\o.exe']);
  // Blank hours and a null path count as no choice, so the library's values show again, whereas `0
  // hrs` above was a real choice.
  setOv(game, { hours: '  ', exePath: null });
  assert.deepEqual([effHours(game), effExe(game)], ['5 hrs', 'D:\\o.exe']);
  // `toString` would be found on a plain object through its prototype; the lookup in a Map misses
  // it and gives Other.
  assert.deepEqual([platformName('ea'), platformName('toString'), platformName(undefined)], ['EA', 'Other', 'Other']);
});

// Hours are rounded to one decimal: 3 minutes are 0.05 and read 0.1, while 1 minute rounds to 0
// but still counts as played. 59999 minutes are 999.98 hours and round up to 1,000.
test('hours read as the library writes them', () => {
  const cases: [number | undefined, string][] = [
    [undefined, ''],
    [0, ''],
    [1, '0 hrs'],
    [3, '0.1 hrs'],
    [720, '12 hrs'],
    [59999, '1,000 hrs'],
    [74070, '1,234.5 hrs'],
  ];
  for (const [minutes, text] of cases) assert.equal(fmtHoursFromMinutes(minutes), text, String(minutes));
  assert.deepEqual([fmtHours('24,340.5 hrs'), fmtHours('')], ['24,340.5 hours', 'Not tracked']);
});

// A bare id needs exactly 11 characters, so the one with 10 fails. In an address, `v=` must come
// before any `#`, and an id shorter than 6 characters, such as `abc`, is refused.
test('a video is found in what people paste', () => {
  const cases: Record<string, string | undefined> = {
    ' dQw4w9WgXcQ ': 'dQw4w9WgXcQ',
    dQw4w9WgXc: undefined,
    'https://www.youtube.com/watch?list=PL1&v=dQw4w9WgXcQ&t=3': 'dQw4w9WgXcQ',
    'https://www.youtube.com/watch?list=PL1#v=dQw4w9WgXcQ': undefined,
    'https://youtu.be/dQw4w9WgXcQ?si=x': 'dQw4w9WgXcQ',
    'https://www.youtube.com/shorts/dQw4w9WgXcQ': 'dQw4w9WgXcQ',
    'https://www.youtube.com/embed/abc': undefined,
    '': undefined,
  };
  for (const [pasted, id] of Object.entries(cases)) assert.equal(parseYtId(pasted), id, pasted);
});

// From 0.1 up, each further 0.1 multiplies the gain by about 1.58, hence 0.1 at 0.5 and 1 at 1.
// Below that it falls faster, towards 0.
test('the volume curve is silent at 0, full at 1 and even in between', () => {
  const gains: [number, number][] = [
    [0, 0],
    [0.01, 0.00105],
    [0.05, 0.0063],
    [0.1, 0.0158],
    [0.5, 0.1],
    [1, 1],
    [7, 1],
  ];
  // The margin is one percent of the gain; the tiny addend lets an expected 0 pass the strict
  // comparison.
  for (const [slider, gain] of gains) assert.ok(Math.abs(perceivedVol(slider) - gain) < gain / 100 + 1e-9, `${slider}`);
  assert.equal(perceivedVol(undefined), 0);
  // An audible setting never becomes 0: 0.0001 gives 1, not silence.
  assert.deepEqual([0, -1, 0.0001, 0.0251, 0.1, 1].map(ytVol), [0, 0, 1, 3, 10, 100]);
});
