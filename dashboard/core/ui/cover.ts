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

const SHOWN = ':scope > :is(img, .tile-art)';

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
    const frame = image.parentElement;
    if (!frame) return;
    if (others.length > 0) return image.replaceWith(coverImage(game, others, standIn));
    failedAt.set(frame, Date.now());
    image.replaceWith(standIn(game));
    art.ask.noteArtSuspect(game, 'grid', first);
  });
  return image;
}

function show(frame: CoverFrame, cover: HTMLElement) {
  const shown = frame.querySelector(SHOWN);
  if (shown) shown.replaceWith(cover);
  else frame.prepend(cover);
}

/** Leaves a frame alone that already shows the first of the addresses. */
export function paintCover(frame: CoverFrame, game: LibraryGame, addresses: string[] | undefined, standIn: StandIn) {
  const [first = ''] = addresses ?? [];
  const isDueAgain = Date.now() - (failedAt.get(frame) ?? Date.now()) > RETRY_AFTER_MS;
  if (frame.__coverUrl === first && !isDueAgain) return;
  failedAt.delete(frame);
  frame.__coverUrl = first;
  if (!first) return show(frame, standIn(game));

  const build = () => coverImage(game, addresses ?? [], standIn);
  // Far from the window a cover has not been loaded yet, and nothing could blink.
  if (!frame.querySelector<HTMLImageElement>(SHOWN)?.naturalWidth) return show(frame, build());
  // The old picture stays until the next is ready, or every cover would blink when its copy on this PC arrives.
  const next = build();
  next.loading = 'eager';
  const showIfWanted = (cover: HTMLElement) => frame.__coverUrl === first && show(frame, cover);
  void next.decode().then(
    () => showIfWanted(next),
    () => showIfWanted(build()),
  );
}

/** Frames that show their stand-in try their picture again when they are next painted. */
export function forgetFailedCovers() {
  for (const standIn of document.querySelectorAll('.tile-art')) {
    const frame: CoverFrame | null = standIn.parentElement;
    if (frame?.__coverUrl) frame.__coverUrl = undefined;
  }
}
