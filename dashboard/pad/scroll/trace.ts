// Logs the controller's way along the strip, and covers or a backdrop that look wrong meanwhile. It only observes.
import { playbackDiag } from '../../core/diag.ts';
import { currentView } from '../../core/shell/views.ts';
import { padHoverAnchor, padTiltHostEl } from '../cursor/hover.ts';
import { state } from '../state.ts';
import { keyOf } from '../targets.ts';

const SCROLL_LINE_MS = 100;
const WATCH_LINE_MS = 500;

/** The largest tilt among the covers that should stand level: all but those with the focus or the cursor. */
function padTiltSnapshot() {
  const underCursor = padTiltHostEl();
  let most = { deg: 0, key: '' };
  for (const tile of document.getElementsByClassName('gicon') as HTMLCollectionOf<HTMLElement>) {
    const deg = Math.max(
      ...['--tilt-x', '--tilt-y'].map(name => Math.abs(Number.parseFloat(tile.style.getPropertyValue(name)) || 0)),
    );
    if (deg > most.deg && tile !== state.padFocusEl && !tile.contains(underCursor)) most = { deg, key: keyOf(tile) };
  }
  return most;
}

const backdropBox = () =>
  (document.querySelector('.bg-layer.on') ?? document.getElementById('bgA'))?.getBoundingClientRect();

export function padTrace(event: string) {
  const { round } = Math;
  const { deg, key } = padTiltSnapshot();
  const backdrop = backdropBox();
  const facts = [
    `ev=${event}`,
    `focus=${keyOf(state.padFocusEl)}`,
    `sl=${round(document.getElementById('strip-viewport')?.scrollLeft ?? -1)}`,
    `cursor=${round(state.padPos.x)},${round(state.padPos.y)}`,
    `hover=${keyOf(padHoverAnchor())}`,
    `maxTiltNF=${deg.toFixed(1)}deg${key && ` (${key})`}`,
    `bg=${backdrop ? `${round(backdrop.width)}x${round(backdrop.height)}` : '?'}`,
  ];
  playbackDiag('pad', `march trace: ${facts.join(' ')}`);
}

let wasScrolling = false;
let lastScrollLineAt = 0;
let lastWatchLineAt = 0;

export function padTraceFrame(now: number) {
  const isScrolling = state.padScrollAnim?.axis === 'x';
  if (isScrolling && now - lastScrollLineAt >= SCROLL_LINE_MS) {
    lastScrollLineAt = now;
    padTrace('scroll');
  } else if (wasScrolling && !isScrolling) padTrace('settle');
  wasScrolling = isScrolling;
}

/** Covers and backdrop show on Home only. */
export function padTraceWatch(now: number) {
  if (currentView !== 'home' || now - lastWatchLineAt < WATCH_LINE_MS) return;
  const backdrop = backdropBox();
  const isBroken = backdrop && (backdrop.width < 0.9 * innerWidth || backdrop.height < 0.5 * innerHeight);
  const event = padTiltSnapshot().deg > 1 ? 'anomaly' : isBroken && 'bgbreak';
  if (!event) return;
  lastWatchLineAt = now;
  padTrace(event);
}
