// The one web view for outside pages, under the floating top bar. It is made for the first page and then
// lives as long as the dashboard: other views only make it invisible, so page, history and scroll place stay.

import { SHOP_PARTITION } from '../../bridge/host.ts';
import { announce } from '../core/events.ts';
import { topbarOccupied } from '../core/shell/views.ts';
import { ensureAudio } from '../core/sound/sounds.ts';
import { byId, el, zoomOf } from '../core/ui/dom.ts';
import { closeShopWindow } from './shop-window.ts';

interface WebView extends HTMLElement {
  getURL(): string;
  canGoBack(): boolean;
  canGoForward(): boolean;
  goBack(): void;
  goForward(): void;
}

type LoadFailure = Event & { isMainFrame: boolean; errorCode: number; validatedURL: string };

const NAVIGATION_EVENTS = ['did-navigate', 'did-navigate-in-page', 'did-finish-load', 'dom-ready'];

/** The engine's code for a page that another one has overtaken. */
const GIVEN_UP = -3;

/** A second crash within this time is no accident. */
const LASTING_CRASH_MS = 30_000;

/** Room between the top bar and the buttons. */
const NAV_GAP_PX = 10;

let shopWebview: WebView | null = null;
let shopTopFill: HTMLElement | null = null;
let isPageMissing = false;
let missingUrl = '';
let lastCrashAt = Number.NEGATIVE_INFINITY;

function setPageMissing(isMissing: boolean) {
  isPageMissing = isMissing;
  byId('shop-missing').classList.toggle('hidden', !isMissing);
}

function missPage(url: string) {
  missingUrl = url;
  setPageMissing(true);
}

/** A view that has no page yet, or whose page is gone, throws at each question. */
function quietly<Answer>(ask: (view: WebView) => Answer): Answer | undefined {
  try {
    return shopWebview ? ask(shopWebview) : undefined;
  } catch {
    return undefined;
  }
}

function updateShopNav() {
  byId<HTMLButtonElement>('shop-back').disabled = !quietly(view => view.canGoBack());
  byId<HTMLButtonElement>('shop-forward').disabled = !quietly(view => view.canGoForward());
}

function wireButton(id: string, go: (view: WebView) => void) {
  byId(id).addEventListener('click', () => {
    ensureAudio();
    quietly(go);
    updateShopNav();
  });
}

/** A page whose process has ended leaves the view blank. */
function reviveShopPage() {
  const url = quietly(view => view.getURL()) ?? '';
  const isLasting = performance.now() - lastCrashAt < LASTING_CRASH_MS;
  lastCrashAt = performance.now();
  if (isLasting) missPage(url);
  else loadInShop(url);
}

/** Call it while the shop view shows: the guest page keeps the size that the element has when it is made. */
export function ensureShopWebview(): WebView {
  if (shopWebview) return shopWebview;
  // The strip comes first, so that it lies under the web view.
  shopTopFill = el('div', { id: 'shop-top-fill' });
  const view = el('webview' as 'div', { id: 'shop-webview', title: 'Shop page' }) as HTMLElement as WebView;
  view.setAttribute('partition', SHOP_PARTITION);
  // The host decides about each pop-up, and sends the address of most of them here. Without this it would hear of none.
  view.setAttribute('allowpopups', '');
  document.body.append(shopTopFill, view);
  shopWebview = view;

  // Plain pages count on a white sheet; before the first one it would only flash.
  view.addEventListener('dom-ready', () => view.style.setProperty('background', 'white'), { once: true });
  for (const event of NAVIGATION_EVENTS) view.addEventListener(event, updateShopNav);
  view.addEventListener('did-navigate', () => setPageMissing(false));
  for (const event of ['did-navigate', 'did-navigate-in-page'])
    view.addEventListener(event, () => announce('shopNavigated'));
  view.addEventListener('did-fail-load', event => {
    const { isMainFrame, errorCode, validatedURL } = event as LoadFailure;
    if (!isMainFrame || errorCode === GIVEN_UP) return;
    missPage(validatedURL);
  });
  view.addEventListener('render-process-gone', reviveShopPage);
  byId('shop-retry').addEventListener('click', () => loadInShop(missingUrl));
  wireButton('shop-back', view => view.canGoBack() && view.goBack());
  wireButton('shop-forward', view => view.canGoForward() && view.goForward());
  return view;
}

/** Whether the view shows nothing because its page could not be reached. */
export const isShopPageMissing = () => isPageMissing;

export function showShopWebview(visible: boolean) {
  if (!shopWebview) return;
  shopWebview.style.visibility = visible ? 'visible' : 'hidden';
  if (!visible) closeShopWindow();
  // After the controller has changed the view, the keyboard would go on in the hidden page.
  const focused = document.activeElement;
  if (!visible && focused instanceof HTMLElement && shopWebview.contains(focused)) focused.blur();
}

/** `tint` colours the strip behind the top bar. */
export function placeShopWebview(tint: string) {
  if (!shopWebview || !shopTopFill) return;
  const top = topbarOccupied();
  shopWebview.style.top = `${top}px`;
  shopWebview.style.height = `${innerHeight - top}px`;
  shopTopFill.style.height = `${top}px`;
  shopTopFill.style.background = tint;
  byId('shop-nav').style.top = `${top / zoomOf(document.body) + NAV_GAP_PX}px`;
  updateShopNav();
}

/** Loads into the view that is there, if it is. */
export const loadInShop = (url: string) => shopWebview?.setAttribute('src', url);
