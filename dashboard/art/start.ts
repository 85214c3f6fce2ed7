// The art client's start: opens its door to the rest of the page and wires the Customize editor.
import { on } from '../core/events.ts';
import { forgetFailedCovers } from '../core/ui/cover.ts';
import { detailHeroCandidates, iconCandidates, logoSrcFor } from './addresses.ts';
import { art } from './api.ts';
import { closeEditor, openEditor, startEditor } from './editor/editor.ts';
import { startResetCard } from './editor/reset.ts';
import { exposeArtHooks } from './hooks.ts';
import { artMigrate } from './migrate.ts';
import {
  artSlotUrl,
  steamAltArtForAppid,
  steamArtForAppid,
  steamArtPending,
  steamCoverUrl,
  steamFallbackArt,
  steamHeroUrl,
} from './mirror.ts';
import {
  homeArtUrl,
  homeHeroCandidates,
  homeIconCandidates,
  homeLogoSrc,
  musicPlayUrlFor,
  storedPreview,
} from './pins/addresses.ts';
import {
  notePlayedPreview,
  pinEntry,
  pinStoreReportSuspect,
  pinStoreSync,
  pinStoreSyncDebounced,
  pinStoreWait,
} from './pins/store.ts';
import { refreshArtwork } from './repaint.ts';
import { sgdbFetch } from './sgdb.ts';
import { updateSgdbStatus } from './sgdb-status.ts';
import { artSyncGames, fetchSgdbArt, repairMissingArt, resolveSteamArt, retryMissingArt } from './submit.ts';
import { artInit, noteArtSuspect } from './sync.ts';

// The door is filled when this module loads, before startArt runs. resolveSteamArtIfStale is the
// same function as resolveSteamArt: it submits without force, so a list with an unchanged
// signature costs no request.
art.offer({
  artInit,
  artSyncGames,
  fetchSgdbArt,
  resolveSteamArt,
  resolveSteamArtIfStale: resolveSteamArt,
  repairMissingArt,
  homeArtUrl,
  homeIconCandidates,
  homeHeroCandidates,
  homeLogoSrc,
  iconCandidates,
  detailHeroCandidates,
  logoSrcFor,
  noteArtSuspect,
  artSlotUrl,
  steamHeroUrl,
  steamCoverUrl,
  steamFallbackArt,
  steamArtForAppid,
  steamAltArtForAppid,
  steamArtPending,
  openEditor,
  closeEditor,
  sgdbFetch,
  updateSgdbStatus,
  pinStoreSync,
  pinStoreSyncDebounced,
  pinEntry,
  pinStoreWait,
  pinStoreReportSuspect,
  storedPreview,
  musicPlayUrlFor,
  notePlayedPreview,
});

/** What failed without a network deserves another try. */
function onNetworkBack() {
  forgetFailedCovers();
  refreshArtwork();
  // This submits at once and again 61 seconds later, because the resolver leaves a game alone for
  // a minute after an attempt in vain. Neither pass is stopped by an unchanged list.
  retryMissingArt();
}

/**
 * Call it once: each run adds a new settingsOpened listener, while onNetworkBack is one function
 * and is held once. artInit is not run here, only offered through the door.
 */
export function startArt() {
  artMigrate();
  exposeArtHooks();
  on('networkBack', onNetworkBack);
  // takeState refreshes this status only while Settings are open, so opening them has to catch up.
  on('settingsOpened', () => updateSgdbStatus());
  startEditor();
  startResetCard();
}
