// The page's own scrollbar: a thumb at the right edge that shows only while the user scrolls or reaches for it.
import { clamp } from '../../../common/clamp.ts';
import { moveInFront } from '../motion/ambient.ts';
import { byId, zoomOf } from '../ui/dom.ts';

const SHOWN_MS = 1200;
const REACH_PX = 40;
const LEAST_THUMB_PX = 40;
/** A page that is hardly taller than the window needs no bar. */
const NO_SCROLL_PX = 4;
const PAGE_STEP = 0.85;
/** Views are built in many small steps; the bar follows when they pause. */
const SETTLE_MS = 150;
const AFTER_SCROLL_MS = 300;

let hiding: ReturnType<typeof setTimeout> | undefined;

/** Shows every scrollbar for a moment; also for lists that scroll by themselves. */
export function pokeScrollbar() {
  const { classList } = document.documentElement;
  classList.add('is-scrolling');
  clearTimeout(hiding);
  hiding = setTimeout(() => classList.remove('is-scrolling'), SHOWN_MS);
}

const scrollRange = () => document.documentElement.scrollHeight - innerHeight;

function updatePageScroll() {
  const bar = byId('page-scroll');
  const max = scrollRange();
  bar.style.display = max > NO_SCROLL_PX ? '' : 'none';
  const track = byId('page-scroll-track').clientHeight;
  if (max <= NO_SCROLL_PX || !track) return;
  const height = Math.max(LEAST_THUMB_PX, Math.round((track * innerHeight) / (max + innerHeight)));
  const travel = Math.max(1, track - height);
  const thumb = byId('page-scroll-thumb');
  thumb.style.height = `${height}px`;
  thumb.style.translate = `0 ${Math.round(clamp(scrollY / max, 0, 1) * travel)}px`;
}

function onScroll() {
  updatePageScroll();
  pokeScrollbar();
  moveInFront(AFTER_SCROLL_MS);
}

function onTrackPress(event: PointerEvent) {
  const track = byId('page-scroll-track');
  if (event.target !== track) return;
  const { top, height } = track.getBoundingClientRect();
  const part = clamp((event.clientY - top) / height, 0, 1);
  scrollTo({ top: Math.round(part * scrollRange()), behavior: 'smooth' });
  pokeScrollbar();
}

function onThumbPress(press: PointerEvent) {
  press.preventDefault();
  pokeScrollbar();
  const thumb = byId('page-scroll-thumb');
  const travel = Math.max(1, byId('page-scroll-track').clientHeight - thumb.offsetHeight) * zoomOf(thumb);
  const from = scrollY;
  const max = scrollRange();
  const dragging = new AbortController();
  const { signal } = dragging;
  thumb.setPointerCapture(press.pointerId);

  const drag = ({ clientY }: PointerEvent) => {
    // A smooth scroll, begun anew at every move, would only chase the pointer.
    scrollTo({ top: from + ((clientY - press.clientY) / travel) * max, behavior: 'instant' });
    pokeScrollbar();
  };
  thumb.addEventListener('pointermove', drag, { signal });
  for (const end of ['pointerup', 'pointercancel']) thumb.addEventListener(end, () => dragging.abort(), { signal });
}

function scrollByPage(direction: 1 | -1) {
  scrollBy({ top: direction * Math.round(PAGE_STEP * innerHeight), behavior: 'smooth' });
  pokeScrollbar();
}

export function startScrollbar() {
  addEventListener('scroll', onScroll, { passive: true });
  addEventListener('resize', updatePageScroll);
  addEventListener('mousemove', ({ clientX }) => innerWidth - clientX < REACH_PX && pokeScrollbar(), { passive: true });

  byId('page-scroll-track').addEventListener('pointerdown', onTrackPress);
  byId('page-scroll-thumb').addEventListener('pointerdown', onThumbPress);
  byId('page-scroll-up').addEventListener('click', () => scrollByPage(-1));
  byId('page-scroll-down').addEventListener('click', () => scrollByPage(1));

  let settling: ReturnType<typeof setTimeout> | undefined;
  new MutationObserver(() => {
    clearTimeout(settling);
    settling = setTimeout(updatePageScroll, SETTLE_MS);
  }).observe(document.body, { childList: true, subtree: true });
  updatePageScroll();
}
