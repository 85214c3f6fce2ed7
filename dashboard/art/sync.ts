// Keeps the mirror in step with the host's art resolver, and tells the resolver of pictures that cannot be shown.
import type { ArtSlotName, ArtState } from '../../bridge/media.ts';
import { coalesced } from '../core/coalesced.ts';
import { askHost, desktop, desktopCall } from '../core/desktop.ts';
import { playbackDiag } from '../core/diag.ts';
import { missedNetwork } from '../core/network.ts';
import type { LibraryGame } from '../core/stores/model.ts';
import { settingsPanel } from '../settings/api.ts';
import { artApplyState } from './mirror.ts';
import { pinStoreInit, pinStoreSync, pinStoreSyncDebounced } from './pins/store.ts';
import { artScheduleRefresh, refreshArtwork } from './repaint.ts';
import { updateSgdbStatus } from './sgdb-status.ts';
import { artWarmFirstScreen, keepOwnersPictures } from './warm.ts';

/** It sorts the whole library, which is too much for every push. The delay keeps it ahead of the repaint. */
const warmSoon = coalesced(artWarmFirstScreen, 100);

function takeState(state: ArtState) {
  const hasNewUrl = artApplyState(state);
  // Settings count for themselves when they open.
  if (settingsPanel.ask.settingsOpen()) updateSgdbStatus();
  if (!hasNewUrl) return;
  artScheduleRefresh();
  warmSoon();
}

async function pullState() {
  const answer = await askHost('artGetState');
  if (answer?.ok) takeState(answer.state);
}

export async function artInit() {
  if (!desktop) return;
  desktopCall('onArtUpdated', state => {
    takeState(state);
    // A slot that settles changes what the pinned store should hold, even without a new address.
    pinStoreSyncDebounced();
  });
  keepOwnersPictures();
  await Promise.all([pullState(), pinStoreInit()]);
  // The first screen does not wait for the coalesced repaint.
  refreshArtwork();
  // Any earlier, a game's fallback address would replace the resolver's picture in the store.
  pinStoreSync();
}

export function noteArtSuspect({ key, title }: LibraryGame, slot: ArtSlotName, url: string) {
  if (!key || !url) return;
  playbackDiag('art', `${title || key}: ${slot} art failed to paint: ${url}`);
  void askHost('artPaintError', { key, slot, url });
  missedNetwork();
}
