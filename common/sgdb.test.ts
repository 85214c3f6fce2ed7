import assert from 'node:assert/strict';
import { test } from 'node:test';
import { bestSgdbUrl, SGDB_GRID, SGDB_HERO, SGDB_LOGO, type SgdbImage, sgdbDimsRank, sgdbPickMatch } from './sgdb.ts';

test('a title finds its own entry, never its sequel', () => {
  const cases: [title: string, entries: string[], found: number | null][] = [
    ['Orbit 2', ['Orbit', 'Orbit 2 (2026)'], 2],
    ['Orbit', ['Orbit II', 'Orbit: Far Side'], 2],
    ['Orbit', ['Orbit 2042', 'Orbit'], 2],
    ['Orbit', ['Orbit 2', 'Orbital'], null],
    ['Корсары 2', ['Космические рейнджеры 2', 'Корсары 2'], 2],
    ['!!!', ['!!!'], null],
  ];
  for (const [title, entries, found] of cases) {
    const list = entries.map((name, index) => ({ id: index + 1, name }));
    assert.equal(sgdbPickMatch(list, title), found, title);
  }
});

test('a picture is judged by its shape', () => {
  const cases: [width: number, height: number, want: typeof SGDB_GRID, rank: number][] = [
    [600, 900, SGDB_GRID, 0],
    [342, 482, SGDB_GRID, 1],
    [460, 215, SGDB_GRID, 2],
    [1600, 650, SGDB_HERO, 1],
    [900, 291, SGDB_HERO, 1],
    [900, 400, SGDB_HERO, 2],
    [10, 10, SGDB_LOGO, 0],
  ];
  for (const [width, height, want, rank] of cases) {
    assert.equal(sgdbDimsRank({ id: 1, url: 'a', width, height }, want), rank, `${width} x ${height}`);
  }
});

test('the best picture is sharp, fits, and is liked', () => {
  const image = (url: string, more: Partial<SgdbImage> = {}): SgdbImage => ({
    id: 1,
    url,
    width: 1920,
    height: 622,
    ...more,
  });
  const best = (...images: SgdbImage[]) => bestSgdbUrl(images, SGDB_HERO);
  assert.equal(best(image('soft', { style: 'Blurred', score: 9 }), image('near', { width: 1000 })), 'near');
  assert.equal(best(image('near', { width: 1000, score: 9 }), image('exact')), 'exact');
  assert.equal(best(image('liked', { score: 1, favorites: 999 }), image('loved', { score: 2 })), 'loved');
  assert.equal(best(image('old'), image('new', { id: 2 })), 'new');
  assert.equal(best(image('')), '');
  const logos = [image('a.jpg', { score: 9 }), image('b.PNG?v=2')];
  assert.equal(bestSgdbUrl(logos, SGDB_LOGO), 'b.PNG?v=2');
  assert.equal(bestSgdbUrl(logos.slice(0, 1), SGDB_LOGO), 'a.jpg');
});
