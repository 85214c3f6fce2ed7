// The first flakes of the hub's own sky as small shapes. The engine moves them: no script runs per frame.
import { DRIFTS, FLAKE_GOLD, FLAKE_SHAPES, GLIMMER, type GoldFlake, goldFlakes, TWINKLE } from '../../common/flakes.ts';

const COUNT = 36;
/**
 * An array inside a template text is joined with commas, which is just what CSS wants between
 * colour stops. Positions are fractions: 0.25 becomes 25%.
 */
const METAL = `linear-gradient(125deg, ${FLAKE_GOLD.map(([at, colour]) => `${colour} ${Math.round(at * 100)}%`)})`;
const easing = 'ease-in-out';

const rounded = (value: number, digits: number) => Number(value.toFixed(digits));

/**
 * Takes seconds and returns the milliseconds that the animation call expects.
 */
const endless = (seconds: number, delay: number): KeyframeAnimationOptions => ({
  duration: seconds * 1000,
  delay: rounded(delay, 1) * 1000,
  iterations: Number.POSITIVE_INFINITY,
});

/**
 * Builds the resting look. Position comes as fractions of the layer, and the height is 0.55 of the
 * rounded width, so a 4px flake is 2.2px high.
 */
function shapeOf({ x, y, size, opacity, tier, shape }: GoldFlake) {
  const element = document.createElement('i');
  const width = rounded(size, 1);
  element.className = tier === 2 ? 'flake near' : 'flake';
  Object.assign(element.style, {
    left: `${rounded(x * 100, 1)}%`,
    top: `${rounded(y * 100, 1)}%`,
    width: `${width}px`,
    height: `${width * 0.55}px`,
    opacity: rounded(opacity, 2),
  });
  element.style.setProperty('--outline', `polygon(${FLAKE_SHAPES[shape]?.map(([x, y]) => `${x}% ${y}%`)})`);
  return element;
}

/**
 * Starts two independent endless animations, one for the transform and one for the opacity, each
 * with its own cycle and delay.
 */
function setMoving(element: HTMLElement, flake: GoldFlake) {
  const [reach, opacity, turn] = [rounded(flake.reach, 2), rounded(flake.opacity, 2), Math.round(flake.turn)];
  // The flake's own turn is added in each keyframe, because the animated transform replaces any
  // other.
  const drift = (DRIFTS[flake.drift] ?? []).map(([offset, dx = 0, dy = 0, scale, turned = 0]) => ({
    offset,
    easing,
    transform: `translate(${dx * reach}vmax, ${dy * reach}vmax) rotate(${turn + turned}deg) scale(${scale})`,
  }));
  element.animate(drift, endless(Math.round(flake.driftCycle), flake.driftDelay));

  const [rhythm, cycle] = flake.glimmers ? [GLIMMER, 1.4 * flake.lightCycle] : [TWINKLE, flake.lightCycle];
  // Brightening is capped at full opacity: 0.8 times a factor of 1.5 would be 1.2 and becomes 1.
  const light = rhythm.map(([offset, factor = 1]) => ({ offset, easing, opacity: Math.min(1, opacity * factor) }));
  element.animate(light, endless(rounded(cycle, 1), flake.lightDelay));
}

export function buildFlakeField(layer: HTMLElement) {
  // Read once while building, so a later change of the preference has no effect on flakes already
  // placed. With reduced motion they are still drawn, only not animated.
  const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
  layer.style.setProperty('--metal', METAL);
  for (const flake of goldFlakes(COUNT)) {
    const element = layer.appendChild(shapeOf(flake));
    if (!isStill) setMoving(element, flake);
  }
}
