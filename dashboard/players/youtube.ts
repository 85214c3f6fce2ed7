// The video site's embedded player, as far as trailers and songs use it.
import { attempt } from '../../common/attempt.ts';
import { SERVICES } from '../../common/services.ts';
import { byId, el } from '../core/ui/dom.ts';
import { pageClock } from './clock.ts';
import { loadScript } from './script.ts';

const API_LIMIT_MS = 6000;

export const YT_STATE = { UNSTARTED: -1, ENDED: 0, PLAYING: 1, PAUSED: 2, BUFFERING: 3, CUED: 5 };

/** Until it has reported ready, a player has only `getIframe` and `destroy`. */
export interface YtPlayer {
  loadVideoById(video: { videoId: string; startSeconds?: number }): void;
  playVideo(): void;
  stopVideo(): void;
  mute(): void;
  unMute(): void;
  setVolume(volume: number): void;
  getPlayerState(): number;
  getCurrentTime(): number;
  getDuration(): number | undefined;
  seekTo(seconds: number, allowSeekAhead: boolean): void;
  getIframe(): HTMLElement | undefined;
  destroy(): void;
}

type PlayerVars = Record<string, string | number>;

export interface YtOptions {
  width: string;
  height: string;
  videoId?: string;
  playerVars: PlayerVars;
  events: { onReady(): void; onStateChange(event: { data: number }): void; onError(event: { data: number }): void };
}

const page = globalThis as {
  YT?: { Player?: new (id: string, options: YtOptions) => YtPlayer };
  onYouTubeIframeAPIReady?: () => void;
};

const isPresent = () => Boolean(page.YT?.Player);

let ytApiPromise: Promise<boolean> | null = null;

async function requestApi(): Promise<boolean> {
  // The site's script only adds a second one, and adds none where it finds the mark of an earlier try.
  page.YT = undefined;
  const earlier = page.onYouTubeIframeAPIReady;
  await new Promise<void>(resolve => {
    page.onYouTubeIframeAPIReady = () => {
      attempt(() => earlier?.());
      resolve();
    };
    void loadScript(`${SERVICES.youtube}/iframe_api`).then(hasRun => hasRun || resolve());
    pageClock.after(API_LIMIT_MS, resolve);
  });
  page.onYouTubeIframeAPIReady = earlier;
  return isPresent();
}

/** All callers share one load. One that failed or was slow is forgotten, so the next caller tries again. */
export function loadYtApi(): Promise<boolean> {
  if (isPresent()) return Promise.resolve(true);
  ytApiPromise ??= requestApi().finally(() => {
    ytApiPromise = null;
  });
  return ytApiPromise;
}

/** A page from disk has the origin "null", which the site refuses. */
const ytOrigin = () => (/^https?:/.test(location.origin) ? location.origin : null);

function ytPlayerVars(vars: PlayerVars): PlayerVars {
  const origin = ytOrigin();
  return origin ? { ...vars, origin } : { ...vars };
}

/** The site plays only for frames that tell which page holds them. */
const ytSetReferrerPolicy = (player: YtPlayer) =>
  attempt(() => player.getIframe()?.setAttribute('referrerpolicy', 'strict-origin-when-cross-origin'));

/** Puts a player into the frame, in place of an earlier one with its id. Throws when it cannot be built. */
export function createYtPlayer(frameId: string, id: string, { playerVars, events, ...rest }: YtOptions): YtPlayer {
  if (!page.YT?.Player) throw new Error('the player interface is missing');
  document.getElementById(id)?.remove();
  byId(frameId).prepend(el('div', { id }));
  const onReady = () => {
    ytSetReferrerPolicy(player);
    events.onReady();
  };
  const options = { ...rest, playerVars: ytPlayerVars(playerVars), events: { ...events, onReady } };
  const player = new page.YT.Player(id, options);
  return player;
}
