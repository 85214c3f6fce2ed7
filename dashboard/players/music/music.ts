// Whose theme sounds and from which source: the one way to start and to stop the music.
import { MUSIC_FULL } from '../../core/stores/baked.ts';
import type { LibraryGame, ViewName } from '../../core/stores/model.ts';
import { ov } from '../../core/stores/overrides.ts';
import { settings } from '../../core/stores/settings.ts';
import { home } from '../../home/api.ts';
import { library } from '../../library/api.ts';
import { createGuard } from '../guard.ts';
import { createAutoSong } from './auto-song.ts';
import { FADE_SWITCH_MS } from './fader.ts';
import { createFullSongs } from './full-songs.ts';
import { createOutputs, type OutputParts } from './outputs.ts';
import { createPreviews } from './previews.ts';
import { createRest, type RestParts } from './rest.ts';
import type { NowPlaying, Turn } from './turn.ts';
import type { Verdicts } from './verdicts.ts';

interface MusicParts extends OutputParts, NowPlaying, RestParts {
  verdicts: Verdicts;
  view(): ViewName;
  isHidden(): boolean;
}

export function createMusic(parts: MusicParts) {
  const { view, isHidden } = parts;
  const { decks, songPlayer, setDucking, applyMusicVolume } = createOutputs(parts);
  const previews = createPreviews(parts.clock, decks, parts);
  const fullSongs = createFullSongs({ ...parts, ...previews, songPlayer });
  const { scheduleAutoYt, searchAgain } = createAutoSong({ ...parts, ...previews, ...fullSongs, turnFor });
  const { isResting, wakeMusic, followScreensaver } = createRest(parts, startTurnOver);

  const musicToken = createGuard();
  /** The latest turn; a stop ends it but leaves it here. */
  let turn: Turn | null = null;
  let userGestured = false;
  /** Home's music waits for the return from another view. */
  let musicPausedForLibrary = false;
  let musicStoppedByHide = false;

  const isSwitchedOn = () => settings.hoverMusic && userGestured;

  const musicViewAllowed = () =>
    view() === 'home' || (['library', 'collections'].includes(view()) && library.ask.detailOpen() === true);

  function turnFor(game: LibraryGame): Turn | null {
    if (turn?.game.key !== game.key || turn.signal.aborted || isHidden()) return null;
    if (musicViewAllowed()) return turn;
    musicPausedForLibrary = true;
    return null;
  }

  /** A hidden window gets no frames, so a fade there would never end. */
  function stopMusic() {
    const fadeMs = isHidden() ? 0 : FADE_SWITCH_MS;
    musicToken.raise();
    songPlayer.stopYtMusic(fadeMs);
    decks.silenceDecks(fadeMs);
  }

  /** The owner's full song, the owner's preview, a curated song, else the automatic one. */
  function playBestSource(current: Turn) {
    const { musicYt, musicYtName, musicTrack } = ov(current.game);
    const curated = MUSIC_FULL[current.game.key];
    if (musicYt) {
      const trackName = musicYtName || 'Custom song';
      fullSongs.tryYtMusic(current, { id: musicYt, trackName, artistName: 'YouTube', origin: 'pick' });
    } else if (musicTrack) {
      previews.playMusicFor(current, musicTrack);
    } else if (curated) {
      const [id, trackName, artistName, start, end] = curated;
      fullSongs.tryYtMusic(current, { id, trackName, artistName, start, end, origin: 'curated' });
    } else {
      scheduleAutoYt(current);
    }
  }

  /** `force` lets it play on a view that is otherwise silent. */
  function scheduleMusic(game: LibraryGame, force = false) {
    if (!force && !musicViewAllowed()) return;
    musicPausedForLibrary = false;
    stopMusic();
    if (isHidden()) musicStoppedByHide = true;
    turn = {
      game,
      signal: musicToken.signal,
      maySound: isSwitchedOn() && !isHidden() && !isResting(),
      deadAddresses: new Set(),
      musicYt: ov(game).musicYt,
      startOver: () => scheduleMusic(game, true),
    };
    parts.setMusicNote('');
    playBestSource(turn);
  }

  /** When the rest under the screensaver begins or ends. */
  function startTurnOver() {
    if (turn && !turn.signal.aborted) turn.startOver();
  }

  /** Home has turned to this game, or to none. A game's window has music of its own, and the pins may change in it. */
  function followHome(game: LibraryGame | null) {
    if (library.ask.detailOpen()) return;
    if (game) scheduleMusic(game);
    else stopMusic();
  }

  /** For every real press; the first one lets the music begin. */
  function unlockAudio() {
    if (userGestured) return;
    userGestured = true;
    const game = turn?.signal.aborted ? homeGame() : turn?.game;
    if (game) scheduleMusic(game);
  }

  /** The game whose music belongs on Home now. An emptied strip keeps its last hub game, but not its music. */
  function homeGame() {
    const isDue = view() === 'home' && !musicPausedForLibrary && home.ask.visible()?.length;
    return isDue ? home.ask.hubGame() : null;
  }

  function stopForHide() {
    if (homeGame()) musicStoppedByHide = true;
    // Apps lets Home's music play on, so the way back to Home would not start it again.
    if (view() === 'apps') musicPausedForLibrary = true;
    stopMusic();
  }

  function resumeMusicAfterHide() {
    if (!musicStoppedByHide || isHidden()) return;
    musicStoppedByHide = false;
    const game = homeGame();
    if (game && isSwitchedOn()) scheduleMusic(game);
  }

  /** For when there is a network again. */
  function retryFailedSearch() {
    searchAgain();
    if (turn && previews.forgetFailedSearches(turn.game) && !turn.signal.aborted) scheduleMusic(turn.game);
  }

  return {
    retryFailedSearch,
    scheduleMusic,
    followHome,
    stopMusic,
    unlockAudio,
    stopForHide,
    resumeMusicAfterHide,
    wakeMusic,
    followScreensaver,
    setDucking,
    applyMusicVolume,
    searchedPreview: previews.searchedPreview,
    musicPausedForLibrary: () => musicPausedForLibrary,
    setMusicPausedForLibrary(isPaused: boolean) {
      musicPausedForLibrary = isPaused;
    },
  };
}
