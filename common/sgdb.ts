// Reads what SteamGridDB answers: why it refuses, the entry that a title means, and the best of its pictures.
import { normName, SEQUEL_TOKENS } from './names.ts';
import { numberOf } from './records.ts';
import { SERVICES } from './services.ts';

export interface SgdbGame {
  id: number;
  name: string;
}

/** One picture; the service leaves out what it does not count. */
export interface SgdbImage {
  id: number;
  url: string;
  thumb?: string;
  width?: number;
  height?: number;
  style?: string;
  score?: number;
  favorites?: number;
  downloads?: number;
  downloadCount?: number;
  mime?: string;
  language?: string;
}

/** The wanted shape; any picture at least `minW` wide will do too. */
interface SgdbWant {
  w?: number;
  h?: number;
  minW?: number;
  png?: boolean;
}

export const SGDB_GRID: SgdbWant = { w: 600, h: 900 };
export const SGDB_HERO: SgdbWant = { w: 1920, h: 622, minW: 920 };
export const SGDB_LOGO: SgdbWant = { png: true };

// ---- the service

export const isSgdbHostUrl = (url: string) => url.includes(SERVICES.sgdbDomain);

/** The client refuses a header with any other key, in a message that quotes it. */
export const isSendableKey = (key: string) => !/[^\x21-\x7e]/.test(key);

const REFUSALS: Record<number, string> = { 401: 'badkey', 403: 'badkey', 404: 'notfound' };

/** The code that callers branch on, for a status that is not a success. */
export const sgdbRefusal = (status: number) => REFUSALS[status] ?? `http${status}`;

// ---- names

/** The service tells entries of one name apart by a year in brackets. */
export const sgdbBaseName = (name: string) => normName(name.trim().replace(/\([^)]*\)$/, ''));

/** The entry that a title means; null for none. */
export function sgdbPickMatch(list: readonly SgdbGame[], title: string): number | null {
  const wanted = sgdbBaseName(title);
  if (!wanted) return null;
  const named = list.filter(({ id }) => id).map(({ id, name }) => ({ id, base: sgdbBaseName(String(name ?? '')) }));
  const isLongerName = ({ base }: { base: string }) =>
    base.startsWith(`${wanted} `) && !SEQUEL_TOKENS.includes(base.slice(wanted.length + 1));
  return (named.find(({ base }) => base === wanted) ?? named.find(isLongerName))?.id ?? null;
}

// ---- pictures

const isBlurred = ({ style }: SgdbImage) => style?.toLowerCase() === 'blurred';

/** 0 for the wanted size, 1 for one that will do, 2 for the rest. */
export function sgdbDimsRank({ width, height }: SgdbImage, { w, h, minW }: SgdbWant): 0 | 1 | 2 {
  if (!w || !h) return 0;
  if (!width || !height) return 2;
  if (width === w && height === h) return 0;
  const isWideEnough = minW !== undefined && width >= minW;
  const isNearShape = Math.abs(width / height - w / h) <= 0.08 * (w / h);
  return isWideEnough || isNearShape ? 1 : 2;
}

const sgdbScore = ({ score, favorites, downloads, downloadCount }: SgdbImage) =>
  1000 * numberOf(score) + numberOf(favorites) + numberOf(downloads) + numberOf(downloadCount);

const sgdbArea = ({ width, height }: SgdbImage) => numberOf(width) * numberOf(height);

/** Sorts the best picture first. */
export const sgdbCompare = (a: SgdbImage, b: SgdbImage, want: SgdbWant) =>
  Number(isBlurred(a)) - Number(isBlurred(b)) ||
  sgdbDimsRank(a, want) - sgdbDimsRank(b, want) ||
  sgdbScore(b) - sgdbScore(a) ||
  sgdbArea(b) - sgdbArea(a) ||
  numberOf(b.id) - numberOf(a.id);

/** Those that pass, or all when none does. */
export function preferring(list: SgdbImage[], passes: (image: SgdbImage) => boolean) {
  const passing = list.filter(passes);
  return passing.length ? passing : list;
}

export const isPng = ({ url }: SgdbImage) => /\.png(?:\?.*)?$/i.test(url);

/** "" when there is none. */
export function bestSgdbUrl(list: readonly SgdbImage[], want: SgdbWant): string {
  const all = list.filter(({ url }) => url);
  const pool = want.png ? preferring(all, isPng) : all;
  return pool.sort((a, b) => sgdbCompare(a, b, want))[0]?.url ?? '';
}
