// Puts the picture cache in front of every https request of the dashboard.
import { SERVICES } from '../../../common/services.ts';
import { messageOf } from '../../../common/words.ts';
import { joinPath } from '../../../platform/paths.ts';
import type { HostParts } from '../../parts.ts';
import { type ArtCache, createArtCache } from './cache.ts';
import { CACHE_DIR_NAME } from './disk.ts';
import { answerOf, createArtTransport } from './transport.ts';

const FIRST_PRUNE_MS = 30_000;

export function createCacheService({ platform, mainDiag }: Pick<HostParts, 'platform' | 'mainDiag'>) {
  let artCacheRegistered = false;
  let artCacheInstance: ArtCache | null = null;

  /** Once, before the window. Without it, pictures load straight from the network. */
  function setupArtCache() {
    const { app, web, files, blockingFiles, clock } = platform;
    if (artCacheRegistered || !web.handleScheme) return;
    artCacheRegistered = true;
    try {
      const fetchFn = createArtTransport({ platform, mainDiag });
      const dir = joinPath(app.profileDir(), CACHE_DIR_NAME);
      const onDiag = (text: string) => mainDiag('cache', text);
      const cache = createArtCache({ dir, files, blockingFiles, fetchFn, now: clock.now, onDiag });
      artCacheInstance = cache;
      web.handleScheme('https', async request => {
        const served = await cache.handle(request).catch(() => null);
        return served ?? answerOf(await fetchFn(request));
      });
      setTimeout(cache.prune, FIRST_PRUNE_MS).unref();
      console.log(`[brisvalegamehub] art disk cache on (userData/${CACHE_DIR_NAME})`);
      console.log(`[brisvalegamehub] SGDB image transport on (the host loads the pictures of ${SERVICES.sgdbDomain})`);
    } catch (error) {
      mainDiag('cache', `art disk cache unavailable: ${messageOf(error)}`);
      console.warn('[brisvalegamehub] art disk cache unavailable:', messageOf(error));
    }
  }

  return { setupArtCache, getCache: () => artCacheInstance };
}
