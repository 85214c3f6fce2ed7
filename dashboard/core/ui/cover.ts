// A game's cover in a frame: its picture, or a stand-in while there is none.
import { art } from '../../art/api.ts';
import type { LibraryGame } from '../stores/model.ts';
import { el } from './dom.ts';

export interface CoverFrame extends HTMLElement {
  /** The address that the frame was painted for; "" for none. */
  __coverUrl?: string;
}

/** Builds an element of the class `tile-art`. */
type StandIn = (game: LibraryGame) => HTMLElement;

/** When a frame's pictures last failed. A server that was down may be back at a later repaint. */
const failedAt = new WeakMap<Element, number>();
const RETRY_AFTER_MS = 30_000;

/** Walks through the addresses until one can be shown. */
function coverImage(game: LibraryGame, [first = '', ...others]: string[], standIn: StandIn) {
  const image = el('img', { alt: '', loading: 'lazy', decoding: 'async' });
  // The frame is what the user drags, not its picture.
  image.draggable = false;
  image.src = first;
  image.addEventListener('error', () => {
    if (others.length > 0) return image.replaceWith(coverImage(game, others, standIn));
    if (image.parentElement) failedAt.set(image.parentElement, Date.now());
    image.replaceWith(standIn(game));
    art.ask.noteArtSuspect(game, 'grid', first);
  });
  return image;
}

/** Leaves a frame alone that already shows the first of the addresses. */
export function paintCover(frame: CoverFrame, game: LibraryGame, addresses: string[] | undefined, standIn: StandIn) {
  const [first = ''] = addresses ?? [];
  const isDueAgain = Date.now() - (failedAt.get(frame) ?? Date.now()) > RETRY_AFTER_MS;
  if (frame.__coverUrl === first && !isDueAgain) return;
  failedAt.delete(frame);
  frame.__coverUrl = first;
  const cover = first ? coverImage(game, addresses ?? [], standIn) : standIn(game);
  const shown = frame.querySelector(':scope > :is(img, .tile-art)');
  if (shown) shown.replaceWith(cover);
  else frame.prepend(cover);
}

/** Frames that show their stand-in try their picture again when they are next painted. */
export function forgetFailedCovers() {
  for (const standIn of document.querySelectorAll('.tile-art')) {
    const frame: CoverFrame | null = standIn.parentElement;
    if (frame?.__coverUrl) frame.__coverUrl = undefined;
  }
}
