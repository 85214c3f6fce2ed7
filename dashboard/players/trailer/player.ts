// When the trailer of Home's game loads and when it stops.
import { art } from '../../art/api.ts';
import type { LibraryGame, ViewName } from '../../core/stores/model.ts';
import { ov } from '../../core/stores/overrides.ts';
import { steamIdOf } from '../../core/stores/trailers.ts';
import { home } from '../../home/api.ts';
import { createGuard } from '../guard.ts';
import { ensureLiveTrailer } from './lookup.ts';
import { createScreen, type ScreenParts } from './screen.ts';
import { playTrailer } from './session.ts';
import { forgetNoneVerdict, trailerProvenNone, trailerSource, trailerSteamSettled, trailerVerdict } from './sources.ts';

/** How long a selection must hold, so that running along the strip builds no players. */
const SETTLE_MS = 400;

interface TrailerParts extends ScreenParts {
  view(): ViewName;
  updateWatchBtn(game: LibraryGame): void;
}

export type TrailerPlayer = ReturnType<typeof createTrailerPlayer>;

export function createTrailerPlayer(parts: TrailerParts) {
  const { clock, view, updateWatchBtn } = parts;
  const screen = createScreen(parts);
  const trailerGuard = createGuard();

  const isOnHome = (game: LibraryGame) => view() === 'home' && home.ask.hubGame()?.key === game.key;

  function stopTrailer() {
    trailerGuard.raise();
    screen.clear({ isShown: false });
  }

  function showTrailerEmpty(game: LibraryGame) {
    const status =
      trailerVerdict(steamIdOf(game))?.src === 'none'
        ? 'No trailer found for this game yet.'
        : "Couldn't check for this game's trailer. Use Retry to try again.";
    screen.clear({ isShown: true, name: 'Trailer', status, offersRetry: true });
  }

  function loadTrailer(game: LibraryGame) {
    updateWatchBtn(game);
    stopTrailer();
    if (!isOnHome(game)) return;
    const { signal } = trailerGuard;
    const wait = art.ask.pinStoreWait();
    if (wait) return void wait.then(() => signal.aborted || loadTrailer(game));
    const hasSource = () => trailerSource(game) !== 'none';
    // Steam's trailer outranks a known one of the video site, so Steam is asked first; only the owner's pick skips that.
    if (ov(game).trailerYt || (hasSource() && trailerSteamSettled(game))) return playTrailer(game, screen, signal);
    if (!steamIdOf(game)) return;
    ensureLiveTrailer(game, () => {
      if (signal.aborted) return;
      updateWatchBtn(game);
      if (hasSource()) playTrailer(game, screen, signal);
      else showTrailerEmpty(game);
    });
  }

  /** The box stays in place meanwhile, so the panel does not jump. */
  function scheduleTrailer(game: LibraryGame) {
    const signal = trailerGuard.raise();
    screen.clear({ isStarting: screen.isShown() });
    updateWatchBtn(game);
    clock.after(SETTLE_MS, () => isOnHome(game) && loadTrailer(game), signal);
  }

  function retry() {
    const game = home.ask.hubGame();
    if (!game) return;
    forgetNoneVerdict(game);
    loadTrailer(game);
  }

  /** For when there is a network again. What is proven needs no other try. */
  function retryFailed() {
    const game = home.ask.hubGame();
    if (game && screen.offersRetry() && !trailerProvenNone(game)) loadTrailer(game);
  }

  function greet() {
    if (view() === 'home') screen.playAgainMuted();
  }

  const { toggleMute, playAgain, applyTrailerVolume } = screen;
  return {
    scheduleTrailer,
    loadTrailer,
    stopTrailer,
    retry,
    retryFailed,
    greet,
    toggleMute,
    playAgain,
    applyTrailerVolume,
  };
}
