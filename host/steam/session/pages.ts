// What all readers of Steam's community pages share: plain text, the embedded data, and the sign-in page.
import { parsedJson, valueAt } from '../../../common/records.ts';
import { decodeSteamEntities } from '../../../common/steam-store.ts';
import { diagHostPath } from '../../../common/words.ts';
import type { PageMeta } from './web.ts';

/** Lists, records and JSON texts; plain values cost nothing, or a large library would use it up. */
const WALK_BUDGET = 500_000;
const WALK_DEPTH = 16;

/** As for a browser, a script that is never closed runs to the end of the page. */
export const withoutScripts = (html: string) => html.replace(/<(script|style)\b[\s\S]*?(?:<\/\1\s*>|$)/gi, ' ');

export function stripTags(html: string): string {
  const page = withoutScripts(html);
  // Behind the last ">" no tag ends, and looking for its end from every "<" would take seconds.
  const end = page.lastIndexOf('>') + 1;
  const text = page.slice(0, end).replace(/<[^>]*>/g, ' ') + page.slice(end);
  return decodeSteamEntities(text.replace(/&nbsp;/gi, ' '))
    .replace(/\s+/g, ' ')
    .trim();
}

export const titleOf = (html: string) => /<title\b[^<>]*>([^<]*)<\/title>/i.exec(html)?.[1]?.trim() ?? '';

/** The data that the server rendered the page from; null when there is none. */
export function extractSsrData(html: string): unknown {
  const opening = /<script\b[^<>]*\bid="valve-ssr-data"/i.exec(html);
  const start = opening ? html.indexOf('>', opening.index) + 1 : 0;
  // Cut out, not captured: a lazy capture over megabytes takes longer than parsing them.
  const rest = start ? html.slice(start) : '';
  return parsedJson(rest.slice(0, Math.max(0, rest.search(/<\/script/i)))) || null;
}

const mayHoldMore = (value: unknown) =>
  typeof value === 'object' || (typeof value === 'string' && /^\s*[{[]/.test(value));

/** Every list and record in the data, last child first, also inside the JSON texts that it holds. */
export function* containersIn(payload: unknown): Generator<object> {
  const stack: [value: unknown, depth: number][] = [[payload, 0]];
  for (let budget = WALK_BUDGET; budget > 0 && stack.length; budget--) {
    const [value, depth] = stack.pop() as [unknown, number];
    if (typeof value === 'string') {
      if (depth < WALK_DEPTH) stack.push([parsedJson(value), depth + 1]);
    } else if (typeof value === 'object' && value && depth <= WALK_DEPTH) {
      yield value;
      for (const child of Object.values(value)) {
        if (mayHoldMore(child)) stack.push([child, depth + 1]);
      }
    }
  }
}

/** Of equally long ones, the first. */
export function longestListIn(payload: unknown, qualifies: (list: unknown[]) => boolean): unknown[] {
  let longest: unknown[] = [];
  for (const list of containersIn(payload)) {
    if (Array.isArray(list) && list.length > longest.length && qualifies(list)) longest = list;
  }
  return longest;
}

export const wasLedToLogin = ({ finalUrl = '' }: PageMeta) => diagHostPath(finalUrl).split('/').includes('login');

export function isLibraryLoginPage(html: string, meta: PageMeta): boolean {
  const hasLoginRoute = () => /^\/login(\/|$)/.test(String(valueAt(extractSsrData(html), 'route')));
  // The whole title: every page of an account is also named after its owner, who may be a "Design Intern".
  return wasLedToLogin(meta) || hasLoginRoute() || /^sign in$/i.test(titleOf(html));
}

/** For log lines: the address without its query, the status and the size. */
export const describeAnswer = ({ finalUrl = '', status = 0, bytes = 0 }: PageMeta) =>
  `url=${diagHostPath(finalUrl) || '(unknown)'} status=${status} bytes=${bytes}`;
