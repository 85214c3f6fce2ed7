// The backdrop's slow zoom and pan. Each cycle takes a new direction.
import { byId, el } from '../../core/ui/dom.ts';

/** Both layers reach the end of a cycle together; it counts once. */
const ONE_CYCLE_MS = 1000;

/** The furthest pan, in percent of the picture. */
const REACH = { x: 4.6, y: 1.9 };

/** How far the picture has panned and grown on the way; it begins and ends at rest, so cycles join without a jump. */
const STOPS = [
  { at: 0, pan: 0, scale: 1.01 },
  { at: 25, pan: 0.74, scale: 1.13 },
  { at: 50, pan: 1, scale: 1.15 },
  { at: 75, pan: 0.4, scale: 1.1 },
  { at: 100, pan: 0, scale: 1.01 },
];

let keyframes: HTMLStyleElement | null = null;
let rolledAt = 0;

/** Rewrites the keyframes; a running animation goes on with them. */
function roll(style: HTMLStyleElement) {
  rolledAt = Date.now();
  const angle = 2 * Math.PI * Math.random();
  const strength = 0.55 + 0.45 * Math.random();
  const x = Math.cos(angle) * REACH.x * strength;
  const y = Math.sin(angle) * REACH.y * strength;
  const stops = STOPS.map(
    ({ at, pan, scale }) =>
      `${at}% { transform: translate(${(pan * x).toFixed(2)}%, ${(pan * y).toFixed(2)}%) scale(${scale}); }`,
  );
  style.textContent = `@keyframes heroDrift { ${stops.join(' ')} }`;
}

/** From the first picture on. Later calls change nothing. */
export function startDrift() {
  if (keyframes) return;
  const style = el('style', { id: 'bg-drift-keyframes' });
  keyframes = style;
  document.head.append(style);
  roll(style);
  for (const layer of [byId('bgA'), byId('bgB')]) {
    layer.addEventListener('animationiteration', () => {
      if (Date.now() - rolledAt >= ONE_CYCLE_MS) roll(style);
    });
  }
}
