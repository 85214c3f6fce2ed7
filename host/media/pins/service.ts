// The pinned store's operations of the bridge, and its `pinasset` scheme.
import type { HostHandlers } from '../../../bridge/desktop.ts';
import { messageOf } from '../../../common/words.ts';
import { joinPath } from '../../../platform/paths.ts';
import type { HostParts } from '../../parts.ts';
import { CACHE_DIR_NAME, fileFor } from '../cache/disk.ts';
import { looksLikeHtmlDocument } from '../pictures.ts';
import { createPinScheme } from './scheme.ts';
import { createPinStore, type PinStore, STORE_DIR_NAME } from './store.ts';

/**
 * The scheme, the bridge handlers and `suspectArt` all go through `getPinStore`, so they share one
 * store, built at its first use.
 */
export function createPinService({ platform, mainDiag, push, pageHasUserStorage }: HostParts) {
  const { app, web, files, blockingFiles, clock } = platform;
  let pinStoreInstance: PinStore | undefined;
  let pinStoreRegistered = false;

  /** Whatever its age: the address still names the same picture. */
  async function pinStoreArtCacheCopy(url: string) {
    const bytes = await files.readBytes(joinPath(app.profileDir(), CACHE_DIR_NAME, fileFor(url)));
    // A cached page of HTML counts as no copy at all; otherwise it would be pinned as the picture.
    return looksLikeHtmlDocument(bytes) ? null : bytes;
  }

  function getPinStore(): PinStore {
    // A second instance would hold its own manifests and queue, and two pumps would write to the
    // same folders.
    if (pinStoreInstance) return pinStoreInstance;
    pinStoreInstance = createPinStore({
      dir: app.profileDir(),
      files,
      blockingFiles,
      fetchFn: web.fetch,
      clock,
      copyFromArtCache: pinStoreArtCacheCopy,
      onDiag: message => mainDiag('pinstore', message),
    });
    pinStoreInstance.setOnUpdate(state => push('onPinStoreUpdated', state));
    return pinStoreInstance;
  }

  /** Once, before the window. */
  function setupPinStore() {
    if (pinStoreRegistered || !web.handleScheme) return;
    // Set before the attempt, so a registration that throws is reported once and not repeated.
    pinStoreRegistered = true;
    try {
      // The arrow puts off building the store until a first request needs it.
      const answer = createPinScheme(files, (key, file) => getPinStore().resolveFile(key, file));
      web.handleScheme('pinasset', answer);
      console.log(`[brisvalegamehub] pinned games memory on (userData/${STORE_DIR_NAME})`);
    } catch (error) {
      mainDiag('pinstore', `pin store unavailable: ${messageOf(error)}`);
    }
  }

  const handlers = {
    // `sync` deletes each stored game that the list lacks. A page without user storage may not
    // know its pins, so its list is answered with zero games and goes no further.
    pinStoreSync: ({ games, retry }) =>
      pageHasUserStorage() ? getPinStore().sync(games, retry) : { ok: true, games: 0 },
    pinStoreGetState: () => ({ ok: true, state: getPinStore().getState() }),
    pinStoreSuspect: ({ key }) => getPinStore().suspect(key),
    pinStoreDiag: () => ({ ok: true, diag: getPinStore().getDiag() }),
  } satisfies Partial<HostHandlers>;

  return {
    setupPinStore,
    handlers,
    suspectArt: (key: string, slot: string) => getPinStore().suspectArt(key, slot),
  };
}
