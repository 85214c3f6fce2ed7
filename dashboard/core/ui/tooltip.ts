// One tooltip for the whole page: an element says its text in `data-tip`.
import { clamp } from '../../../common/clamp.ts';
import { exposeHooks } from '../hooks.ts';
import { el, zoomOf } from './dom.ts';

const EDGE_PX = 8;
const GAP_PX = 10;

let tip: HTMLElement | null = null;
let tipAnchor: HTMLElement | null = null;

function createTip() {
  const created = el('div', { id: 'hub-tip', className: 'glass', 'aria-hidden': 'true' });
  document.body.append(created);
  return created;
}

export function hubTipShow(anchor: HTMLElement) {
  tip ??= createTip();
  tipAnchor = anchor;
  tip.textContent = anchor.dataset.tip ?? '';
  tip.classList.add('show');

  const at = anchor.getBoundingClientRect();
  const { width, height } = tip.getBoundingClientRect();
  const centred = at.left + (at.width - width) / 2;
  const above = at.top - height - GAP_PX;
  const left = clamp(centred, EDGE_PX, innerWidth - width - EDGE_PX);
  const top = above < EDGE_PX ? at.bottom + GAP_PX : above;
  tip.style.left = `${left / zoomOf(tip)}px`;
  tip.style.top = `${top / zoomOf(tip)}px`;
}

export function hubTipHide() {
  tip?.classList.remove('show');
  tipAnchor = null;
}

function onOver({ target }: MouseEvent) {
  const anchor = target instanceof Element ? target.closest<HTMLElement>('[data-tip]') : null;
  if (anchor) hubTipShow(anchor);
  else if (tipAnchor) hubTipHide();
}

function onOut({ target, relatedTarget }: MouseEvent) {
  if (tipAnchor?.contains(target as Node) && !tipAnchor.contains(relatedTarget as Node | null)) hubTipHide();
}

function state() {
  if (!tip) return { shown: false };
  const { left, right, top, bottom } = tip.getBoundingClientRect();
  const shown = tip.classList.contains('show');
  return { shown, text: tip.textContent, rect: { left, right, top, bottom }, width: innerWidth, height: innerHeight };
}

export function startTooltip() {
  document.addEventListener('mouseover', onOver, { capture: true });
  document.addEventListener('mouseout', onOut, { capture: true });
  exposeHooks({ __hubTip: { state } });
}
