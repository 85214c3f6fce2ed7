// Who the user is on Steam, as far as this PC knows.
import { isSteamId } from '../../../common/steam-ids.ts';
import { isRecent } from '../../../common/units.ts';
import { askHost } from '../../core/desktop.ts';
import { steamStatusCache } from './status.ts';

const steamIdIn = (text = '') => (isSteamId(text) ? text : '');

/** Whoever is told to open the Steam client once must not have to restart the hub after it. */
const ASK_AGAIN_MS = 10_000;

/** The user of the Steam client on this PC; "" while it knows none. */
let localSteamIdCache = '';
let askedAt = 0;

/** The signed-in account. */
export const sessionSteamId = () => steamIdIn(steamStatusCache?.steamId?.trim());

/** "" when the Steam client knows nobody. Never fails. */
export async function steamLocalId(): Promise<string> {
  if (localSteamIdCache || isRecent(askedAt, ASK_AGAIN_MS)) return localSteamIdCache;
  const answer = await askHost('steamLocalIdentity');
  localSteamIdCache = answer?.ok ? steamIdIn(answer.steamId) : '';
  askedAt = Date.now();
  return localSteamIdCache;
}

/** The signed-in account, else the Steam client's; "" when neither is known. Never fails. */
export const steamIdentity = async (): Promise<string> => sessionSteamId() || steamLocalId();
