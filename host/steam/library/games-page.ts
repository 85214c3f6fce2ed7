// Reads the owned games out of the community site's games page, in its present form and in its older one.
import type { OwnedGame } from '../../../bridge/steam.ts';
import { isRecord, parsedJson, recordsIn, valueAt } from '../../../common/records.ts';
import { containersIn, describeAnswer, extractSsrData, longestListIn, titleOf } from '../session/pages.ts';
import type { PageMeta } from '../session/web.ts';

export interface FetchedPage {
  text: string;
  meta: PageMeta;
}

const PLAYTIME_FIELDS = [
  'playtime_forever',
  'playtimeForever',
  'hours_forever',
  'hoursForever',
  'playtime_2weeks',
  'playtime2weeks',
];

const hasAppid = (entry: unknown) => Number(valueAt(entry, 'appid')) > 0;

/** The page also lists store items, which have an app id and a name but no playtime. */
const isSessionGameLike = (entry: unknown) =>
  isRecord(entry) && hasAppid(entry) && PLAYTIME_FIELDS.some(field => field in entry);

function normalizeSessionGame(entry: Record<string, unknown>): OwnedGame | null {
  const { appid, name } = entry;
  if (!hasAppid(entry) || typeof name !== 'string' || !name) return null;
  const hours = entry.hours_forever ?? entry.hoursForever ?? null;
  const minutes =
    hours === null
      ? Number(entry.playtime_forever ?? entry.playtimeForever)
      : Number.parseFloat(String(hours).replaceAll(',', '')) * 60;
  return {
    appid: Number(appid),
    name,
    playtime_forever: Number.isFinite(minutes) && minutes > 0 ? Math.round(minutes) : 0,
  };
}

const gamesIn = (entries: unknown[]) => recordsIn(entries).flatMap(entry => normalizeSessionGame(entry) ?? []);

const saysNoGames = (value: object) =>
  isRecord(value) &&
  Array.isArray(value.games) &&
  !value.games.length &&
  ('game_count' in value || 'gameCount' in value);

/** The list that a script assigns to `rgGames`. A bracket inside a game's name does not end it. */
function parseLegacyGamesPage(html: string): OwnedGame[] | null {
  const variable = html.indexOf('rgGames');
  const start = variable < 0 ? -1 : html.indexOf('[', variable);
  if (start < 0) return null;
  const rest = html.slice(start);
  let depth = 0;
  // A text that is never closed is one token too, or its every part would be searched to the end anew.
  for (const { 0: token, index } of rest.matchAll(/"(?:[^"\\]|\\[\s\S]?)*(?:"|$)|[[\]]/g)) {
    if (token === '[') depth++;
    if (token !== ']' || --depth > 0) continue;
    const entries = parsedJson(rest.slice(0, index + 1));
    if (!Array.isArray(entries)) return null;
    const games = gamesIn(recordsIn(entries).map(({ appid, name, hours_forever }) => ({ appid, name, hours_forever })));
    // Entries of which none can be read are a changed page, not an empty library.
    return games.length || !entries.length ? games : null;
  }
  return null;
}

/** Null when the page cannot be read; an empty list only when it says that the account owns nothing. */
export function parseGamesPage(html: string): OwnedGame[] | null {
  const payload = extractSsrData(html);
  // The longest, for the page also lists the games played of late.
  const entries = longestListIn(payload, list => list.some(isSessionGameLike) && list.every(hasAppid));
  const games = gamesIn(entries);
  if (games.length) return games;
  return parseLegacyGamesPage(html) ?? (!entries.length && [...containersIn(payload)].some(saysNoGames) ? [] : null);
}

function describePayload(payload: unknown): string[] {
  const keysOf = (value: unknown) =>
    Object.keys(value ?? {})
      .slice(0, 12)
      .join(',');
  const route = valueAt(payload, 'route');
  const candidate = longestListIn(payload, list => list.some(isSessionGameLike));
  const everyAppid = candidate.every(hasAppid) ? 'passed' : 'FAILED';
  return [
    `ssrKeys=${keysOf(payload)}`,
    `route=${typeof route === 'string' ? route.slice(0, 60) : ''}`,
    `largestArray=${longestListIn(payload, () => true).length}`,
    `gameLikeCandidate=${candidate.length}`,
    `everyAppid=${candidate.length ? everyAppid : 'n/a'}`,
    `firstEntryKeys=${keysOf(candidate.find(isRecord)) || '(none)'}`,
  ];
}

/** A log line about pages that gave no list: their structure, and none of their content but the title. */
export function importPageFingerprint({ text, meta }: FetchedPage, second?: FetchedPage): string {
  const presence = (found: unknown) => (found ? 'present' : 'absent');
  const payload = extractSsrData(text);
  return [
    `library import page fingerprint: ${describeAnswer(meta)}`,
    `title=${JSON.stringify(titleOf(text).slice(0, 80))}`,
    `ssr=${presence(payload)}`,
    ...(payload ? describePayload(payload) : []),
    `rgGames=${presence(text.includes('rgGames'))}`,
    ...(second ? [`| attempt2: ${describeAnswer(second.meta)} ssr=${presence(extractSsrData(second.text))}`] : []),
  ].join(' ');
}
