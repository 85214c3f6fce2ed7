// The screensaver's own gold dust: denser and livelier than the page's, and scattered anew at every start.
import { clamp } from '../../../common/clamp.ts';
import { goldFlakes } from '../../../common/flakes.ts';
import { on } from '../../core/events.ts';
import { byId } from '../../core/ui/dom.ts';
import { drawGold } from '../ambience/gold.ts';
import { ambientSeconds, createSurface } from '../ambience/surface.ts';

const PIXELS_PER_FLAKE = 4200;
const MOST_PIXEL_RATIO = 2;

export function ssStartFlakes(signal: AbortSignal) {
  const surface = createSurface(byId<HTMLCanvasElement>('ss-flakes'), MOST_PIXEL_RATIO);
  // Without a surface the pictures still show, just without dust.
  if (!surface) return;
  // One flake for every 4200 square pixels, within bounds: 1920 by 1080 gives 494, while 1280 by
  // 720 would give 219 and is raised to 260.
  const count = clamp(Math.round((innerWidth * innerHeight) / PIXELS_PER_FLAKE), 260, 760);
  const flakes = goldFlakes(count, true, Math.random);

  const draw = () => {
    surface.erase();
    drawGold(surface, flakes, ambientSeconds());
  };
  const refit = () => {
    surface.fit();
    draw();
  };
  draw();
  // The signal is aborted in ssDismiss, so listeners do not pile up from one showing to the next.
  on('backgroundMoved', draw, { signal });
  addEventListener('resize', refit, { signal });
}
