// Each game's accent: a dark colour that tints what stands for the game.
// Where Steam's wide art may be read, the colour comes from its lower edge.
import { clamp } from '../../../common/clamp.ts';
import { SERVICES } from '../../../common/services.ts';
import { perfTierInfo } from '../../core/motion/tier.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { state } from '../state.ts';
import { hslToHex, rgbToHsl } from './colour.ts';

const DEFAULT_ACCENT = '#2a2a44';

/** By game key. */
const GAME_ACCENT: Record<string, string> = {
  39210: '#33506e',
  4126040: '#14655a',
  2073620: '#4a4a2e',
  582660: '#6b4a1f',
  359550: '#3d4a5e',
  1401590: '#4a3a6e',
  2074920: '#245a6e',
  1778820: '#7a2430',
  1245620: '#7a6224',
  2139460: '#33555a',
  1091500: '#77661a',
  1903340: '#6b5a44',
  413150: '#335c2e',
  3393110: '#7d5c22',
  2357570: '#2f5f7e',
  230410: '#235c3a',
  346110: '#33502e',
  1938090: '#3f4a3a',
  1808500: '#6e3a24',
  2399830: '#1e5a4a',
  438100: '#4e3d6e',
  2507950: '#3a4a2e',
  1086940: '#6b2d22',
  2694490: '#6b2323',
  2344520: '#6b1f1f',
  'epic-fortnite': '#4a3d7a',
};

/** By placeholder style. */
const GRAD_ACCENT: Record<string, string> = {
  'grad-gold': '#7d5c22',
  'grad-teal': '#14655a',
  'grad-epic': '#3f3f66',
  'grad-discord': '#3f48b0',
  'grad-blender': '#a35c17',
  'grad-maya': '#1b7d8c',
  'grad-chrome': '#3d7a4d',
};

const FALLBACK_ACCENTS = [
  '#5a3d24',
  '#2e5a4a',
  '#6e2f2f',
  '#4a3a6e',
  '#5a5a2e',
  '#2e4a5a',
  '#6e4a2f',
  '#3a5a3a',
  '#6e2f4a',
  '#4a2e4a',
  '#7a5a1e',
  '#33506e',
  '#5a2e3a',
  '#2e5a2e',
  '#6e5a2e',
  '#3a3a5a',
  '#4a5a2e',
  '#5a2e5a',
];

/** Without graphics hardware, what takes long to draw waits until the selection rests. */
export const WHEN_AT_REST_MS = 250;

/** By game key; null while a picture is being read. */
const sampledAccent = new Map<string, string | null>();

function hashOf(text: string) {
  let hash = 0;
  for (let at = 0; at < text.length; at++) hash = (hash * 31 + text.charCodeAt(at)) % 2 ** 32;
  return hash;
}

export function accentFor(game: LibraryGame | null | undefined): string {
  if (!game) return DEFAULT_ACCENT;
  return (
    sampledAccent.get(game.key) ??
    GAME_ACCENT[game.key] ??
    GRAD_ACCENT[game.grad ?? ''] ??
    FALLBACK_ACCENTS[hashOf(game.key || game.title) % FALLBACK_ACCENTS.length] ??
    DEFAULT_ACCENT
  );
}

let rootIsDue: ReturnType<typeof setTimeout> | undefined;

export function showAccent(colour: string) {
  const carry = (element: HTMLElement | null) => element?.style.setProperty('--bg-accent', colour);
  carry(document.querySelector('.bg'));
  clearTimeout(rootIsDue);
  // A change on the root has the whole window drawn anew.
  if (perfTierInfo()?.software) rootIsDue = setTimeout(carry, WHEN_AT_REST_MS, document.documentElement);
  else carry(document.documentElement);
}

// ---- reading a picture

const SAMPLE = { width: 48, height: 16 };
const FIRST_ROW = 12;
const OPAQUE = 128;

/** Pixels of other hosts' pictures may not be read. */
function isReadable(url: string) {
  try {
    const { hostname } = new URL(url);
    return hostname === SERVICES.steamStaticDomain || hostname.endsWith(`.${SERVICES.steamStaticDomain}`);
  } catch {
    return false;
  }
}

/** The average colour of the pixels that can be seen, made dark and never grey; null when there are none. */
export function washOf(pixels: Uint8ClampedArray): string | null {
  const sum = { red: 0, green: 0, blue: 0, count: 0 };
  for (let at = 0; at < pixels.length; at += 4) {
    const [red = 0, green = 0, blue = 0, alpha = 0] = pixels.subarray(at, at + 4);
    if (alpha < OPAQUE) continue;
    sum.red += red;
    sum.green += green;
    sum.blue += blue;
    sum.count += 1;
  }
  if (sum.count === 0) return null;
  const [hue, saturation] = rgbToHsl(sum.red / sum.count, sum.green / sum.count, sum.blue / sum.count);
  return hslToHex(hue, clamp(saturation, 0.35, 0.65), 0.22);
}

async function sampleLowerEdge(url: string): Promise<string | null> {
  const response = await fetch(url);
  if (!response.ok) return null;
  // Scaled while it is decoded, beside the page's own work: a full-size picture would hold the page up.
  const { width: resizeWidth, height: resizeHeight } = SAMPLE;
  const small = await createImageBitmap(await response.blob(), { resizeWidth, resizeHeight, resizeQuality: 'medium' });
  const context = new OffscreenCanvas(resizeWidth, resizeHeight).getContext('2d', { willReadFrequently: true });
  if (!context) return null;
  context.drawImage(small, 0, 0);
  return washOf(context.getImageData(0, FIRST_ROW, SAMPLE.width, SAMPLE.height - FIRST_ROW).data);
}

/** Refines a game's accent once. Where that fails, the colour it has stays, and a later call tries again. */
export async function sampleHeroAccent({ key }: LibraryGame, url: string) {
  if (!key || sampledAccent.has(key) || !isReadable(url)) return;
  sampledAccent.set(key, null);
  const colour = await sampleLowerEdge(url).catch(() => null);
  if (!colour) {
    sampledAccent.delete(key);
    return;
  }
  sampledAccent.set(key, colour);
  if (state.hubGame?.key === key) showAccent(colour);
}
