// The one gold highlight: the cursor is seen to take the shape of its target.
import { glowFx } from '../../core/motion/glow.ts';
import { el, zoomOf } from '../../core/ui/dom.ts';
import { type MorphBox, morphSeed, morphStepRect } from '../decide/motion.ts';
import { PAD_TUNE, state } from '../state.ts';
import { padFaceEl, padReallyVisible } from '../targets.ts';
import { hideWhenFaded, padSetFocusClass } from './marks.ts';

/** Under a collection's card, whose fanned covers stay clear. */
const BAR = { h: 5, rad: 3 };
const OUTSET_PX = 3;

let morphEl: HTMLElement | null = null;

/** `written` is the box as the style has it, to the half pixel. */
let worn: { el: HTMLElement; box: MorphBox; written: string } | null = null;

function padMorph() {
  morphEl ??= document.body.appendChild(el('div', { id: 'pad-morph', hidden: true, 'aria-hidden': 'true' }));
  return morphEl;
}

export const morphFacts = () => ({ target: worn?.el ?? null, rect: worn?.box ?? null, opacity: worn ? 1 : 0 });

function boxAround(face: HTMLElement, isBar: boolean): MorphBox {
  const { left, top, bottom, width, height } = face.getBoundingClientRect();
  if (isBar) return { x: left + 0.16 * width, y: bottom + 7, w: 0.68 * width, ...BAR };
  const radius = Number.parseFloat(getComputedStyle(face).borderTopLeftRadius) * zoomOf(face) || 10;
  return {
    x: left - OUTSET_PX,
    y: top - OUTSET_PX,
    w: width + 2 * OUTSET_PX,
    h: height + 2 * OUTSET_PX,
    rad: Math.min(30, radius + OUTSET_PX),
  };
}

/** A hop travels from shape to shape; the free cursor grows into each target from where it is. */
function startBox(isBar: boolean): MorphBox {
  const isHop = state.padGlide !== null || state.padLastNav === 'dpad';
  const box = worn && isHop ? worn.box : morphSeed(state.padPos.x, state.padPos.y);
  return isBar ? { ...box, ...BAR } : box;
}

function paint({ x, y, w, h, rad }: MorphBox, isBar: boolean) {
  const morph = padMorph();
  const [left, top, width, height, borderRadius] = [x, y, w, h, rad].map(px => `${px.toFixed(1)}px`);
  Object.assign(morph.style, { left, top, width, height, borderRadius });
  morph.classList.toggle('bar', isBar);
  if (morph.hidden) {
    morph.hidden = false;
    // The fade needs a layout to start from.
    morph.getBoundingClientRect();
  }
  morph.classList.toggle('on', true);
}

/** It fades out where it is. */
function takeOff() {
  if (!worn) return;
  worn = null;
  padMorph().classList.remove('on');
  hideWhenFaded(padMorph());
}

function morphStep(dt: number, target: HTMLElement | null) {
  if (!target) return takeOff();
  const isBar = target.matches('.coll-group');
  if (worn?.el !== target) worn = { el: target, box: startBox(isBar), written: '' };
  worn.box = morphStepRect(worn.box, boxAround(padFaceEl(target), isBar), PAD_TUNE.MORPH_RATE, dt);
  const written = Object.values(worn.box)
    .map(px => Math.round(2 * px) / 2)
    .join();
  if (written !== worn.written) paint(worn.box, isBar);
  worn.written = written;
}

/** On a card, ring and highlight together would read as one doubled outline. */
function ringWearer(target: HTMLElement | null) {
  if (!target) return state.padFocusEl && padReallyVisible(state.padFocusEl) ? state.padFocusEl : null;
  const { width, height } = padFaceEl(target).getBoundingClientRect();
  return width >= 240 && height >= 160 ? null : target;
}

export function padMorphSync(dt: number) {
  if (!state.padOn) return;
  const target = state.padTargetEl?.isConnected ? state.padTargetEl : null;
  morphStep(dt, target);
  padSetFocusClass(ringWearer(target));
  glowFx.setTarget(target);
}

export function clearMorph() {
  takeOff();
  if (morphEl) morphEl.hidden = true;
  padSetFocusClass(null);
  glowFx.setTarget(null);
}
