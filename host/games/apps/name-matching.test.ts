/*
 * Checks loose name matching on pairs of names, each tried in both directions because the result
 * must not depend on which name comes first.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { namesMatchLoosely } from './name-matching.ts';

test('names of one program match, and a sequel stays apart', () => {
  // Sequel numbers run from 2 to 20, so 21 and 1 keep nothing apart. In "Bar 2 Bar Remake" the
  // first Bar is refused for the 2 after it, but the second one matches.
  const cases: [one: string, other: string, match: boolean][] = [
    ['Foo: Bar Edition', 'Foo', true],
    ['Bar Foo', 'foo!', true],
    ['Foo 21', 'Foo', true],
    ['Foo 1', 'Foo', true],
    ['Foo Vulkan', 'Foo', true],
    ['Foo x64', 'Foo V3', true],
    ['Foo 64-bit', 'Foo', true],
    ['FFXIV Online', 'Final Fantasy XIV', true],
    ['Overwatch', 'Overwatch 2', true],
    ['Bar 2 Bar Remake', 'Bar', true],
    ['Foo 2', 'Foo', false],
    ['Foo II', 'Foo', false],
    ['Foo XX', 'Foo', false],
    ['Foo Bar 2', 'Bar', false],
    ['Foobar', 'Foo', false],
    ['Foo Bar', 'Bar Foo', false],
    ['Final Fantasy XIV', 'Final Fantasy', false],
    ['Overwatch x64', 'Overwatch 2', false],
    ['星の旅', '星の旅', true],
    ['Корсары 2', 'Photo 2', false],
    ['', '', false],
  ];
  for (const [one, other, match] of cases) {
    assert.equal(namesMatchLoosely(one, other), match, `${one} / ${other}`);
    assert.equal(namesMatchLoosely(other, one), match, `${other} / ${one}`);
  }
});
