// Draws a field of torn gold flakes.
import { FLAKE_BOX, FLAKE_GOLD, FLAKE_SHAPES, flakePose, type GoldFlake } from '../../../common/flakes.ts';
import { reducedMotion } from '../../core/motion/motion.ts';
import type { Surface } from './surface.ts';

/**
 * Each shape is painted once into two sprites, plain and glowing, so a frame copies pictures and
 * does no gradient or shadow work. drawGold builds the sprites on its first call, then derives
 * every flake's pose from its own data and the time, without changing the flake. The surface notes
 * each box drawn for its next erase.
 */
const HALO_PX = 8;
const AT_REST = { dx: 0, dy: 0, scale: 1, turn: 0 };

/**
 * The margin keeps the halo inside the sprite: a blur of 8 fits within 12 pixels.
 */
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
  // The shadow is still set here, so a glowing flake gets its halo twice, and denser.
  context.fill();
  return sprite;
}

let sprites: Record<'plain' | 'glowing', HTMLCanvasElement>[] | undefined;

export function drawGold(surface: Surface, flakes: GoldFlake[], seconds: number) {
  sprites ??= FLAKE_SHAPES.map(shape => ({ plain: makeSprite(shape, false), glowing: makeSprite(shape, true) }));
  const { context, ratio } = surface;
  const { width: across, height: down } = context.canvas;
  // Pose offsets count in hundredths of the longer canvas side.
  const vmax = Math.max(across, down) / 100;
  const isStill = reducedMotion();
  for (const flake of flakes) {
    const pose = isStill ? { ...AT_REST, opacity: flake.opacity } : flakePose(flake, seconds);
    const sprite = sprites[flake.shape]?.[flake.tier === 2 ? 'glowing' : 'plain'];
    if (!sprite) continue;
    // This is the flake's width without margin. The draw call enlarges it by sprite to box, so a
    // halo does not shrink the flake.
    const width = flake.size * pose.scale * ratio;
    context.globalAlpha = pose.opacity;
    surface.draw(
      sprite,
      flake.x * across + pose.dx * vmax,
      flake.y * down + pose.dy * vmax,
      (width * sprite.width) / FLAKE_BOX.width,
      (0.55 * width * sprite.height) / FLAKE_BOX.height,
      pose.turn,
    );
  }
  context.globalAlpha = 1;
}
