// Which result of a Steam store search is the asked game. The store always answers something similar,
// and a game that is not on Steam must not get another one's art, trailer and news.
import { normName } from '../../common/names.ts';

const EDITION_WORDS: ReadonlySet<string> = new Set(
  (
    'edition definitive deluxe digital complete ultimate gold premium standard special enhanced extended legendary ' +
    'anniversary collectors directors cut goty remastered remaster'
  ).split(' '),
);

/** The name's words without those of an edition. */
function gameTitle(name: string): string {
  const words = normName(name.replace(/['’]/g, ''))
    .replace(/ game of the year\b/, ' goty')
    .split(' ');
  while (words.length > 1 && EDITION_WORDS.has(words.at(-1) ?? '')) words.pop();
  return words.join(' ');
}

/** What stands before each possible subtitle: "Saga: One - Night" may be "Saga" or "Saga: One". */
const shorterTitles = (name: string) =>
  Array.from(name.matchAll(/:| [-–—] /g), ({ index }) => gameTitle(name.slice(0, index)));

/** The game itself, else an edition of it, else the one that adds a subtitle. */
export function pickStoreMatch<Item extends { name?: string }>(asked: string, items: readonly Item[]) {
  const title = gameTitle(asked);
  const tests = [
    (name: string) => normName(name) === normName(asked),
    (name: string) => gameTitle(name) === title,
    (name: string) => shorterTitles(name).includes(title),
  ];
  return tests.map(isMeant => items.find(({ name }) => name && isMeant(name))).find(Boolean);
}
