// Whether two names, written differently by different sources, mean the same program.
// Whole words count, and a sequel's number keeps two games apart.
import { normName } from '../../../common/names.ts';

const NAME_ALIASES: ReadonlyMap<string, string> = new Map([['ffxiv', 'final fantasy xiv']]);

const ROMAN = 'ii iii iv v vi vii viii ix x xi xii xiii xiv xv xvi xvii xviii xix xx'.split(' ');
const SEQUEL_TOKENS: ReadonlySet<string> = new Set([...ROMAN, ...ROMAN.map((_, at) => String(at + 2))]);

/** How the program draws or was built, not which one it is. */
const SUFFIX_WORD = /^(dx\d*|vulkan|opengl|64bit|32bit|x64|x86|win64|win32|v\d+)$/;

/** The words that name the program; none when the name has no letter or digit. */
export function nameWords(name: string): string[] {
  const plain = normName(name);
  const words = (plain === 'overwatch' ? 'overwatch 2' : plain)
    .split(' ')
    .flatMap(word => (NAME_ALIASES.get(word) ?? word).split(' '))
    .filter(Boolean);
  while (words.length > 1 && SUFFIX_WORD.test(words.at(-1) ?? '')) words.pop();
  return words;
}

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
