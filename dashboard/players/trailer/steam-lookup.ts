// Asks once whether Steam has a trailer for an app: through the host's resolver, or without a host at the store itself.
import type { SteamMovie, SteamTrailerAnswer } from '../../../bridge/media.ts';
import { recordsIn, valueAt } from '../../../common/records.ts';
import { SERVICES } from '../../../common/services.ts';
import { desktop } from '../../core/desktop.ts';

/** `route` is the read that settled it, `reads` are all that were made. */
type TrailerLookupResult = { route?: string; reads?: string[] } & (
  | ({ status: 'steam' } & Pick<SteamMovie, 'name' | 'hls' | 'dash' | 'id'>)
  | { status: 'none' }
  | { status: 'error'; reason?: string }
);

interface StoreMovie {
  name?: string;
  id?: number;
  hls_h264?: string;
  dash_h264?: string;
}

/**
 * One address of either kind makes it 'steam', so a film with only DASH comes back with hls "". A
 * missing id becomes 0, and without both addresses the answer is 'none'.
 */
const resultOf = ({ name, hls, dash, id }: Partial<SteamMovie>): TrailerLookupResult =>
  hls || dash
    ? { status: 'steam', name: name || '', hls: hls || '', dash: dash || '', id: id || 0 }
    : { status: 'none' };

/**
 * An ok answer without a trailer becomes 'none', a failed or absent one 'error', so a failure
 * never reads as proof that there is no trailer. The route and reads go along in both cases.
 */
function fromResolver(answer: SteamTrailerAnswer | undefined): TrailerLookupResult {
  const evidence = { route: answer?.route, reads: answer?.reads };
  if (!answer?.ok) return { status: 'error', reason: answer?.reason || answer?.error, ...evidence };
  return { ...resultOf(answer.trailer ?? {}), ...evidence };
}

async function askStore(appid: string): Promise<TrailerLookupResult> {
  const response = await fetch(`${SERVICES.steamStore}/api/appdetails?appids=${appid}&filters=movies`);
  const entry = response.ok ? valueAt(await response.json(), appid) : null;
  // A refused response leaves the entry null, so it ends here as an error too, before the movies
  // are read.
  if (valueAt(entry, 'success') !== true) return { status: 'error' };
  // Only the first movie counts. An empty list falls to the default {}, which resultOf turns into
  // 'none'.
  const [{ name, id, hls_h264: hls, dash_h264: dash } = {}] = recordsIn<StoreMovie>(valueAt(entry, 'data', 'movies'));
  return resultOf({ name, id, hls, dash });
}

/** Never rejects. */
export async function fetchTrailerLive(appid: string): Promise<TrailerLookupResult> {
  // Covers a lost network as well as an unreadable body, since both reject inside askStore.
  if (!desktop?.fetchTrailer) return askStore(appid).catch(() => ({ status: 'error' }));
  try {
    return fromResolver(await desktop.fetchTrailer({ appid }));
  } catch {
    return { status: 'error', reason: 'the lookup itself threw' };
  }
}
