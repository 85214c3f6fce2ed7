// Under the Dazzle themes the air is full of coloured specks that sink, sway and twinkle.
import { between } from '../../../common/random.ts';
import type { Surface } from './surface.ts';

/**
 * A speck keeps its starting place and its own pace, and drawSparkles works out from the elapsed
 * seconds where it is now, so the same seconds give the same picture and no speck is changed.
 * Places and sizes are in CSS pixels until the ratio turns them into canvas pixels. The scatter
 * covers the window as it is at that moment, so a new window size needs a new scatter.
 */
export interface SparkleFlake {
  x: number;
  y: number;
  radius: number;
  /** In pixels per sixtieth of a second. */
  fall: number;
  sway: number;
  phase: number;
  twinkle: number;
  /** An index into the palette. */
  color: number;
  hasRays: boolean;
}

/** Two golds, a pink, a blue, a cream and a light gold. */
const DAZZLE_COLORS = ['#c9962e', '#d9a92c', '#e58bb1', '#7aa8dd', '#f2ead2', '#e9c766'];

export const scatterSparkles = (count: number): SparkleFlake[] =>
  Array.from({ length: count }, () => ({
    x: Math.random() * innerWidth,
    y: Math.random() * innerHeight,
    radius: between(0.8, 2.7),
    fall: between(0.12, 0.52),
    sway: between(0.4, 1.5),
    phase: between(0, 2 * Math.PI),
    twinkle: between(0.4, 1.8),
    color: Math.floor(Math.random() * DAZZLE_COLORS.length),
    hasRays: Math.random() < 1 / 7,
  }));

function picture(size: number, paint: (context: CanvasRenderingContext2D) => void) {
  const sprite = document.createElement('canvas');
  sprite.width = size;
  sprite.height = size;
  const context = sprite.getContext('2d');
  if (context) paint(context);
  return sprite;
}

function dot(context: CanvasRenderingContext2D, centre: number, radius: number) {
  context.beginPath();
  context.arc(centre, centre, radius, 0, 2 * Math.PI);
  context.fill();
}

/**
 * Both pictures leave a clear edge, so smoothing does not cut them off: the disc is 22 wide in 24,
 * the rays 62 long in 76.
 */
const makeSprites = () =>
  DAZZLE_COLORS.map(color => ({
    disc: picture(24, context => {
      context.fillStyle = color;
      dot(context, 12, 11);
    }),
    rays: picture(76, context => {
      context.fillStyle = color;
      context.fillRect(7, 35, 62, 6);
      context.fillRect(35, 7, 6, 62);
      dot(context, 38, 8);
    }),
  }));

let sprites: ReturnType<typeof makeSprites> | null = null;

const CALM = { fall: 1, sway: 1, twinkle: 1 };
const LIVELY = { fall: 1.7, sway: 1.5, twinkle: 1.6 };

export function drawSparkles(surface: Surface, flakes: SparkleFlake[], seconds: number, lively: boolean) {
  sprites ??= makeSprites();
  const pace = lively ? LIVELY : CALM;
  const { context, ratio } = surface;
  for (const flake of flakes) {
    const { disc, rays } = sprites[flake.color] ?? {};
    const sprite = flake.hasRays ? rays : disc;
    if (!sprite) continue;
    // What sinks out at the bottom comes back above the top.
    const y = seconds ? ((flake.y + flake.fall * 60 * pace.fall * seconds) % (innerHeight + 12)) - 6 : flake.y;
    // At zero seconds a speck stands just where it was scattered, without the offset of its phase.
    const swing = seconds ? Math.sin((seconds / 1.6) * flake.sway + flake.phase) : 0;
    // A quick swayer swings less far: at the calm pace a sway of 0.4 reaches 43.2 pixels to each
    // side, one of 1.5 only 11.52.
    const x = flake.x + (17.28 / flake.sway) * pace.sway * swing;
    // Light runs from 0.1 to 1, which makes the opacity below run from 0.33 to 0.78.
    const light = 0.55 + 0.45 * Math.sin((seconds / 0.9) * flake.twinkle * pace.twinkle + flake.phase);
    context.globalAlpha = 0.28 + 0.5 * light;
    // A radius of 2 gives a disc sprite 4 CSS pixels wide, and one with rays 12.4.
    const side = flake.radius * (flake.hasRays ? 6.2 : 2) * ratio;
    surface.draw(sprite, x * ratio, y * ratio, side, side);
  }
  context.globalAlpha = 1;
}
