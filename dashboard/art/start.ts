// The art client's start: opens its door to the rest of the page.
import type { ArtSlotName } from '../../bridge/media.ts';
import { playbackDiag } from '../core/diag.ts';
import { currentView } from '../core/shell/views.ts';
import type { LibraryGame } from '../core/stores/model.ts';
import { home } from '../home/api.ts';
import { library } from '../library/api.ts';
import {
  artPaintUrl,
  detailHeroCandidates,
  heroCandidates,
  iconCandidates,
  logoSrcFor,
  setAside,
  tryAllAgain,
} from './addresses.ts';
import { art } from './api.ts';
import { sgdbFetch } from './sgdb.ts';

/** Repaints every picture of a game whose address has changed. */
function refreshArtwork() {
  home.ask.paintStripArt();
  home.ask.refreshFocus();
  const hubGame = home.ask.hubGame();
  if (hubGame) {
    home.ask.setBackground(hubGame);
    home.ask.refreshHub(hubGame);
  }
  if (currentView === 'library') library.ask.paintLibraryArt();
}

/** Without a network many pictures fail together. */
const FAILING_MS = 100;

let repainting: ReturnType<typeof setTimeout> | undefined;

/** A picture that cannot be shown is not offered again, and whoever painted it learns that there is none. */
function noteArtSuspect(game: LibraryGame, slot: ArtSlotName, url: string) {
  if (!game.key || !url) return;
  playbackDiag('art', `${game.title || game.key}: ${slot} art failed to paint: ${url}`);
  setAside(url);
  // The owner's own choice stands even when it cannot be shown.
  if (artPaintUrl(game, slot) === url) return;
  clearTimeout(repainting);
  repainting = setTimeout(refreshArtwork, FAILING_MS);
}

art.offer(
  {
    // Nothing is kept on this machine yet, so Home paints what every view paints.
    homeArtUrl: artPaintUrl,
    homeIconCandidates: iconCandidates,
    homeHeroCandidates: heroCandidates,
    homeLogoSrc: logoSrcFor,
    iconCandidates,
    detailHeroCandidates,
    logoSrcFor,
    noteArtSuspect,
    refreshArtwork,
    sgdbFetch,
  },
  {
    toCome: [
      'artPaintUrl',
      'artSlotUrl',
      'steamHeroUrl',
      'steamCoverUrl',
      'steamFallbackArt',
      'steamArtForAppid',
      'steamAltArtForAppid',
      'steamArtPending',
      'sgdbResolveId',
      'updateSgdbStatus',
      'pinEntry',
      'pinStoreReportSuspect',
      'musicPlayUrlFor',
      'notePlayedPreview',
      'artInit',
      'artSyncGames',
      'fetchSgdbArt',
      'resolveSteamArt',
      'resolveSteamArtIfStale',
      'repairMissingArt',
      'openEditor',
      'closeEditor',
      'editorOpen',
      'pinStoreSync',
      'pinStoreSyncDebounced',
    ],
  },
);

/** Back on the network, pictures that failed without it deserve another try. */
export const startArt = () =>
  addEventListener('online', () => {
    tryAllAgain();
    refreshArtwork();
  });
