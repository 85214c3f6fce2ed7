// Reads names, pictures and presence out of the community site's friends page and its miniprofiles.
import { isDigits, isRecord, parsedJson, valueAt } from '../../../common/records.ts';
import { accountIdOf } from '../../../common/steam-ids.ts';
import { extractSsrData, longestListIn, stripTags } from '../session/pages.ts';
import type { PlayerSummary, Summaries } from './records.ts';

/**
 * Keys hold lower-case letters only, because `ssrPersonaState` strips everything else before the
 * lookup. Both in-game words give 1, the same as online; the game itself travels in separate
 * fields.
 */
const STATE_BY_WORD = new Map(
  Object.entries({
    offline: 0,
    online: 1,
    busy: 2,
    away: 3,
    snooze: 4,
    lookingtotrade: 5,
    lookingtoplay: 6,
    ingame: 1,
    ingameonline: 1,
  }),
);
/** Later times are in milliseconds. */
const LATEST_SECONDS = 1e12;

export const miniprofilePath = (steamid: string) => `/miniprofile/${accountIdOf(steamid)}/json`;

/**
 * Judges only the first truthy value. If that one is not a text, the result is empty even when a
 * later value is a text: `firstText({}, 'Ann')` gives ''.
 */
function firstText(...values: unknown[]): string {
  const first = values.find(Boolean);
  return typeof first === 'string' ? first : '';
}

/**
 * Numbers pass through without a range check. "Looking to Trade" becomes "lookingtotrade" and
 * gives 5, while a digit sent as text, such as "1", is stripped to nothing and gives undefined.
 */
function ssrPersonaState(value: unknown): number | undefined {
  if (Number.isFinite(value)) return value as number;
  return typeof value === 'string' ? STATE_BY_WORD.get(value.toLowerCase().replace(/[^a-z]/g, '')) : undefined;
}

/** Someone in a game is online, unless the entry says otherwise. */
function presenceIn(entry: Record<string, unknown>, game: string, isInGame = Boolean(game)): PlayerSummary {
  // `??` keeps a stated 0, so an entry that says offline stays offline even when it names a game.
  const personastate = ssrPersonaState(entry.personastate ?? entry.persona_state) ?? (isInGame ? 1 : undefined);
  return { ...(game && { gameextrainfo: game }), ...(personastate !== undefined && { personastate }) };
}

function normalizeSsrFriend(entry: unknown): PlayerSummary | null {
  if (!isRecord(entry)) return null;
  // With no id under any of the four names this becomes the text "undefined", which the pattern
  // below turns down.
  const steamid = String(entry.steamid ?? entry.steamId ?? entry.steam_id ?? entry.ulfriendid);
  const personaname = firstText(entry.personaname, entry.persona_name, entry.displayName, entry.name);
  if (!/^7656119\d{10}$/.test(steamid) || !personaname) return null;
  const avatarmedium = firstText(entry.avatarfull, entry.avatarmedium, entry.avatar_url, entry.avatar);
  const gameid = String(entry.gameid ?? entry.current_game_id);
  // A missing time gives NaN, which fails `> 0` just as 0 does, so the field is left out.
  // 1700000000000 exceeds the limit and is stored as 1700000000.
  const logoff = Number(entry.lastlogoff ?? entry.last_logoff);
  return {
    steamid,
    personaname,
    ...(avatarmedium && { avatarmedium }),
    ...presenceIn(entry, firstText(entry.gameextrainfo, entry.game_name, entry.current_game, entry.gameName)),
    ...(isDigits(gameid) && { gameid }),
    ...(logoff > 0 && { lastlogoff: logoff > LATEST_SECONDS ? Math.floor(logoff / 1000) : logoff }),
  };
}

/** The longest list in the page's data that holds nothing but people. */
export function parseFriendsPage(html: string): Summaries {
  // The normalizer doubles as the test: its null is falsy, so a single entry without a valid id or
  // name rules out the whole list.
  const entries = longestListIn(extractSsrData(html), list => list.every(normalizeSsrFriend));
  const friends = entries.flatMap(entry => normalizeSsrFriend(entry) ?? []);
  // If an id occurs twice, the later entry replaces the earlier one.
  return new Map(friends.map(friend => [String(friend.steamid), friend]));
}

/**
 * The id comes from the caller, not from the text. Either a name or a picture is enough, and the
 * one that is missing is returned as an empty text.
 */
export function parseMiniprofilePersona(text: string, steamid: string): PlayerSummary | null {
  const entry = parsedJson(text);
  if (!isRecord(entry)) return null;
  const personaname = firstText(entry.persona_name, entry.personaname);
  const avatarmedium = firstText(entry.avatar_url, entry.avatarfull, entry.avatarmedium, entry.avatar);
  if (!personaname && !avatarmedium) return null;
  const game = firstText(entry.game_name, entry.gameextrainfo, valueAt(entry.in_game, 'name'));
  // `in_game` may be an object with a name or a bare true. The latter makes the person online
  // without naming a game.
  return { steamid, personaname, avatarmedium, ...presenceIn(entry, game, Boolean(game) || entry.in_game === true) };
}

/** What a game says of its player, from a miniprofile as JSON or as markup. */
export function extractRichPresence(text: string): string {
  const entry = parsedJson(text);
  // Only null or undefined moves on to the nested field; an empty text at the top level counts as
  // the answer.
  const said = valueAt(entry, 'rich_presence') ?? valueAt(entry, 'in_game', 'rich_presence');
  if (typeof said === 'string') return said.trim();
  return stripTags(/class=["'][^"']*rich_presence[^>]*>([\s\S]*?)<\//i.exec(text)?.[1] ?? '');
}
