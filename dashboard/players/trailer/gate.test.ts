/*
 * Checks how search results are judged as trailers of a game. The first test gives the judge one
 * title and channel at a time and compares the tier; the second gives whole lists to the pick,
 * which rests on those tiers. Neither needs a clock or a page.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { video } from '../testing.ts';
import { ytGateJudge, ytGatePick } from './gate.ts';

test('a result passes only with the name, no sequel number, and a sign that it is about a game', () => {
  // In "Star Forge 3 vs Star Forge" the first place of the name counts, and the 3 after it rejects
  // the result. "The Star Forge" passes since "the" is dropped from both names.
  const cases: [game: string, title: string, channel: string, tier: number][] = [
    ['The Star Forge', 'Star Forge - Launch Trailer | PC Game', 'Studio', 0],
    ['Star Forge', 'Star Forge 2 Official Game Trailer', 'Studio', -1],
    ['Star Forge 2', 'Star Forge 2 Official Game Trailer', 'Studio', 0],
    ['Star Forge II', 'Star Forge 2 gameplay', 'Studio', -1],
    ['Star Forge', 'Star Forge 3 vs Star Forge gameplay', 'Studio', -1],
    ['Star Forge', 'Star Forge 10 Years Anniversary Gameplay', 'Studio', 0],
    ['星の炉 2', '星の炉 2 gameplay', 'PlayStation', 2],
    ['星の炉 2', '水の炉 2 gameplay', 'PlayStation', -1],
    ['Star Forge', 'Star Forge Official Trailer Game', 'PlayStation Movies', -1],
    ['Star Forge', 'Star Forge Official Trailer Game', 'Movieclips Trailers', -1],
    ['Star Forge', 'Star Forge', 'xboxofficial', -1],
    ['Star Forge', 'Star Forge', 'PlayStation', 2],
    ['Star Forge', 'Star Forge Official Trailer (video games)', 'Studio', 1],
    ['Star Forge', 'Star Forge Official Trailer', 'Indie Games', 0],
    ['Star Forge', 'Star Forge Official Trailer games', 'Game Studio', -1],
  ];
  for (const [game, title, channel, tier] of cases) {
    assert.equal(ytGateJudge({ title: game }, video('id', title, channel)), tier, `${game}: ${title} by ${channel}`);
  }
});

test('the earliest of the best tier is picked, and nothing when none passes', () => {
  const game = { title: 'Star Forge' };
  // The film has the right name, but its channel holds the word "film", which rejects it.
  const [plain, film] = [video('a', 'Star Forge gameplay'), video('b', 'Star Forge', 'Film Club')];
  const best = ['', 'c', 'd'].map(id => video(id, 'Star Forge', 'Xbox'));
  // Both c and d reach tier 2 by their channel, and c is the earlier. The result a comes first in
  // the list but has only tier 0.
  assert.equal(ytGatePick(game, [plain, film, ...best])?.id, 'c');
  // The tiers are [-1] and the best is taken as at least 0, so no index matches.
  assert.equal(ytGatePick(game, [film]), undefined);
  assert.equal(ytGatePick(game, []), undefined);
});
