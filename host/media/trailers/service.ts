// The trailer operations of the bridge.
import type { HostHandlers } from '../../../bridge/desktop.ts';
import type { SteamTrailerAnswer } from '../../../bridge/media.ts';
import type { Platform } from '../../../platform/platform.ts';
import { APPDETAILS_US_ENGLISH, type Appdetails } from '../../steam/store/appdetails.ts';
import { createTrailerResolver, isAppid, type TrailerResolver } from './resolver.ts';

export function createTrailerService(
  platform: Platform,
  { fetchAppdetailsRich }: Pick<Appdetails, 'fetchAppdetailsRich'>,
) {
  // Built at the first trailer operation, since building it reads the store from disk. Later
  // operations share it, and with it the queues and the lookups under way.
  let trailerResolver: TrailerResolver | undefined;

  function getTrailerResolver(): TrailerResolver {
    const { app, blockingFiles, web, clock } = platform;
    trailerResolver ??= createTrailerResolver({
      dir: app.profileDir(),
      blockingFiles,
      fetch: web.fetch,
      clock,
      appdetailsFetch: appids => fetchAppdetailsRich(appids, APPDETAILS_US_ENGLISH),
    });
    return trailerResolver;
  }

  return {
    async fetchTrailer({ appid }): Promise<SteamTrailerAnswer> {
      if (!isAppid(appid)) return { ok: false, error: 'No appid given.' };
      const { settled, movie, route, reason, reads } = await getTrailerResolver().resolve(appid);
      // Goes out with both outcomes, so a caller can see which routes answered even when nothing
      // is settled.
      const evidence = { settled, route, reason, reads };
      if (settled) return { ok: true, trailer: movie, ...evidence };
      // The reason "http 429" gives "not settled (http 429)."; an empty one leaves out the
      // brackets.
      return { ok: false, error: `Steam trailer lookup not settled${reason && ` (${reason})`}.`, ...evidence };
    },
    trailerEnsure({ appids }) {
      // Only queues the games and returns before any answer. Unlike `fetchTrailer` it does not
      // force, so a game tried within the last minute is not asked about again.
      getTrailerResolver().ensure(appids);
      return { ok: true };
    },
    trailerDiag: () => ({ ok: true, diag: getTrailerResolver().getDiag() }),
  } satisfies Partial<HostHandlers>;
}
