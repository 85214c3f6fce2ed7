// The page globals through which tests and benchmarks watch the art client. Games are named by their key.
import type { ArtSlotName, PinStoreEntry } from '../../bridge/media.ts';
import { ART_SLOTS } from '../../bridge/media.ts';
import { sleep } from '../../common/sleep.ts';
import { exposeHooks } from '../core/hooks.ts';
import { GAMES, gameByKey } from '../core/stores/library.ts';
import type { LibraryGame } from '../core/stores/model.ts';
import { artPaintUrl, candidates, ownersPick } from './addresses.ts';
import { artSlotOf } from './mirror.ts';
import { homeArtUrl } from './pins/addresses.ts';
import { pinDescriptorFor } from './pins/descriptor.ts';
import { pinEntry, pinMap, pinStoreSync } from './pins/store.ts';
import { artSyncGames } from './submit.ts';

const POLL_MS = 200;
const LONGEST_WAIT_MS = 90_000;

/** Answers whether it came true in time. */
async function waitFor(holds: () => boolean): Promise<boolean> {
  const end = Date.now() + LONGEST_WAIT_MS;
  while (!holds() && Date.now() < end) await sleep(POLL_MS);
  // Asked once more, so a condition that came true during the last sleep still counts.
  return holds();
}

/** Null for a key that no game has. */
const ofGame =
  <Args extends unknown[]>(read: (game: LibraryGame, ...args: Args) => unknown) =>
  (key: string, ...args: Args) => {
    const game = gameByKey(key);
    return game && read(game, ...args);
  };

/**
 * An owner's pick outranks the resolver's slot and is dressed in the same shape, already settled,
 * since no verdict is awaited for it.
 */
function slotState(game: LibraryGame, slot: ArtSlotName) {
  const url = ownersPick(game, slot);
  return url ? { url, source: 'owner', settled: true, optimistic: false } : (artSlotOf(game, slot) ?? null);
}

/**
 * One slot that is neither settled nor showing an address is enough. A slot settled without an
 * address does not count: the resolver has answered.
 */
const lacksArt = (game: LibraryGame) =>
  ART_SLOTS.map(name => artSlotOf(game, name)).some(slot => !slot?.settled && !slot?.url);

/**
 * Decides when waitSettled may stop: each picture must be complete or in a state listed here,
 * while a null trailer or music asks for nothing. A game without an entry is not stored yet.
 */
function isStored(entry: PinStoreEntry | undefined): boolean {
  if (!entry) return false;
  const { art, trailer, music } = entry;
  return (
    Object.values(art).every(({ complete, state }) => complete || ['embedded', 'unstorable', 'none'].includes(state)) &&
    (!trailer || trailer.complete || ['decision', 'skipped'].includes(trailer.state)) &&
    (!music || music.previewComplete || music.state === 'decision')
  );
}

export const exposeArtHooks = () =>
  exposeHooks({
    __artTest: {
      candidates: ofGame((game, slot: ArtSlotName = 'grid') => candidates(artPaintUrl(game, slot))),
      state: ofGame(game => Object.fromEntries(ART_SLOTS.map(slot => [slot, slotState(game, slot)]))),
      missing: () => GAMES.filter(lacksArt).map(({ key }) => key),
      resubmit: () => artSyncGames(true),
      // A bare key will do, since the mirror is looked up by key alone. A key it never hears of
      // uses up the whole wait and gives false.
      waitSettled: (key: string) => waitFor(() => ART_SLOTS.every(slot => artSlotOf({ key }, slot)?.settled)),
    },
    __pinStore: {
      // pinApplyState replaces the Map, so it is read afresh at each call.
      mirror: () => Object.fromEntries(pinMap),
      entry: (key: string) => pinEntry({ key }) ?? null,
      descriptor: ofGame(pinDescriptorFor),
      sync: pinStoreSync,
      homeUrl: ofGame(homeArtUrl),
      waitSettled: (key: string) => waitFor(() => isStored(pinEntry({ key }))),
    },
  });
