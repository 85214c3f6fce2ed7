// Plays a trailer in the video site's embedded player.
import { attempt } from '../../../common/attempt.ts';
import { messageOf } from '../../../common/words.ts';
import { musicVol, ytVol } from '../../core/sound/volume.ts';
import { createYtPlayer, loadYtApi, YT_STATE, type YtPlayer } from '../youtube.ts';
import type { FrameEvents } from './frame-player.ts';
import { trailerDiag } from './log.ts';

const PLAYER_ID = 'trailer-yt';
/**
 * Starts muted because browsers commonly refuse to autoplay with sound. Sound comes later, through
 * `setMuted`.
 */
const PLAYER_VARS = { autoplay: 1, mute: 1, playsinline: 1, rel: 0, modestbranding: 1 };

export async function openEmbed(videoId: string, title: string, events: FrameEvents, signal: AbortSignal) {
  const hasApi = await loadYtApi();
  // The signal may have ended during the wait. A listener added to an ended signal never fires, so
  // a player built now would never be removed.
  if (signal.aborted) return;
  // A missing library says nothing about the video, so the trouble is "unclear" and not "damaged".
  if (!hasApi) return events.failed(`YouTube API unavailable for ${title}`, 'unclear');

  // Declared ahead of the handlers, which use it but run only once the player has been
  // constructed.
  let trailerYt: YtPlayer;

  function onReady() {
    if (signal.aborted) return;
    try {
      // Muted before `playVideo`, so that the start is not refused as one with sound.
      trailerYt.mute();
      trailerYt.setVolume(ytVol(musicVol()));
      trailerYt.playVideo();
    } catch (error) {
      trailerDiag(`YouTube player ready but start failed for ${title}: ${messageOf(error)}`);
    }
  }

  function onStateChange({ data: state }: { data: number }) {
    // Events may still arrive after the end, and the session must hear nothing then. States other
    // than these three, such as buffering, are passed over.
    if (signal.aborted) return;
    if (state === YT_STATE.PLAYING) events.playing();
    if (state === YT_STATE.PAUSED) events.paused();
    if (state === YT_STATE.ENDED) events.ended();
  }

  function onError({ data: code }: { data: number }) {
    if (!signal.aborted) events.failed(`YouTube embed error ${code} for ${title}`, 'damaged');
  }

  // Added before the construction, so the element is also removed at the end when the constructor
  // throws.
  signal.addEventListener('abort', () => {
    attempt(() => trailerYt.destroy());
    // A destroyed player may put back the element whose place it took.
    document.getElementById(PLAYER_ID)?.remove();
  });
  try {
    const options = { width: '100%', height: '100%', videoId, playerVars: PLAYER_VARS };
    trailerYt = createYtPlayer('trailer-frame', PLAYER_ID, { ...options, events: { onReady, onStateChange, onError } });
  } catch (error) {
    return events.failed(`YouTube player construction failed for ${title}: ${messageOf(error)}`, 'unclear');
  }
  // Told once the player is constructed, before it is ready: the time to start counts from here
  // and so includes the wait for `onReady`.
  events.built({
    setMuted: isMuted => attempt(() => (isMuted ? trailerYt.mute() : trailerYt.unMute())),
    // Takes a gain from 0 to 1 and converts it with `ytVol`, as `onReady` does.
    setVolume: gain => attempt(() => trailerYt.setVolume(ytVol(gain))),
    isPlaying: () => attempt(() => trailerYt.getPlayerState()) === YT_STATE.PLAYING,
    play: () => attempt(() => trailerYt.playVideo()),
    stallLine: () => `YouTube trailer never started for ${title}`,
  });
}
