// Names of games and programs: cleaned for people, flattened for comparisons.
import { winBase } from './paths.ts';

/** For equality between names: letters and digits of every script count, everything else parts words. */
export const normName = (name: string) =>
  name
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();

/** For keys and "is it part of it" tests. A name in another script flattens to "". */
export const flatName = (name: string) => name.toLowerCase().replace(/[^a-z0-9]/g, '');

/** Tells whether two finds are one thing. */
export const nameIdentity = (name: string) => normName(name).replaceAll(' ', '');

/** For "is it part of it" tests between names of any script. Accents go too: file names often lack them. */
export const bareName = (name: string) => nameIdentity(name.normalize('NFD'));

/** Letters of other scripts, with the number right behind them. */
const NOT_LATIN = /(?:(?!\p{Script=Latin})\p{L})+\p{N}*/gu;

/** Some titles stand in two scripts: of "星の旅3 Star Trip 3" this is "star trip 3". "" when the rest is no name. */
export function latinTitle(title: string) {
  const rest = title.replace(NOT_LATIN, ' ');
  // "VI" or "HD" behind a title is none; "QQ" before one is.
  return /^[a-z]{2}|[a-z]{3}/i.test(rest) ? normName(rest) : '';
}

/** A title's bare name, to compare with a program's: one in Latin letters can share only that part of the title. */
export const bareTitleFor = (program: string, title: string) =>
  bareName((program === flatName(program) && latinTitle(title)) || title);

/** Whether one of the bare names begins the other. With a title in another script a program shares its number at most. */
export const isNamedAfter = (program: string, title: string) =>
  program !== '' &&
  title !== '' &&
  (program.startsWith(title) || title.startsWith(program) || /\d+$/.exec(program)?.[0] === flatName(title));

const NAME_ALIASES: ReadonlyMap<string, string> = new Map([['ffxiv', 'final fantasy xiv']]);

/** Renderer, bitness or version of a build. A bare number is part of the name. */
const BUILD_WORD = /^(dx\d*|vulkan|opengl|64bit|32bit|x64|x86|win64|win32|v\d+)$/;

/** The words that name the program, whichever build it is; none when the name has no letter or digit. */
export function nameWords(name: string): string[] {
  const plain = normName(name);
  const words = (plain === 'overwatch' ? 'overwatch 2' : plain)
    .split(' ')
    .flatMap(word => (NAME_ALIASES.get(word) ?? word).split(' '))
    .filter(Boolean);
  while (words.length > 1 && BUILD_WORD.test(words.at(-1) ?? '')) words.pop();
  return words;
}

/** After a title, such a word names another game; "Remastered" is the same one. */
export const SEQUEL_TOKENS = '2 3 4 5 6 7 8 9 ii iii iv v vi vii viii ix x'.split(' ');

/** A display name without its legal marks; the letters' case stays. */
export const titleCaseName = (name: string) =>
  name
    .replace(/[™®©℠]/g, '')
    .replace(/\s+/g, ' ')
    .trim();

/** For searches by typing: nobody types a legal mark or a curly apostrophe. */
export const searchText = (text: string) =>
  text
    .trim()
    .toLowerCase()
    .replace(/ ?[™®©]/g, '')
    .replaceAll('’', "'");

/** "Forge-Win64-Shipping.exe" is "Forge": builds carry their platform in the file name. */
export const cleanExeBase = (fileName: string) =>
  fileName
    .replace(/\.exe$/i, '')
    .replace(/[-_ ]?(?:win64|win32|x64|x86)[-_ ]?(?:shipping)?$/i, '')
    .replace(/[-_ ]shipping$/i, '')
    .replace(/[-_.]+/g, ' ')
    .trim();

/** The same for a whole path. */
export const agExeBaseName = (path: string) => cleanExeBase(winBase(path));
