// Keeps the players of the trailer box: watches their start, rules the sound, and says what the box shows.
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

/** One player in the frame. */
interface Play {
  player: FramePlayer | null;
  /** It has failed and not played since. */
  hasFailed: boolean;
  /** It only takes too long to start, so it may still play. */
  isLate: boolean;
  hasEnded: boolean;
  end(): void;
}

export type Screen = ReturnType<typeof createScreen>;

export function createScreen({ clock, open, paint, volume, setDucking }: ScreenParts) {
  const AT_REST = { isStarting: false, status: '', offersRetry: false };
  const view: BoxView = { ...AT_REST, isShown: false, name: '', trailerUnmuted: false };
  /** The last is the one that the box speaks of. Those before it are late; the first that plays ends all others. */
  let plays: Play[] = [];

  const current = () => plays.at(-1);

  const show = (change: Partial<BoxView>) => paint(Object.assign(view, change));

  function endAllBut(isKept: (play: Play) => boolean) {
    const ended = plays.filter(play => !isKept(play));
    plays = plays.filter(isKept);
    for (const play of ended) play.end();
  }

  /** `fallBack` is called once for a failure, however many ways the player finds to report it. */
  function start(mode: TrailerMode, { name, source, title }: Film, fallBack: (trouble: Trouble) => void) {
    endAllBut(({ isLate }) => isLate);
    setDucking(false);
    const guard = createGuard();
    const watchdog = createGuard();
    const { signal } = guard;
    signal.addEventListener('abort', watchdog.raise);
    const play: Play = { player: null, hasFailed: false, isLate: false, hasEnded: false, end: guard.raise };
    plays.push(play);
    show({ ...AT_REST, isShown: true, name, isStarting: true });

    function fail(logLine: string, trouble: Trouble) {
      if (logLine) trailerDiag(logLine);
      play.isLate = trouble === 'unclear';
      if (play.hasFailed) return endAllBut(other => other.isLate || other === current());
      play.hasFailed = true;
      watchdog.raise();
      setDucking(false);
      fallBack(trouble);
    }

    const events: FrameEvents = {
      built(player) {
        play.player = player;
        clock.after(START_LIMIT_MS[mode], () => fail(player.stallLine(), 'unclear'), watchdog.signal);
      },
      playing() {
        play.hasFailed = play.isLate = play.hasEnded = false;
        endAllBut(other => other === play);
        watchdog.raise();
        show({ ...AT_REST, name });
        // The user may have asked for sound before there was a player, or of the one that failed.
        if (view.trailerUnmuted) play.player?.setMuted(false);
        play.player?.setVolume(volume());
        setDucking(view.trailerUnmuted);
      },
      paused: () => setDucking(false),
      ended() {
        play.hasEnded = true;
        if (mode === 'yt') show({ status: EMBED_ENDED });
        setDucking(false);
      },
      failed: fail,
    };
    if (source) open[mode](source, title, events, signal);
    else fail('', 'gone');
  }

  /** Empties the frame; the box keeps its place and its name unless `change` says otherwise. */
  function clear(change: Partial<BoxView>) {
    endAllBut(() => false);
    setDucking(false);
    show({ ...AT_REST, trailerUnmuted: false, ...change });
  }

  function applyTrailerVolume() {
    if (view.trailerUnmuted) current()?.player?.setVolume(volume());
  }

  const trailerIsPlaying = () => current()?.player?.isPlaying() ?? false;

  /** An ended film shows its last frame, most often a black one, and Steam's has no controls of its own. */
  function playAgain() {
    if (current()?.hasEnded) current()?.player?.play();
  }

  function setUnmuted(trailerUnmuted: boolean) {
    if (!current()) return;
    show({ trailerUnmuted });
    current()?.player?.setMuted(!trailerUnmuted);
    applyTrailerVolume();
    setDucking(trailerUnmuted && trailerIsPlaying());
  }

  function toggleMute() {
    setUnmuted(!view.trailerUnmuted);
    if (view.trailerUnmuted) playAgain();
  }

  /** For whoever comes back, as from a game: nobody has asked for its sound. */
  function playAgainMuted() {
    if (!current()?.hasEnded) return;
    setUnmuted(false);
    playAgain();
  }

  return {
    start,
    clear,
    show,
    toggleMute,
    playAgain,
    playAgainMuted,
    applyTrailerVolume,
    isShown: () => view.isShown,
    offersRetry: () => view.offersRetry,
    hasFailed: () => current()?.hasFailed ?? false,
  };
}
