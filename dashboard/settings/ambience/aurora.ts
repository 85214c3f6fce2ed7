// The five soft lights behind everything.
// Blurring them live and turning their hue in every frame would cost more than all the rest of the page.
// So each light is painted once, with two copies of shifted colour, and the style sheet only moves and fades them.
import { clamp } from '../../../common/clamp.ts';
import { sleep } from '../../../common/sleep.ts';
import { coalesced } from '../../core/coalesced.ts';
import { isWeakMachine } from '../../core/motion/tier.ts';
import { el } from '../../core/ui/dom.ts';

const ORBS = 5;

/** A layer reaches this far over its orb, so the blurred edge has room. */
const OVERHANG = 1.48;
const BLUR_PX = 80;

/** How far the two copies turn from the orb's colour, in degrees. */
const HUE_SHIFTS = [
  [-28, 34],
  [73, -34],
  [-7, -17],
  [-44, -67],
  [-16, 68],
] as const;
/** Within a colour theme the lights keep to its colour. */
const CALM_SHIFTS = [-8, 8] as const;

const RASTER = { weak: { scale: 0.25, most: 448 }, strong: { scale: 0.75, most: 1344 } };

const THEME_PAUSE_MS = 180;
const RESIZE_PAUSE_MS = 600;
/** Fewer pixels of difference do not show. */
const SIZE_STEP_PX = 64;
/** The longest that painting holds the page up at a time. */
const SLICE_MS = 6;

interface Orb {
  element: HTMLElement;
  /** Pastel themes paint a pair that fades out, the others one colour. */
  colors: string[];
  width: number;
}

const fainter = (color: string, share = 0) => `rgb(from ${color} r g b / calc(alpha * ${share}))`;

function readOrb(element: HTMLElement): Orb {
  const style = getComputedStyle(element);
  const read = (name: string) => style.getPropertyValue(name).trim();
  const colors = read('--orb-pair') ? [read('--p1'), read('--p2')] : [read('--light')];
  return { element, colors, width: element.offsetWidth || 300 };
}

/** A colour or a pair, fading out well before the picture's straight edges. */
function gradientOf(context: CanvasRenderingContext2D, { colors, width }: Orb, side: number, blurFactor: number) {
  const [color = '', faded] = colors;
  const middle = side / 2;
  const pixelsPerCss = side / (OVERHANG * width);
  const blur = BLUR_PX * blurFactor * pixelsPerCss;
  const disc = middle / OVERHANG;
  const radius = faded ? 0.96 * middle : Math.min(middle, disc + 1.5 * blur);
  const gradient = context.createRadialGradient(middle, middle, 0, middle, middle, radius);
  const add = (at: number, stop: string) => gradient.addColorStop(clamp(at / radius, 0, 1), stop);
  if (faded) {
    add(0, color);
    add(0.45 * middle, faded);
  } else {
    add(disc - 3.5 * blur, color);
    add(disc - 0.75 * blur, fainter(color, 0.45));
  }
  add(radius, fainter(faded ?? color));
  return gradient;
}

/** One sequence for the page's life: the grain needs no more. */
const nextGrain = (() => {
  let state = 1234567;
  return () => {
    state = (Math.imul(1103515245, state) + 12345) & 0x7fffffff;
    return Math.round((state / 0x7fffffff - 0.5) * 6);
  };
})();

/** Fine grain hides the steps that eight bits leave in a wide, dark gradient. */
async function addGrain(context: CanvasRenderingContext2D, side: number) {
  const rows = 32;
  let sliceStart = performance.now();
  for (let top = 0; top < side; top += rows) {
    const image = context.getImageData(0, top, side, Math.min(rows, side - top));
    const { data } = image;
    for (let at = 0; at < data.length; at += 4) {
      const alpha = data[at + 3] as number;
      if (alpha === 0) continue;
      const grain = nextGrain();
      data[at] = (data[at] as number) + grain;
      data[at + 1] = (data[at + 1] as number) + grain;
      data[at + 2] = (data[at + 2] as number) + grain;
      data[at + 3] = alpha + nextGrain();
    }
    context.putImageData(image, 0, top);
    if (performance.now() - sliceStart < SLICE_MS) continue;
    await sleep();
    sliceStart = performance.now();
  }
}

function createPicture(side: number, options?: CanvasRenderingContext2DSettings) {
  const canvas = document.createElement('canvas');
  canvas.width = side;
  canvas.height = side;
  const context = canvas.getContext('2d', options);
  if (!context) throw new Error('no drawing context');
  return { canvas, context };
}

/** A canvas hands its pixels over with every frame of the page; a picture does it once. */
async function keep(canvas: HTMLCanvasElement, className: string) {
  const file = await new Promise<Blob | null>(done => canvas.toBlob(done, 'image/webp', 0.92));
  if (!file) throw new Error('no picture');
  const picture = el('img', { className, alt: '', src: URL.createObjectURL(file) });
  await picture.decode();
  URL.revokeObjectURL(picture.src);
  return picture;
}

async function paintLayers(orb: Orb, shifts: readonly [number, number], blurFactor: number) {
  const { scale, most } = isWeakMachine() ? RASTER.weak : RASTER.strong;
  const side = clamp(Math.round(OVERHANG * orb.width * scale), 48, most);
  const { canvas: light, context } = createPicture(side, { willReadFrequently: true });
  context.fillStyle = gradientOf(context, orb, side, blurFactor);
  context.fillRect(0, 0, side, side);
  await addGrain(context, side);
  const layers = [0, ...shifts].map(async (degrees, index) => {
    const layer = createPicture(side);
    if (degrees) layer.context.filter = `hue-rotate(${degrees}deg)`;
    layer.context.drawImage(light, 0, 0);
    return keep(layer.canvas, ['base', 'hue1', 'hue2'][index] as string);
  });
  return Promise.all(layers);
}

export function startAurora() {
  const root = document.documentElement;
  const elements = [...document.querySelectorAll<HTMLElement>('#aurora .orb')];
  let lastSignature = '';
  let latest = 0;

  /** For good: the style sheet then blurs and colours the lights live. */
  function giveUp() {
    root.classList.add('aurora-legacy');
    observer.disconnect();
    removeEventListener('resize', onResize);
  }

  async function generate() {
    const theme = document.body.dataset.aurora ?? '';
    const blurFactor = Number.parseFloat(getComputedStyle(root).getPropertyValue('--glass-blur-f')) || 1;
    const orbs = elements.map(readOrb);
    const sizeStep = Math.round((orbs[0]?.width ?? 0) / SIZE_STEP_PX);
    const signature = JSON.stringify([theme, blurFactor.toFixed(3), sizeStep, orbs.map(orb => orb.colors)]);
    if (signature === lastSignature) return;
    lastSignature = signature;
    const mine = ++latest;
    try {
      for (const [index, orb] of orbs.entries()) {
        const shifts = theme ? CALM_SHIFTS : (HUE_SHIFTS[index] ?? CALM_SHIFTS);
        const layers = await paintLayers(orb, shifts, blurFactor);
        if (mine !== latest) return;
        orb.element.replaceChildren(...layers);
      }
    } catch {
      giveUp();
    }
  }

  const observer = new MutationObserver(coalesced(generate, THEME_PAUSE_MS));
  const onResize = coalesced(generate, RESIZE_PAUSE_MS);

  if (elements.length !== ORBS) return giveUp();
  observer.observe(root, { attributeFilter: ['style', 'class'] });
  observer.observe(document.body, { attributeFilter: ['data-aurora', 'style', 'class'] });
  addEventListener('resize', onResize);
  // The page shows itself first; the lights come up behind it.
  requestAnimationFrame(() => setTimeout(generate));
}
