// The art operations of the bridge.
import type { HostHandlers } from '../../../bridge/desktop.ts';
import { textOf, textsOf } from '../../../common/records.ts';
import { diagReason } from '../../../common/words.ts';
import type { HostParts } from '../../parts.ts';
import type { ArtCache } from '../cache/cache.ts';
import type { PinStore } from '../pins/store.ts';
import { createArtBookkeeping } from './bookkeeping.ts';
import { expireHeaderSettledHeroVerdicts } from './hero-migration.ts';
import { type ArtResolver, createArtResolver } from './resolver.ts';

/**
 * Addresses beyond the first 64 are dropped without an error; `warmed` in the answer is whatever
 * the cache reports for the rest.
 */
const MOST_WARMED = 64;
const MOST_REFERENCED = 1024;

/**
 * Takes in every bridge handler whose name starts with `art`, so an art operation added to the
 * bridge fails to compile until it is handled here.
 */
type ArtHandlers = Pick<HostHandlers, Extract<keyof HostHandlers, `art${string}`>>;

export function createArtService(
  { platform, mainDiag, push, pageHasUserStorage }: HostParts,
  getCache: () => ArtCache | null,
  pins: Pick<PinStore, 'suspectArt'>,
): ArtHandlers {
  // The state is passed as a function because `artResolver` is declared only on the next line:
  // building the resolver at this point would throw. It also keeps the profile's files unread
  // until an operation needs them.
  const { artReferencedExtras, artStoreSync } = createArtBookkeeping(() => getArtResolver().getState(), mainDiag);
  let artResolver: ArtResolver | undefined;

  // An error here is logged and goes no further, so a failed migration still leaves the page with
  // a working resolver.
  function migrate(dir: string) {
    try {
      const { expired } = expireHeaderSettledHeroVerdicts(platform.blockingFiles, dir);
      const outcome = `expired ${expired} header-settled hero verdict(s); those games re-resolve toward the clean hero art`;
      if (expired) mainDiag('art', `v0.5.78 migration ${outcome}`);
    } catch (error) {
      mainDiag('art', `v0.5.78 hero verdict migration failed: ${diagReason(error)}`);
    }
  }

  function getArtResolver(): ArtResolver {
    if (artResolver) return artResolver;
    const { app, blockingFiles, web, clock, decodeImage } = platform;
    const dir = app.profileDir();
    // Has to come before the resolver is built. The store reads its files once, at creation, and
    // later saves write its own records over them, so a change made to the files afterwards would
    // be lost.
    migrate(dir);
    artResolver = createArtResolver({ dir, blockingFiles, fetch: web.fetch, clock, decodeImage, getCache });
    artResolver.setOnUpdate(state => push('onArtUpdated', state));
    return artResolver;
  }

  return {
    artEnsure({ games, sgdbKey, force }) {
      const list = Array.isArray(games) ? games : [];
      getArtResolver().ensure(list, { sgdbKey: textOf(sgdbKey), force: Boolean(force) });
      const cache = getCache();
      // Art never depends on the cache's housekeeping.
      if (cache && pageHasUserStorage()) artStoreSync(cache, list).catch(() => {});
      return { ok: true };
    },
    artGetState: () => ({ ok: true, state: getArtResolver().getState() }),
    artPaintError({ key, slot, url }) {
      const report = [String(key ?? ''), textOf(slot)] as const;
      // The resolver acts only on an address that one of its slots holds now, so pictures of pins
      // go to their own store. Its checks may need the network and are not awaited: `ok` means the
      // report was taken, and a change reaches the page through `onArtUpdated`.
      if (textOf(url).startsWith('pinasset:')) pins.suspectArt(...report);
      else void getArtResolver().paintError(...report, textOf(url));
      return { ok: true };
    },
    artDiag: () => ({ ok: true, diag: getArtResolver().diag() }),
    artWarm({ urls }) {
      const cache = getCache();
      if (!cache) return { ok: false, error: 'art cache unavailable' };
      return { ok: true, warmed: cache.warm(textsOf(urls).slice(0, MOST_WARMED)) };
    },
    artReferenced({ urls }) {
      // With 1,500 addresses the first 1,024 are added and `kept` is 1024. Repeats within the call
      // count too.
      const taken = textsOf(urls).slice(0, MOST_REFERENCED);
      for (const url of taken) artReferencedExtras.add(url);
      return { ok: true, kept: taken.length };
    },
  };
}
