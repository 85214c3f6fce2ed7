// One tooltip for the whole page: an element says its text in `data-tip`.

import { exposeHooks } from '../hooks.ts';
import { el } from './dom.ts';
import { placePopup } from './popup.ts';

const GAP_PX = 10;

let tip: HTMLElement | null = null;
let tipAnchor: HTMLElement | null = null;

function createTip() {
  const created = el('div', { id: 'hub-tip', className: 'glass', 'aria-hidden': 'true' });
  document.body.append(created);
  return created;
}

function hubTipShow(anchor: HTMLElement) {
  tip ??= createTip();
  tipAnchor = anchor;
  tip.textContent = anchor.dataset.tip ?? '';
  tip.classList.add('show');
  placePopup(tip, anchor, { align: 'centre', side: 'above', gapPx: GAP_PX });
}

function hubTipHide() {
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
