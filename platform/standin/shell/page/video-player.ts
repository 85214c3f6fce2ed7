// The video site's player interface as pages load it: the same calls and events, with a still in place of a film.

import type { EmbedNews } from '../wire.ts';

interface PlayerEvent {
  target: object;
  data?: number;
}

interface PlayerOptions {
  width?: string | number;
  height?: string | number;
  videoId?: string;
  playerVars?: Record<string, string | number>;
  events?: Partial<Record<'onReady' | 'onStateChange' | 'onError', (event: PlayerEvent) => void>>;
}

const [UNSTARTED, ENDED, PLAYING, PAUSED, BUFFERING, CUED] = [-1, 0, 1, 2, 3, 5];

/** Unmuting raises a lower volume to this. */
const LEAST_AUDIBLE = 5;

function createPlayer(place: HTMLElement | string, options: PlayerOptions) {
  const { videoId = '', playerVars = {}, events = {} } = options;
  const element = typeof place === 'string' ? document.getElementById(place) : place;
  if (!element) throw new Error('No such element.');
  const frame = Object.assign(document.createElement('iframe'), {
    id: element.id,
    title: 'YouTube video player',
    allow: 'autoplay; fullscreen',
  });
  frame.width = String(options.width ?? 640);
  frame.height = String(options.height ?? 360);
  element.replaceWith(frame);

  let isReady = false;
  let state = UNSTARTED;
  let duration = 0;
  let reached = 0;
  let since = Date.now();
  let volume = 100;
  let muted = Boolean(Number(playerVars.mute));
  let plays = Boolean(Number(playerVars.autoplay));
  let atEnd = 0;
  let stuckIn: number | undefined;

  const time = () => (state === PLAYING ? Math.min(duration, reached + (Date.now() - since) / 1000) : reached);

  function move(seconds: number) {
    reached = seconds;
    since = Date.now();
    clearTimeout(atEnd);
    if (state === PLAYING) atEnd = window.setTimeout(enter, (duration - seconds) * 1000, ENDED);
  }

  function enter(next: number) {
    const now = time();
    const isNews = next !== state;
    state = next;
    move(now);
    if (isNews) events.onStateChange?.({ target: player, data: next });
  }

  function load(id: string, start = 0) {
    move(start);
    frame.src = `https://www.youtube.com/embed/${id}?${new URLSearchParams({ enablejsapi: '1', ...playerVars } as never)}`;
  }

  const play = () => {
    plays = true;
    if (duration) enter(stuckIn ?? PLAYING);
  };

  const controls = {
    loadVideoById(video: string | { videoId: string; startSeconds?: number }, startSeconds?: number) {
      const asked = typeof video === 'string' ? { videoId: video, startSeconds } : video;
      duration = 0;
      plays = true;
      enter(BUFFERING);
      load(asked.videoId, asked.startSeconds);
    },
    playVideo: play,
    pauseVideo() {
      plays = false;
      enter(PAUSED);
    },
    stopVideo() {
      plays = false;
      enter(CUED);
      move(0);
    },
    seekTo: move,
    mute() {
      muted = true;
    },
    unMute() {
      muted = false;
      volume = Math.max(volume, LEAST_AUDIBLE);
    },
    isMuted: () => muted,
    setVolume(next: number) {
      volume = next;
    },
    getVolume: () => volume,
    getPlayerState: () => state,
    getCurrentTime: time,
    getDuration: () => duration,
  };

  // The controls come with "ready"; a call before that throws.
  const player = {
    getIframe: () => frame,
    destroy() {
      removeEventListener('message', hear);
      clearTimeout(atEnd);
      frame.remove();
    },
  };

  function hear({ source, data }: MessageEvent<EmbedNews>) {
    if (source !== frame.contentWindow || data?.from !== 'video-embed') return;
    if (!isReady) {
      isReady = true;
      Object.assign(player, controls);
      events.onReady?.({ target: player });
    }
    if (data.error) return events.onError?.({ target: player, data: data.error });
    duration = data.seconds;
    stuckIn = data.stuckIn;
    if (data.id && plays) play();
  }

  addEventListener('message', hear);
  load(videoId);
  return player;
}

/** Called with `new`, as the site's own is. */
function Player(place: HTMLElement | string, options: PlayerOptions = {}) {
  return createPlayer(place, options);
}

const page = window as unknown as { YT?: object; onYouTubeIframeAPIReady?: () => void };
page.YT = { ...page.YT, Player, PlayerState: { UNSTARTED, ENDED, PLAYING, PAUSED, BUFFERING, CUED } };
page.onYouTubeIframeAPIReady?.();
