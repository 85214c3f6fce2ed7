// Who the user is on Steam, as far as this PC knows.
import { isSteamId } from '../../../common/steam-ids.ts';
import { askHost } from '../../core/desktop.ts';
import { steam } from '../../steam/api.ts';

const steamIdIn = (text = '') => (isSteamId(text) ? text : '');

/** The user of the Steam client on this PC; null before it was asked, "" when it knows none. */
export let localSteamIdCache: string | null = null;

/** The signed-in account. */
export const sessionSteamId = () => steamIdIn(steam.ask.status()?.steamId?.trim());

/** "" when the Steam client knows nobody. Never fails. */
export async function steamLocalId(): Promise<string> {
  if (localSteamIdCache !== null) return localSteamIdCache;
  const answer = await askHost('steamLocalIdentity');
  localSteamIdCache = answer?.ok ? steamIdIn(answer.steamId) : '';
  return localSteamIdCache;
}

/** The signed-in account, else the Steam client's; "" when neither is known. Never fails. */
export const steamIdentity = async (): Promise<string> => sessionSteamId() || steamLocalId();
