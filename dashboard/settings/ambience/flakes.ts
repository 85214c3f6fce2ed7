// The surface over the aurora on which the gold flakes drift, or under a Dazzle theme the sparkles.
import {
  FLAKE_BOX,
  FLAKE_GOLD,
  FLAKE_SHAPES,
  type FlakePose,
  flakePose,
  type GoldFlake,
  goldFlakes,
} from '../../../common/flakes.ts';
import { on } from '../../core/events.ts';
import { exposeHooks } from '../../core/hooks.ts';
import { AmbientGate } from '../../core/motion/ambient.ts';
import { reducedMotion } from '../../core/motion/motion.ts';
import { isWeakMachine, perfTierInfo } from '../../core/motion/tier.ts';
import { drawSparkles, type SparkleFlake, scatterSparkles } from './sparkles.ts';

/** What a field is drawn on. `erase` clears only what the last frame drew, so the glass above stays as it is. */
export interface Surface {
  context: CanvasRenderingContext2D;
  /** Device pixels per CSS pixel, never more than one: flakes are soft. */
  ratio: number;
  draw(sprite: HTMLCanvasElement, x: number, y: number, width: number, height: number, turnDeg?: number): void;
}

const FIRST_COUNT = 72;
const RESIZE_PAUSE_MS = 200;
const HALO_PX = 8;

/** A weak machine draws fewer. */
const affordable = (count: number) => (isWeakMachine() ? Math.max(24, Math.round(0.55 * count)) : count);

// ---- pictures

function makeSprite(shape: readonly (readonly [number, number])[], glows: boolean) {
  const margin = glows ? 12 : 2;
  const { width, height } = FLAKE_BOX;
  const sprite = document.createElement('canvas');
  sprite.width = width + 2 * margin;
  sprite.height = height + 2 * margin;
  const context = sprite.getContext('2d');
  if (!context) return sprite;
  context.translate(margin, margin);
  const gold = context.createLinearGradient(0, 0, 0.72 * width, height);
  for (const [at, color] of FLAKE_GOLD) gold.addColorStop(at, color);
  context.fillStyle = gold;
  context.beginPath();
  for (const [x, y] of shape) context.lineTo((x / 100) * width, (y / 100) * height);
  if (glows) {
    context.shadowColor = 'rgba(240,212,138,.55)';
    context.shadowBlur = HALO_PX;
    context.fill();
  }
  context.fill();
  return sprite;
}

// ---- the surface

function createSurface(canvas: HTMLCanvasElement, context: CanvasRenderingContext2D) {
  let drawn: [x: number, y: number, width: number, height: number][] = [];

  const surface: Surface & { erase(): void; fit(): void } = {
    context,
    ratio: 1,
    draw(sprite, x, y, width, height, turnDeg = 0) {
      const turn = (turnDeg * Math.PI) / 180;
      const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
      context.setTransform(cos, sin, -sin, cos, x, y);
      context.drawImage(sprite, -width / 2, -height / 2, width, height);
      const boxWidth = width * Math.abs(cos) + height * Math.abs(sin) + 2;
      const boxHeight = width * Math.abs(sin) + height * Math.abs(cos) + 2;
      drawn.push([x - boxWidth / 2, y - boxHeight / 2, boxWidth, boxHeight]);
    },
    erase() {
      context.resetTransform();
      for (const box of drawn) context.clearRect(...box);
      drawn = [];
    },
    /** Also clears it. */
    fit() {
      surface.ratio = Math.min(devicePixelRatio || 1, 1);
      canvas.width = Math.max(1, Math.round(innerWidth * surface.ratio));
      canvas.height = Math.max(1, Math.round(innerHeight * surface.ratio));
      drawn = [];
    },
  };
  surface.fit();
  return surface;
}

const AT_REST = { dx: 0, dy: 0, scale: 1, turn: 0 };

/** Does nothing on a page without the surface. */
export function initGoldFlakes() {
  const canvas = document.getElementById('goldflakes') as HTMLCanvasElement | null;
  // Without graphics hardware a canvas with a layer of its own has the whole window drawn anew in every frame.
  const context = canvas?.getContext('2d', { willReadFrequently: perfTierInfo()?.software });
  if (!canvas || !context) return;
  const surface = createSurface(canvas, context);
  const isStill = reducedMotion();
  const sprites = FLAKE_SHAPES.map(shape => ({ plain: makeSprite(shape, false), glowing: makeSprite(shape, true) }));

  let flakes: GoldFlake[] = [];
  /** The sparkles take the gold field's place while a Dazzle theme is chosen. */
  let sparkles: { flakes: SparkleFlake[]; lively: boolean; count: number } | null = null;

  function drawGold(poseOf: (flake: GoldFlake) => FlakePose) {
    const larger = Math.max(canvas?.width ?? 0, canvas?.height ?? 0) / 100;
    for (const flake of flakes) {
      const pose = poseOf(flake);
      const pictures = sprites[flake.shape];
      const sprite = flake.tier === 2 ? pictures?.glowing : pictures?.plain;
      if (!sprite) continue;
      const width = flake.size * pose.scale * surface.ratio;
      surface.context.globalAlpha = pose.opacity;
      surface.draw(
        sprite,
        flake.x * innerWidth * surface.ratio + pose.dx * larger,
        flake.y * innerHeight * surface.ratio + pose.dy * larger,
        (width * sprite.width) / FLAKE_BOX.width,
        (0.55 * width * sprite.height) / FLAKE_BOX.height,
        pose.turn,
      );
    }
    surface.context.globalAlpha = 1;
  }

  function draw() {
    surface.erase();
    const seconds = (AmbientGate.steps() * AmbientGate.stepMs()) / 1000;
    if (sparkles) drawSparkles(surface, sparkles.flakes, seconds, sparkles.lively);
    else if (isStill) drawGold(flake => ({ ...AT_REST, opacity: flake.opacity }));
    else drawGold(flake => flakePose(flake, seconds));
  }

  function buildGoldFlakes(count: number, lively = false) {
    flakes = goldFlakes(affordable(count), lively);
    draw();
  }

  function setDazzleFlakes(on: boolean, count: number, lively: boolean) {
    const isSame = on === (sparkles !== null) && (!on || (sparkles?.count === count && sparkles.lively === lively));
    if (isSame) return;
    sparkles = on ? { flakes: scatterSparkles(affordable(count)), lively, count } : null;
    draw();
  }

  let resizing: ReturnType<typeof setTimeout> | undefined;
  addEventListener('resize', () => {
    clearTimeout(resizing);
    resizing = setTimeout(() => {
      surface.fit();
      if (sparkles) sparkles.flakes = scatterSparkles(affordable(sparkles.count));
      draw();
    }, RESIZE_PAUSE_MS);
  });

  buildGoldFlakes(FIRST_COUNT);
  exposeHooks({ __buildGoldFlakes: buildGoldFlakes, __setDazzleFlakes: setDazzleFlakes });
  on('backgroundMoved', draw);
  return { buildGoldFlakes, setDazzleFlakes };
}
