// A friend's profile: the level and the games, asked once in the page's life, and the page on Steam's site.
import type { Desktop } from '../../../bridge/desktop.ts';
import type { SteamFriend } from '../../../bridge/steam.ts';
import { SERVICES } from '../../../common/services.ts';
import { askHost, desktop } from '../../core/desktop.ts';
import { settings } from '../../core/stores/settings.ts';
import { hideWindow } from '../../core/ui/windows.ts';
import { shop } from '../../shop/api.ts';
import { friendsModal } from './state.ts';

export type FriendProfile = Awaited<ReturnType<Desktop['steamFriendProfile']>>;

/** Good answers only: after a failure, a saved key may help. */
const friendProfileCache = new Map<string, FriendProfile>();

/** What a friend shows depends on who asks. */
export const forgetProfiles = () => friendProfileCache.clear();

/** Never rejects. */
export async function fetchFriendProfile({ steamid }: SteamFriend): Promise<FriendProfile> {
  const cached = friendProfileCache.get(steamid);
  if (cached) return cached;
  if (!desktop?.steamFriendProfile) return { ok: false, error: 'Friend profiles need the desktop app.' };
  const answer = await askHost('steamFriendProfile', { steamid, key: settings.steamKey });
  if (!answer) return { ok: false, error: "Could not load this friend's profile." };
  if (answer.ok) friendProfileCache.set(steamid, answer);
  return answer;
}

/** The Friends window only steps aside: a game night is still on when it opens again. */
export function openProfilePage({ steamid }: SteamFriend) {
  hideWindow(friendsModal());
  shop.ask.openShopUrl(`${SERVICES.steamCommunity}/profiles/${encodeURIComponent(steamid)}`);
}
