// Plays Steam's trailer, an HLS stream, in a video element.
import type Hls from 'hls.js';
import type { ErrorData } from 'hls.js';
import { attempt } from '../../../common/attempt.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { libraryLoader, loadScript } from '../script.ts';
import type { FrameEvents, Trouble } from './frame-player.ts';

const LIBRARY_LIMIT_MS = 8000;
const FORWARD_BUFFER_SECONDS = 30;

/** What this PC does not hold now, it will not hold in a second either. */
const NO_RETRIES = {
  default: { maxTimeToFirstByteMs: 10_000, maxLoadTimeMs: 20_000, timeoutRetry: null, errorRetry: null },
};
const FOR_LOCAL_COPY = {
  manifestLoadPolicy: NO_RETRIES,
  playlistLoadPolicy: NO_RETRIES,
  fragLoadPolicy: NO_RETRIES,
};

/** From the app's own files. */
const loadHlsJs = libraryLoader(
  () => (globalThis as { Hls?: typeof Hls }).Hls,
  () => loadScript('hls.min.js'),
  LIBRARY_LIMIT_MS,
);

/** A missing piece may be there again tomorrow, but a stream without its master is no more. */
function troubleOf({ details, response }: ErrorData): Trouble {
  if (/TimeOut$/.test(details)) return 'unclear';
  return details === 'manifestLoadError' && [404, 410].includes(response?.code ?? 0) ? 'gone' : 'damaged';
}

function stallOf({ readyState, networkState, buffered }: HTMLVideoElement) {
  const reach = buffered.length > 0 ? `${buffered.end(buffered.length - 1).toFixed(1)}s` : 'none';
  return `readyState ${readyState}, networkState ${networkState}, buffered ${reach}`;
}

const errorOf = ({ error, networkState, readyState, currentSrc }: HTMLVideoElement, address: string) =>
  `code ${error?.code ?? '?'}, networkState ${networkState}, readyState ${readyState}, src ${currentSrc || address}`;

/** Without its source and loaded anew, the element lets go of network and decoder. */
function release(video: HTMLVideoElement) {
  video.pause();
  video.removeAttribute('src');
  video.load();
  video.remove();
}

export async function openStream(address: string, title: string, events: FrameEvents, signal: AbortSignal) {
  const Library = await loadHlsJs();
  if (signal.aborted) return;

  const video = el('video', { playsInline: true, muted: true, autoplay: true, preload: 'metadata' });
  const onError = () => events.failed(`Steam trailer video error for ${title} (${errorOf(video, address)})`, 'damaged');
  video.addEventListener('playing', events.playing, { signal });
  video.addEventListener('pause', events.paused, { signal });
  video.addEventListener('ended', events.ended, { signal });
  video.addEventListener('error', onError, { signal });
  byId('trailer-frame').prepend(video);

  let trailerHls: Hls | undefined;
  signal.addEventListener('abort', () => {
    attempt(() => trailerHls?.destroy());
    release(video);
  });
  events.built({
    setMuted: muted => Object.assign(video, { muted }),
    setVolume: volume => Object.assign(video, { volume }),
    isPlaying: () => !video.paused && !video.ended,
    play: () => void video.play().catch(() => {}),
    stallLine: () => `Steam trailer stalled for ${title} (${stallOf(video)})`,
  });

  if (Library?.isSupported()) {
    const isLocal = address.startsWith('pinasset:');
    trailerHls = new Library({ maxBufferLength: FORWARD_BUFFER_SECONDS, ...(isLocal && FOR_LOCAL_COPY) });
    trailerHls.on(Library.Events.MANIFEST_PARSED, () => video.play().catch(() => {}));
    trailerHls.on(Library.Events.ERROR, (_, error) => {
      const { fatal, type, details, response } = error;
      const line = `Steam trailer stream failed for ${title} (${type}/${details}${response?.code ? `, http ${response.code}` : ''})`;
      // The answer may be to destroy the library's player, which must first be done with its own event.
      if (fatal) queueMicrotask(() => signal.aborted || events.failed(line, troubleOf(error)));
    });
    trailerHls.loadSource(address);
    trailerHls.attachMedia(video);
  } else if (video.canPlayType('application/vnd.apple.mpegurl')) {
    video.src = address;
  } else {
    const reason = Library ? 'loaded but MSE unsupported' : 'failed to load';
    events.failed(`Steam trailer cannot attach for ${title} (hls.js ${reason})`, 'unclear');
  }
}
