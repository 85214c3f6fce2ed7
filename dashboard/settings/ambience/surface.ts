// A window-sized canvas for a field of small sprites, and the clock that moves them.
import { AmbientGate } from '../../core/motion/ambient.ts';
import { perfTierInfo } from '../../core/motion/tier.ts';

export interface Surface {
  context: CanvasRenderingContext2D;
  /** Canvas pixels per CSS pixel. */
  ratio: number;
  draw(sprite: HTMLCanvasElement, x: number, y: number, width: number, height: number, turnDeg?: number): void;
  /** Clears only what the last frame drew, so the glass above stays as it is. */
  erase(): void;
  /** Takes the window's size, which also clears it. */
  fit(): void;
}

/** Holds whenever the background stands still, so a field goes on where it stopped. */
export const ambientSeconds = () => (AmbientGate.steps() * AmbientGate.stepMs()) / 1000;

/** Null when the canvas cannot draw. */
export function createSurface(canvas: HTMLCanvasElement, mostRatio: number): Surface | null {
  // Without graphics hardware a canvas with a layer of its own has the whole window drawn anew in every frame.
  const context = canvas.getContext('2d', { willReadFrequently: perfTierInfo()?.software });
  if (!context) return null;
  let drawn: [x: number, y: number, width: number, height: number][] = [];

  const surface: Surface = {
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
    fit() {
      surface.ratio = Math.min(devicePixelRatio || 1, mostRatio);
      canvas.width = Math.max(1, Math.round(innerWidth * surface.ratio));
      canvas.height = Math.max(1, Math.round(innerHeight * surface.ratio));
      drawn = [];
    },
  };
  surface.fit();
  return surface;
}
