// The surface over the aurora on which the gold flakes drift, or under a Dazzle theme the sparkles.
import { type GoldFlake, goldFlakes } from '../../../common/flakes.ts';
import { debounced } from '../../core/debounced.ts';
import { on } from '../../core/events.ts';
import { exposeHooks } from '../../core/hooks.ts';
import { isWeakMachine } from '../../core/motion/tier.ts';
import { drawGold } from './gold.ts';
import { drawSparkles, type SparkleFlake, scatterSparkles } from './sparkles.ts';
import { ambientSeconds, createSurface } from './surface.ts';

const FIRST_COUNT = 72;
const RESIZE_PAUSE_MS = 200;
/** Flakes are soft: more pixels would not show. */
const MOST_PIXEL_RATIO = 1;

/** A weak machine draws fewer. */
const affordable = (count: number) => (isWeakMachine() ? Math.max(24, Math.round(0.55 * count)) : count);

/** Does nothing on a page without the surface. */
export function initGoldFlakes() {
  const canvas = document.getElementById('goldflakes') as HTMLCanvasElement | null;
  const surface = canvas && createSurface(canvas, MOST_PIXEL_RATIO);
  if (!surface) return;

  let flakes: GoldFlake[] = [];
  /** The sparkles take the gold field's place while a Dazzle theme is chosen. */
  let sparkles: { flakes: SparkleFlake[]; lively: boolean; count: number } | null = null;

  /** The first drawing costs as much as all of Home, so it waits until that is on the screen. */
  let isPagePainted = false;

  const draw = () => {
    if (!isPagePainted) return;
    surface.erase();
    if (sparkles) drawSparkles(surface, sparkles.flakes, ambientSeconds(), sparkles.lively);
    else drawGold(surface, flakes, ambientSeconds());
  };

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

  const refit = () => {
    surface.fit();
    if (sparkles) sparkles.flakes = scatterSparkles(affordable(sparkles.count));
    draw();
  };
  addEventListener('resize', debounced(refit, RESIZE_PAUSE_MS));

  buildGoldFlakes(FIRST_COUNT);
  requestAnimationFrame(() =>
    setTimeout(() => {
      isPagePainted = true;
      draw();
    }),
  );
  exposeHooks({ __buildGoldFlakes: buildGoldFlakes, __setDazzleFlakes: setDazzleFlakes });
  on('backgroundMoved', draw);
  return { buildGoldFlakes, setDazzleFlakes };
}
