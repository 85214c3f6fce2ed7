// The slow zoom and pan of a large picture, behind Home and on the screensaver. Each cycle takes a new direction.
import { el } from '../ui/dom.ts';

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

function randomKeyframes(name: string) {
  const angle = 2 * Math.PI * Math.random();
  const strength = 0.55 + 0.45 * Math.random();
  const x = Math.cos(angle) * REACH.x * strength;
  const y = Math.sin(angle) * REACH.y * strength;
  const stops = STOPS.map(
    ({ at, pan, scale }) =>
      `${at}% { transform: translate(${(pan * x).toFixed(2)}%, ${(pan * y).toFixed(2)}%) scale(${scale}); }`,
  );
  return `@keyframes ${name} { ${stops.join(' ')} }`;
}

/** Answers the call that starts the animation of this name, with the first picture; later calls change nothing. */
export function createDrift(name: string, styleId: string) {
  let rolledAt = 0;

  return function startDrift(layers: readonly HTMLElement[]) {
    if (rolledAt) return;
    const style = el('style', { id: styleId });
    /** A running animation goes on with the new keyframes. */
    const roll = () => {
      if (Date.now() - rolledAt < ONE_CYCLE_MS) return;
      rolledAt = Date.now();
      style.textContent = randomKeyframes(name);
    };
    document.head.append(style);
    roll();
    for (const layer of layers) layer.addEventListener('animationiteration', roll);
  };
}
