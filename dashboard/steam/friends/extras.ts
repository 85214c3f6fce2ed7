// Pins, nicknames, groups and launch alerts. They live in page storage only and are never written to Steam.
import type { SteamFriend } from '../../../bridge/steam.ts';
import { isRecord } from '../../../common/records.ts';
import { announce } from '../../core/events.ts';
import { saveOrTell } from '../../core/stores/kept.ts';
import { isText, type Stored, takeMap } from '../../core/stores/shapes.ts';
import { readJson, readText, writeJson } from '../../core/stores/storage.ts';

const FRIEND_PINS_KEY = 'zolvarin-friend-pins-v1';
const FRIEND_META_KEY = 'zolvarin-friend-meta-v1';

interface FriendMeta {
  nicknames: Record<string, string>;
  groups: Record<string, string>;
  alerts: string[];
}

/** In the order in which they were pinned. Both stores are null until their first use. */
let friendPins: Set<string> | null = null;
let friendMeta: FriendMeta | null = null;

const idsIn = (stored: unknown) => (Array.isArray(stored) ? stored.map(String) : []);

function ensureFriendPins() {
  friendPins ??= new Set(idsIn(readJson(FRIEND_PINS_KEY, Array.isArray)));
  return friendPins;
}

const saveFriendPins = (save = saveOrTell) => save(FRIEND_PINS_KEY, [...ensureFriendPins()]);

/** Steam's favourites become the first pins. Once pins are stored, even none, an unpinned favourite stays unpinned. */
export function seedFriendPinsFromSteam(friends: SteamFriend[]) {
  const areFavoritesKnown = friends.some(({ steamFavorite }) => steamFavorite !== undefined);
  if (!areFavoritesKnown || readText(FRIEND_PINS_KEY) !== null) return;
  friendPins = new Set(friends.filter(friend => friend.steamFavorite).map(friend => friend.steamid));
  saveFriendPins(writeJson);
}

export const isFriendPinned = ({ steamid }: SteamFriend) => ensureFriendPins().has(steamid);

export function toggleFriendPin({ steamid }: SteamFriend) {
  const pins = ensureFriendPins();
  if (!pins.delete(steamid)) pins.add(steamid);
  saveFriendPins();
  announce('friendsChanged');
}

export function ensureFriendMeta(): FriendMeta {
  if (friendMeta) return friendMeta;
  const { nicknames, groups, alerts } = (readJson(FRIEND_META_KEY, isRecord) ?? {}) as Stored;
  friendMeta = { nicknames: takeMap(nicknames, isText), groups: takeMap(groups, isText), alerts: idsIn(alerts) };
  return friendMeta;
}

const saveFriendMeta = () => saveOrTell(FRIEND_META_KEY, ensureFriendMeta());

export function friendDisplayName({ steamid, name }: SteamFriend): string {
  const nickname = ensureFriendMeta().nicknames[steamid];
  return nickname?.trim() ? nickname : name || steamid || 'Unknown';
}

export const friendGroupOf = ({ steamid }: SteamFriend) => ensureFriendMeta().groups[steamid] ?? '';
export const friendAlertOn = ({ steamid }: SteamFriend) => ensureFriendMeta().alerts.includes(steamid);

/** A blank text removes the nickname or group. */
export function setFriendLabel(kind: 'nicknames' | 'groups', { steamid }: SteamFriend, typed: string) {
  const labels = ensureFriendMeta()[kind];
  if (typed.trim()) labels[steamid] = typed.trim();
  else delete labels[steamid];
  saveFriendMeta();
  announce('friendsChanged');
}

export function toggleFriendAlert(friend: SteamFriend) {
  const meta = ensureFriendMeta();
  const others = meta.alerts.filter(id => id !== friend.steamid);
  meta.alerts = friendAlertOn(friend) ? others : [...others, friend.steamid];
  saveFriendMeta();
}
