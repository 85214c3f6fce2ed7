// Keeps the one player of the trailer box: watches its start, rules its sound, and says what the box shows.
import type { Clock } from '../clock.ts';
import { createGuard } from '../guard.ts';
import type { FrameEvents, FramePlayer, OpenPlayer, Trouble } from './frame-player.ts';
import { trailerDiag } from './log.ts';

type TrailerMode = 'hls' | 'yt';

const START_LIMIT_MS: Record<TrailerMode, number> = { hls: 12_000, yt: 8000 };
const EMBED_ENDED = 'Trailer finished — replay it from the player controls, or watch it on YouTube.';

export interface BoxView {
  isShown: boolean;
  name: string;
  /** The spinner shows. */
  isStarting: boolean;
  status: string;
  offersRetry: boolean;
  trailerUnmuted: boolean;
}

export interface ScreenParts {
  clock: Clock;
  open: Record<TrailerMode, OpenPlayer>;
  paint(view: BoxView): void;
  /** How loud an unmuted trailer is now, from 0 to 1. */
  volume(): number;
  setDucking(isOn: boolean): void;
}

interface Film {
  name: string;
  source: string;
  title: string;
}

export type Screen = ReturnType<typeof createScreen>;

export function createScreen({ clock, open, paint, volume, setDucking }: ScreenParts) {
  const AT_REST = { isStarting: false, status: '', offersRetry: false };
  const view: BoxView = { ...AT_REST, isShown: false, name: '', trailerUnmuted: false };
  const playerGuard = createGuard();
  let trailerMode: TrailerMode | null = null;
  let player: FramePlayer | null = null;
  /** The player has failed and not played since. */
  let hasFailed = false;

  const show = (change: Partial<BoxView>) => paint(Object.assign(view, change));

  function trailerTeardownPlayer() {
    player = null;
    hasFailed = false;
    setDucking(false);
    return playerGuard.raise();
  }

  /** `fallBack` is called once for a failure, however many ways the player finds to report it. */
  function start(mode: TrailerMode, { name, source, title }: Film, fallBack: (trouble: Trouble) => void) {
    const signal = trailerTeardownPlayer();
    const watchdog = createGuard();
    signal.addEventListener('abort', watchdog.raise);
    trailerMode = mode;
    show({ ...AT_REST, isShown: true, name, isStarting: true });

    function fail(logLine: string, trouble: Trouble) {
      if (logLine) trailerDiag(logLine);
      if (hasFailed) return;
      hasFailed = true;
      watchdog.raise();
      setDucking(false);
      fallBack(trouble);
    }

    const events: FrameEvents = {
      built(built) {
        player = built;
        clock.after(START_LIMIT_MS[mode], () => fail(built.stallLine(), 'unclear'), watchdog.signal);
      },
      playing() {
        hasFailed = false;
        watchdog.raise();
        show(AT_REST);
        player?.setVolume(volume());
        // The user may have asked for sound before there was a player, or of the one that failed.
        if (view.trailerUnmuted) player?.setMuted(false);
        setDucking(view.trailerUnmuted);
      },
      paused: () => setDucking(false),
      ended() {
        if (mode === 'yt') show({ status: EMBED_ENDED });
        setDucking(false);
      },
      failed: fail,
    };
    if (source) open[mode](source, title, events, signal);
    else fail('', 'gone');
  }

  /** Removes the player; the box keeps its place and its name unless `change` says otherwise. */
  function clear(change: Partial<BoxView>) {
    trailerMode = null;
    trailerTeardownPlayer();
    show({ ...AT_REST, trailerUnmuted: false, ...change });
  }

  function applyTrailerVolume() {
    if (view.trailerUnmuted) player?.setVolume(volume());
  }

  const trailerIsPlaying = () => player?.isPlaying() ?? false;

  function toggleMute() {
    if (!trailerMode) return;
    show({ trailerUnmuted: !view.trailerUnmuted });
    applyTrailerVolume();
    player?.setMuted(!view.trailerUnmuted);
    setDucking(view.trailerUnmuted && trailerIsPlaying());
  }

  return {
    start,
    clear,
    show,
    toggleMute,
    applyTrailerVolume,
    isShown: () => view.isShown,
    hasFailed: () => hasFailed,
  };
}
