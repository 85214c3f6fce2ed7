// How a friend's presence and the age of a list are worded.
import type { SteamFriend } from '../../../bridge/steam.ts';
import { twoDigits } from '../../../common/stamp.ts';
import { MINUTE_MS } from '../../../common/units.ts';
import { counted } from '../../../common/words.ts';
import { dateWriter, FULL_DAY } from '../../core/ui/dates.ts';

const PERSONA_LABELS: Record<number, string> = {
  1: 'Online',
  2: 'Busy',
  3: 'Away',
  4: 'Snooze',
  5: 'Looking to trade',
  6: 'Looking to play',
};

export const isAround = ({ online, game }: SteamFriend) => Boolean(online || game);

export function friendStatusText({ game, personastate, online }: SteamFriend): string {
  if (game) return `In game: ${game}`;
  return PERSONA_LABELS[personastate] ?? (online ? 'Online' : 'Offline');
}

export function friendStateClass({ game, personastate, online }: SteamFriend): string {
  if (game) return 'st-ingame';
  if (personastate === 2) return 'st-busy';
  if (personastate === 3 || personastate === 4) return 'st-away';
  return online ? 'st-online' : 'st-offline';
}

const monthText = dateWriter({ month: 'short', year: 'numeric' });
const dayText = dateWriter(FULL_DAY);

export function lastOnlineText(lastLogoff: number): string {
  const minutes = Math.floor((Date.now() - lastLogoff) / MINUTE_MS);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  const ago = (count: number, unit: string) => `Last online ${counted(count, unit)} ago`;
  if (minutes < 1) return 'Last online just now';
  if (minutes < 60) return ago(minutes, 'minute');
  if (hours < 24) return ago(hours, 'hour');
  if (days < 7) return ago(days, 'day');
  return days < 35 ? ago(Math.floor(days / 7), 'week') : `Last online ${dayText(lastLogoff)}`;
}

export function friendSubText(friend: SteamFriend): string {
  const { richPresence, friendSince, lastLogoff } = friend;
  const since = friendSince && `Friends since ${monthText(friendSince * 1000)}`;
  const lastOnline = !isAround(friend) && lastLogoff && lastOnlineText(lastLogoff);
  return [richPresence, since, lastOnline].filter(Boolean).join(' · ');
}

export function friendsStaleAgeText(staleAt: number | undefined): string {
  if (!staleAt || !Number.isFinite(staleAt)) return 'a little while ago';
  const minutes = Math.round((Date.now() - staleAt) / MINUTE_MS);
  if (minutes < 2) return 'a minute ago';
  if (minutes < 60) return `${minutes} minutes ago`;
  const loaded = new Date(staleAt);
  const hour = loaded.getHours();
  return `${hour % 12 || 12}:${twoDigits(loaded.getMinutes())} ${hour < 12 ? 'AM' : 'PM'}`;
}
