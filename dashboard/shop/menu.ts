// The menu of stores below the shop button.

import { ensureAudio, sndFocus } from '../core/sound/sounds.ts';
import { byId } from '../core/ui/dom.ts';
import { pressBeganIn } from '../core/ui/scrim.ts';
import { intake } from '../intake/api.ts';

const GAP_PX = 10;

const shopMenu = () => byId('shop-menu');
const shopBtn = () => byId('btn-shop');
const items = () => [...shopMenu().querySelectorAll<HTMLElement>('.shop-item:not(.hidden)')];

let isOpen = false;

export const shopMenuOpen = () => isOpen;

function show(open: boolean) {
  isOpen = open;
  shopMenu().classList.toggle('open', open);
  shopBtn().setAttribute('aria-expanded', String(open));
}

export function positionShopMenu() {
  const bar = document.querySelector('.topbar');
  if (bar) shopMenu().style.top = `${bar.getBoundingClientRect().bottom + GAP_PX}px`;
}

export function openShopMenu() {
  positionShopMenu();
  show(true);
}

export function closeShopMenu() {
  if (!isOpen) return;
  // The keyboard goes on from where it opened the menu.
  if (shopMenu().contains(document.activeElement)) shopBtn().focus();
  show(false);
}

function toggle(event: MouseEvent) {
  event.stopPropagation();
  if (isOpen) return closeShopMenu();
  ensureAudio();
  sndFocus();
  intake.ask.closeLauncherMenu();
  openShopMenu();
  const isByKeyboard = event.detail === 0;
  if (isByKeyboard) items()[0]?.focus();
}

function moveFocus(event: KeyboardEvent) {
  const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
  if (!step) return;
  event.preventDefault();
  const all = items();
  const next = all.indexOf(document.activeElement as HTMLElement) + step;
  all.at(next % all.length)?.focus();
}

/** Also for clicks that end elsewhere than they began, and before what was clicked acts. */
function closeFromOutside(event: MouseEvent) {
  const parts = [shopMenu(), shopBtn()];
  const isOurs = parts.some(part => part.contains(event.target as Node) || pressBeganIn(part));
  if (!isOurs) closeShopMenu();
}

export function startShopMenu() {
  shopBtn().addEventListener('click', toggle);
  shopMenu().addEventListener('keydown', moveFocus);
  document.addEventListener('click', closeFromOutside, { capture: true });
  // A click on the shown store never reaches this page, but takes the focus away from it.
  addEventListener('blur', closeShopMenu);
}
