// The one hidden player of the video site that plays all full songs: it starts each muted, fades it in,
// repeats it, and gives a reason when it will not play.
import { attempt } from '../../../common/attempt.ts';
import { messageOf } from '../../../common/words.ts';
import { settings } from '../../core/stores/settings.ts';
import { type Clock, every } from '../clock.ts';
import { createGuard } from '../guard.ts';
import { YT_STATE, type YtOptions, type YtPlayer } from '../youtube.ts';
import { FADE_IN_MS, FADE_LOOP_MS, makeFader } from './fader.ts';
import { PROVEN_MS } from './turn.ts';

const READY_LIMIT_MS = 8000;
const START_LIMIT_MS = 6000;
const RETRY_LIMIT_MS = 4000;
const LOOP_POLL_MS = 250;
/** The player reports "playing" after the jump to the start; that must not shorten the fade-in. */
const LOOP_SETTLE_MS = 400;
const BACKSTOP_FADE_MS = 150;
/** How long the system may take to turn to another sound device. */
const RESTART_PAUSE_MS = 2000;

const ERROR_TEXTS: Record<number, string> = {
  2: ' (bad video id)',
  5: ' (HTML5 player error)',
  100: ' (video not found or private)',
  101: ' (embedding disabled for this video)',
  150: ' (embedding disabled for this video)',
  153: ' (player configuration — missing Referer/origin)',
};

/** With these the site has judged the video itself. Any other failure may be over tomorrow. */
const UNPLAYABLE_ERRORS = [2, 100, 101, 150];

const ytStateName = (state: number) =>
  Object.entries(YT_STATE).find(([, value]) => value === state)?.[0] ?? `state ${state}`;

interface SongRequest {
  id: string;
  /** In seconds, when only a stretch of the video is the song. */
  segment?: { start: number; end: number };
  /** Each time the player reports it. */
  playing(): void;
  /** At most once; the player has stopped by then. */
  failed(reason: string, isUnplayable: boolean): void;
}

export interface SongPlayerParts {
  clock: Clock;
  loadYtApi(): Promise<boolean>;
  createYtPlayer(frameId: string, id: string, options: YtOptions): YtPlayer;
}

export type SongPlayer = ReturnType<typeof createSongPlayer>;

/** `ytMusicVolume` is the player's volume, 0 to 100, for a song that has faded in. */
export function createSongPlayer({ clock, loadYtApi, createYtPlayer }: SongPlayerParts, ytMusicVolume: () => number) {
  /** Raised by every attempt and every stop. */
  const ytGuard = createGuard();
  /** Holds the wait for the player to be ready, then the wait for the song to play. */
  const ytWatchdog = createGuard();
  let ytPlayer: YtPlayer | null = null;
  let ytPlayerReady = false;
  let builtAt = 0;
  /** The latest song that was asked for while the player was not ready. */
  let ytPendingStart: SongRequest | null = null;
  /** The song in the player. Without one, the player's events are those of a song that was stopped. */
  let active: SongRequest | null = null;
  let ytLoopFading = false;
  let hasPlayed = false;
  /** When a song that had played was last started again after an error. */
  const restartedAt = new WeakMap<SongRequest, number>();

  /** For calls that the song can do without. */
  const tell = <Answer>(call: (player: YtPlayer) => Answer) => attempt(() => (ytPlayer ? call(ytPlayer) : undefined));
  const state = () => tell(player => player.getPlayerState()) ?? YT_STATE.UNSTARTED;
  const ytFader = makeFader(clock, level => tell(player => player.setVolume(Math.round(ytMusicVolume() * level))));

  /** The site's player raises a volume below 5 when it is unmuted. */
  function unMute() {
    tell(player => player.unMute());
    ytFader.render();
  }

  function endAttempt() {
    ytWatchdog.raise();
    active = ytPendingStart = null;
    ytLoopFading = false;
    return ytGuard.raise();
  }

  /** A song that starts during the fade claims the player and ends the fade. */
  function stopYtMusic(fadeMs: number) {
    const signal = endAttempt();
    ytFader.toLevel(0, fadeMs, () => signal.aborted || tell(player => player.stopVideo()));
  }

  function fail(song: SongRequest, reason: string, isUnplayable = false) {
    stopYtMusic(0);
    song.failed(reason, isUnplayable);
  }

  function startAgain(song: SongRequest) {
    restartedAt.set(song, clock.now());
    stopYtMusic(0);
    clock.after(RESTART_PAUSE_MS, () => void startYtMusic(song), ytGuard.signal);
  }

  function bringIn(song: SongRequest) {
    song.playing();
    if (!settings.musicMuted) unMute();
    if (!ytLoopFading) ytFader.toLevel(1, FADE_IN_MS);
  }

  function ytOnPlaying(song: SongRequest) {
    hasPlayed = true;
    ytWatchdog.raise();
    bringIn(song);
  }

  /** A song that ends during the fade-out is on its way back already. */
  function ytLoopRestart({ segment }: SongRequest, fadeOutMs: number) {
    if (ytLoopFading) return;
    const { signal } = ytGuard;
    ytLoopFading = true;
    ytFader.toLevel(0, fadeOutMs, () => {
      tell(player => player.seekTo(segment?.start ?? 0, true));
      tell(player => player.playVideo());
      ytFader.toLevel(1, FADE_LOOP_MS);
      const settle = () => {
        ytLoopFading = false;
      };
      clock.after(LOOP_SETTLE_MS, settle, signal);
    });
  }

  function loopNearEnd(song: SongRequest) {
    if (state() !== YT_STATE.PLAYING) return;
    const remaining = tell(player => (song.segment?.end ?? player.getDuration() ?? 0) - player.getCurrentTime()) ?? 0;
    if (remaining > 0 && remaining <= FADE_LOOP_MS / 1000) ytLoopRestart(song, FADE_LOOP_MS);
  }

  /** A player that stands paused or cued was probably refused its automatic start, and gets one more try. */
  function checkStart(song: SongRequest, mayRetry: boolean) {
    const found = state();
    if (found === YT_STATE.PLAYING) return ytOnPlaying(song);
    if (!mayRetry || (found !== YT_STATE.PAUSED && found !== YT_STATE.CUED)) {
      return fail(song, `player never reached PLAYING (${ytStateName(found)})`);
    }
    clock.after(RETRY_LIMIT_MS, () => checkStart(song, false), ytWatchdog.raise());
    tell(player => player.mute());
    tell(player => player.playVideo());
  }

  /** Muted, because only that may always start by itself. */
  function start(player: YtPlayer, song: SongRequest) {
    const { signal } = ytGuard;
    active = song;
    hasPlayed = false;
    ytPendingStart = null;
    clock.after(START_LIMIT_MS, () => checkStart(song, true), ytWatchdog.raise());
    every(clock, LOOP_POLL_MS, () => loopNearEnd(song), signal);
    ytFader.snap(0);
    try {
      player.mute();
      player.loadVideoById({ videoId: song.id, ...(song.segment && { startSeconds: song.segment.start }) });
      player.playVideo();
    } catch (error) {
      return fail(song, `player error while starting (${messageOf(error)})`);
    }
    // A player that goes from song to song without a pause reports no change. It may also still be telling
    // of the last song, so the watchdog stays.
    if (active === song && state() === YT_STATE.PLAYING) bringIn(song);
  }

  const events: YtOptions['events'] = {
    onReady() {
      ytPlayerReady = true;
      if (ytPlayer && ytPendingStart) start(ytPlayer, ytPendingStart);
    },
    onStateChange({ data }) {
      if (active && data === YT_STATE.PLAYING) ytOnPlaying(active);
      if (active && data === YT_STATE.ENDED) ytLoopRestart(active, BACKSTOP_FADE_MS);
    },
    onError({ data: code }) {
      if (!active) return;
      const isUnplayable = UNPLAYABLE_ERRORS.includes(code);
      const hasHeld = clock.now() - (restartedAt.get(active) ?? Number.NEGATIVE_INFINITY) >= PROVEN_MS;
      if (hasPlayed && hasHeld && !isUnplayable) return startAgain(active);
      fail(active, `YouTube error ${code}${ERROR_TEXTS[code] ?? ''}`, isUnplayable);
    },
  };

  async function startYtMusic(song: SongRequest) {
    const signal = endAttempt();
    const hasApi = await loadYtApi();
    if (signal.aborted) return;
    if (!hasApi) return fail(song, 'YouTube API did not load');
    if (ytPlayer && ytPlayerReady) return start(ytPlayer, song);
    ytPendingStart = song;
    clock.after(READY_LIMIT_MS, () => fail(song, 'player never became ready'), ytWatchdog.raise());
    if (ytPlayer && clock.now() - builtAt < READY_LIMIT_MS) return;
    // One that is not ready by now never will be: its frame met no network.
    tell(player => player.destroy());
    try {
      const playerVars = { autoplay: 0, controls: 0, playsinline: 1, rel: 0, mute: 1 };
      const options = { width: '320', height: '180', playerVars, events };
      ytPlayer = createYtPlayer('yt-music-wrap', 'yt-music-player', options);
      builtAt = clock.now();
    } catch (error) {
      fail(song, `player could not be created (${messageOf(error)})`);
    }
  }

  /** Follows the top bar's mute. */
  function applyMute() {
    if (settings.musicMuted) tell(player => player.mute());
    else if (state() === YT_STATE.PLAYING) unMute();
  }

  return { startYtMusic, stopYtMusic, applyMute, render: ytFader.render };
}
