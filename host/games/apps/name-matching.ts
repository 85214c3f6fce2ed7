// Whether two names, written differently by different sources, mean the same program.
// Whole words count, and a sequel's number keeps two games apart.
import { nameWords } from '../../../common/names.ts';

const ROMAN = 'ii iii iv v vi vii viii ix x xi xii xiii xiv xv xvi xvii xviii xix xx'.split(' ');
const SEQUEL_TOKENS: ReadonlySet<string> = new Set([...ROMAN, ...ROMAN.map((_, at) => String(at + 2))]);

/** The shorter name stands whole in the longer one, with no sequel's number right after it. */
export function wordsMatch(one: readonly string[], other: readonly string[]): boolean {
  const [shorter, longer] = one.length < other.length ? [one, other] : [other, one];
  if (shorter.length === 0) return false;
  for (let start = 0; start + shorter.length <= longer.length; start++) {
    const isThere = shorter.every((word, at) => longer[start + at] === word);
    if (isThere && !SEQUEL_TOKENS.has(longer[start + shorter.length] ?? '')) return true;
  }
  return false;
}

export const namesMatchLoosely = (one: string, other: string) => wordsMatch(nameWords(one), nameWords(other));
