import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pickStoreMatch } from './store-match.ts';

test('only the game itself is taken from the store, under a longer name if need be', () => {
  const cases: [asked: string, answers: string[], match: string | undefined][] = [
    ['League of Legends', ['Ruined King: A League of Legends Story™'], undefined],
    ['Minecraft', ['Minecraft Dungeons', 'Minecraft Legends'], undefined],
    ['Ember & Tide', ['Tide', 'Ember & Tide 2'], undefined],
    ['黒い灯台', ['星の旅', '黒い灯台'], '黒い灯台'],
    ['Корсары 2', ['Portal 2'], undefined],
    ['portal 2', ['Portal', 'Portal™ 2'], 'Portal™ 2'],
    ['Mafia III', ['Mafia III: Sign of the Times', 'Mafia III: Definitive Edition'], 'Mafia III: Definitive Edition'],
    ['The Witcher 3', ['The Witcher® 3: Wild Hunt'], 'The Witcher® 3: Wild Hunt'],
    ['Warhammer: Tide', ['Warhammer: Tide – Dawn'], 'Warhammer: Tide – Dawn'],
    ['Orbit', ['Orbit Game of the Year Edition'], 'Orbit Game of the Year Edition'],
    ['Orbit: Collector’s Edition', ['Orbit'], 'Orbit'],
    ['Gold', ['Silver', ''], undefined],
  ];
  for (const [asked, answers, match] of cases) {
    const items = answers.map(name => ({ name }));
    assert.equal(pickStoreMatch(asked, items)?.name, match, asked);
  }
});
