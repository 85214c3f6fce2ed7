/*
 * Runs the two choosers of the picker on small made-up result lists. The first test is a table
 * whose rows go through `pickThemeDetailed`, so each row fixes the winner, the pass that chose it
 * and the scores that led there. The second test checks `pickSameSong`, where names are compared
 * after normalising.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pickSameSong, pickThemeDetailed } from './picker.ts';

const song = (trackName: string, collectionName: string, artistName = 'Nova Ensemble') => ({
  trackName,
  collectionName,
  artistName,
  previewUrl: 'https://previews.example/a.m4a',
});

const OST = 'Star Harbor (Original Soundtrack)';

test('the theme is the best of the soundtrack, else of what carries the title, else nothing', () => {
  const namesake = song('Star Harbor', 'Sky Saga (Original Soundtrack)');
  const cover = song('Star Harbor (Piano Cover)', 'Game Piano Covers');
  // Each row ends with the winner's index, the pass, its score and the runner-up's. In the first
  // row the title track earns 100 + 15 = 115 and the main theme 50 + 15 = 65. In the second both
  // earn 15, and the album that carries the title breaks the tie. In the third, two penalty words
  // bring 65 down to -25. In the seventh no song reaches 25, so the plainer score, which has no
  // penalties, ranks the cover first.
  const cases = [
    ['Star Harbor', [cover, song('Main Theme', OST), song('Star Harbor', OST)], [2, 'strict', 115, 65]],
    ['Star Harbor', [namesake, song('Docks', OST)], [1, 'strict', 15, 15]],
    ['Star Harbor', [song('Main Theme (8-Bit Remix)', OST), song('Overture', 'Star Harbor')], [1, 'strict', 10, -25]],
    ['Star Harbor', [{ ...song('Main Theme', OST), previewUrl: '' }], [-1, 'best-effort', null, null]],
    ['The Long Night Road', [song('Night Road Theme', 'Night Road')], [0, 'best-effort', 10, null]],
    ['Long Night Road', [song('Rain', 'Night Road'), song('Main Theme', 'Night Road')], [1, 'best-effort', 30, 0]],
    ['Star Harbor', [song('Star Harbor', 'Hits'), song('Star Harbor Theme Cover', 'Hits')], [1, 'best-effort', 10, 0]],
    ['Runners', [song('Runner Theme', 'Hits')], [-1, 'best-effort', null, null]],
    ['Café Story', [song('Theme', 'Cafe Story Soundtrack')], [-1, 'best-effort', null, null]],
    ['', [song('Main Theme', OST)], [-1, 'best-effort', null, null]],
  ] as const;
  for (const [title, results, expected] of cases) {
    const { track, pass, score, runnerUpScore } = pickThemeDetailed([...results], title);
    // The picker hands back the result object itself, so identity finds its index; a null track
    // gives -1.
    assert.deepEqual([results.indexOf(track as never), pass, score, runnerUpScore], expected);
  }
});

test("the same song is never a stranger's track of that name", () => {
  const results = [song('Main Theme', OST, 'Stranger'), song('Main theme!', OST)];
  assert.equal(pickSameSong(results, { trackName: 'Main Theme', artistName: 'Nova Ensemble' }), results[1]);
  assert.equal(pickSameSong(results, { trackName: 'Main Theme', artistName: 'YouTube' }), null);
  assert.equal(pickSameSong(results, { trackName: 'Main Theme' }), results[0]);
});
