// The trailer box and the Watch link in Home's side column.
import type { LibraryGame } from '../../core/stores/model.ts';
import { byId, setText } from '../../core/ui/dom.ts';
import { shop } from '../../shop/api.ts';
import { trailerDiag } from './log.ts';
import type { TrailerPlayer } from './player.ts';
import type { BoxView } from './screen.ts';
import { watchLink } from './sources.ts';

/** The app whose store page the Watch link opens, while the trailer is Steam's. */
let watchSteamAppid: number | undefined;

const showIf = (id: string, isShown: boolean) => byId(id).classList.toggle('hidden', !isShown);

/** A hidden element would still hold the whole screen. A box that shows again at once keeps it. */
function leaveFullscreenIfHidden() {
  const frame = byId('trailer-frame');
  if (document.fullscreenElement === frame && !frame.checkVisibility()) void toggleFullscreen();
}

export function paintBox({ isShown, name, isStarting, status, offersRetry, trailerUnmuted }: BoxView) {
  showIf('trailer-box', isShown);
  byId('hub').classList.toggle('has-trailer', isShown);
  showIf('trailer-spin', isStarting);
  showIf('trailer-retry', offersRetry);
  setText('trailer-name', name);
  setText('trailer-status', status);

  const mute = byId('trailer-mute');
  mute.classList.toggle('unmuted', trailerUnmuted);
  mute.classList.toggle('muted', !trailerUnmuted);
  mute.title = mute.ariaLabel = trailerUnmuted ? 'Mute trailer' : 'Unmute trailer';
  if (!isShown) queueMicrotask(leaveFullscreenIfHidden);
}

export function updateWatchBtn(game: LibraryGame) {
  const link = watchLink(game);
  watchSteamAppid = link?.steamAppid;
  showIf('btn-watch-yt', link !== null);
  if (!link) return;
  byId<HTMLAnchorElement>('btn-watch-yt').href = link.href;
  setText('watch-yt-label', link.label);
}

async function toggleFullscreen() {
  const change = document.fullscreenElement ? document.exitFullscreen() : byId('trailer-frame').requestFullscreen();
  await change.catch(error => trailerDiag(`fullscreen was refused: ${error.message}`));
}

/** By a click anywhere on the film, which has no use for one. */
function leaveByClick({ target }: MouseEvent) {
  const isRetry = byId('trailer-retry').contains(target as Node);
  if (document.fullscreenElement && !isRetry) void toggleFullscreen();
}

function watch(event: MouseEvent) {
  if (!watchSteamAppid) return;
  event.preventDefault();
  shop.ask.openStorePage(watchSteamAppid);
}

export function wireBox({ toggleMute, playAgain, retry }: TrailerPlayer) {
  byId('trailer-mute').addEventListener('click', toggleMute);
  byId('trailer-retry').addEventListener('click', retry);
  byId('trailer-expand').addEventListener('click', () => {
    if (!document.fullscreenElement) playAgain();
    void toggleFullscreen();
  });
  byId('trailer-frame').addEventListener('click', leaveByClick);
  byId('btn-watch-yt').addEventListener('click', watch);
}
