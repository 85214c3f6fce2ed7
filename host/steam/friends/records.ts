// A friend as Steam describes one, and as the page shows one.
import type { SteamFriend } from '../../../bridge/steam.ts';
import { recordsIn, textOf, valueAt } from '../../../common/records.ts';

/** The Web API's record of a player. Every other source of names and presence is turned into this shape. */
export interface PlayerSummary {
  steamid?: string;
  personaname?: string;
  avatar?: string;
  avatarmedium?: string;
  avatarfull?: string;
  personastate?: number;
  gameextrainfo?: string;
  gameid?: string | number;
  lobbysteamid?: string;
  /** Unix seconds. */
  lastlogoff?: number;
}

/** The players of an answer. Their names are texts, whatever Steam sent. */
export const playersIn = (body: unknown): PlayerSummary[] =>
  recordsIn<PlayerSummary>(valueAt(body, 'response', 'players') ?? valueAt(body, 'players')).map(player => ({
    ...player,
    personaname: textOf(player.personaname),
    gameextrainfo: textOf(player.gameextrainfo),
  }));

/** By SteamID64. */
export type Summaries = Map<string, PlayerSummary>;

/** Since when they are friends, in Unix seconds, by SteamID64; 0 where unknown. */
export type FriendDates = Map<string, number>;

/** Name and presence: all that the key route tells of a friend. */
export const presenceOf = (summary: PlayerSummary): SteamFriend => ({
  steamid: String(summary.steamid || ''),
  name: summary.personaname || '',
  avatar: summary.avatarmedium || summary.avatar || '',
  online: Boolean(summary.personastate),
  personastate: summary.personastate || 0,
  game: summary.gameextrainfo || '',
  gameid: String(summary.gameid || ''),
});

const rankOf = ({ game, online }: SteamFriend) => (game ? 2 : Number(online));
const byName = new Intl.Collator().compare;

/** In place: friends in a game, then those online, then the rest; each group by name. */
export const sortFriends = (friends: SteamFriend[]) =>
  friends.sort((a, b) => rankOf(b) - rankOf(a) || byName(a.name, b.name));

export function summaryToFriend(
  summary: PlayerSummary | undefined,
  facts: { steamid: string; friendSince: number; steamFavorite?: boolean },
): SteamFriend {
  const friend = presenceOf({ ...summary, steamid: summary?.steamid || facts.steamid });
  const lobby = summary?.lobbysteamid;
  return {
    ...facts,
    ...friend,
    // Without a lobby there is no way to join.
    joinLink: friend.gameid && lobby ? `steam://joinlobby/${friend.gameid}/${lobby}/${friend.steamid}` : '',
    lastLogoff: (summary?.lastlogoff || 0) * 1000,
    richPresence: '',
  };
}
