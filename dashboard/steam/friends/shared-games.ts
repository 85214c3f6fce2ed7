// Which of the friends' games are in the user's library, and how that is told.
import { counted } from '../../../common/words.ts';
import { GAMES } from '../../core/stores/library.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { steamIdOf } from '../../core/stores/trailers.ts';
import type { FriendProfile } from './profiles.ts';

const MOST_TITLES = 12;

export const titleOf = (game: LibraryGame) => game.title || `App ${steamIdOf(game)}`;

/**
 * An empty id gives null at once, without being compared with games that may have no Steam id.
 */
export const libraryGameByAppid = (appid: string) => (appid && GAMES.find(game => steamIdOf(game) === appid)) || null;

/** In the order of the ids. Both lists may hold thousands, so the library is indexed first. */
function libraryGamesAmong(appids: number[]): LibraryGame[] {
  // The last entry for a key wins in a Map. Reversing the library makes that its first game with
  // the id, the same one that libraryGameByAppid finds.
  const gameByAppid = new Map(GAMES.toReversed().map(game => [steamIdOf(game), game]));
  // The ids arrive as numbers while the index has text keys. An id outside the library adds
  // nothing.
  return appids.flatMap(appid => gameByAppid.get(String(appid)) ?? []);
}

export function gamesInCommonText(name: string, profile: FriendProfile): string {
  if (!profile.ok) return profile.error || 'Games in common could not be loaded.';
  if (!profile.gamesVisible) return `${name}'s game list is not visible, so games in common cannot be shown.`;
  const titles = libraryGamesAmong(profile.ownedAppids).map(titleOf);
  if (titles.length === 0) return 'No games in common with your library.';
  // Zero or less when every title fits, and then the tail is left out; 15 titles give 3 more.
  const more = titles.length - MOST_TITLES;
  return `${titles.slice(0, MOST_TITLES).join(', ')}${more > 0 ? `, and ${more} more` : ''}.`;
}

export interface GameNightResult {
  summary: string;
  /** Names those whose games are not known. */
  callout?: string;
  /**
   * Empty when there are shared games, absent when no list could be compared.
   */
  note?: string;
  /**
   * Absent when no list was visible; an empty array means that lists were compared and nothing was
   * shared.
   */
  games?: LibraryGame[];
}

interface Picked {
  name: string;
  profile: FriendProfile;
}

function leftOutText(names: string[]) {
  if (names.length === 0) return '';
  if (names.length === 1) return `${names[0]}'s game list is not visible, so they are left out of this pick.`;
  return `${names.join(', ')} are left out of this pick because their game lists are not visible.`;
}

/** Those whose lists could not be asked for, by the reason: most often it is one for all. */
function failuresText(picked: Picked[]) {
  // A Map keeps the order of insertion, so reasons appear in the order in which the picked friends
  // first gave them.
  const namesByReason = new Map<string, string[]>();
  for (const { name, profile } of picked) {
    if (profile.ok) continue;
    const reason = profile.error || 'Steam did not answer.';
    namesByReason.set(reason, [...(namesByReason.get(reason) ?? []), name]);
  }
  return [...namesByReason].map(([reason, names]) => `${names.join(', ')} could not be checked: ${reason}`).join(' ');
}

/**
 * Sorts the picked into visible lists, hidden lists and failures. Only the visible ones decide
 * what is shared; the callout names the rest, so the result does not pass for one about everybody.
 */
export function gameNightResult(picked: Picked[]): GameNightResult {
  const lists: number[][] = [];
  const hidden: string[] = [];
  for (const { name, profile } of picked) {
    if (!profile.ok) continue;
    if (profile.gamesVisible) lists.push(profile.ownedAppids);
    else hidden.push(name);
  }
  const failures = failuresText(picked);
  // Empty parts are dropped before joining, so no stray space is left when only one applies.
  const callout = [leftOutText(hidden), failures].filter(Boolean).join(' ');
  const [first] = lists;
  // True only when no list is visible. A visible but empty list is still a list, and leads to a
  // result with no shared games.
  if (!first) {
    const what = failures ? 'No game list could be loaded' : 'None of the picked friends has a visible game list';
    return { summary: `${what}, so shared games cannot be worked out.`, callout };
  }
  const owned = lists.map(list => new Set(list));
  // The first friend's order is kept. Lists of 3, 99, 1, 2 and 1, 99, 3 share 3, 99 and 1; without
  // 99 in the library, two games remain.
  const games = libraryGamesAmong(first.filter(appid => owned.every(set => set.has(appid))));
  const summary = `Games all ${counted(lists.length, 'picked friend')} own, from your library: ${games.length}.`;
  const note = games.length > 0 ? '' : 'No game is owned by everyone picked and in your library.';
  return { summary, callout, note, games };
}
