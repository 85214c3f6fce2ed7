// Stands in every page of a guest view before its own scripts, and in the windows that such a page opens.
// As in Electron, the host decides on each window and program while the page waits for it.
import { type GuestWish, WISHES } from '../wire.ts';

function isGranted(wish: GuestWish): boolean {
  const call = new XMLHttpRequest();
  call.open('POST', WISHES, false);
  call.send(JSON.stringify(wish));
  return call.responseText === 'true';
}

const openWindow = window.open.bind(window);
/** Those that were opened under a name. */
const windows = new Map<string, Window | null>();

/** Whether it stays in this window, or goes to a frame or window that is there already. */
const isHere = (target: string) =>
  /^(_self|_top|_parent|)$/i.test(target) ||
  [...document.querySelectorAll('iframe')].some(({ name }) => name === target) ||
  windows.get(target)?.closed === false;

function openGranted(url: string | URL, target: string) {
  // Without tabs and address bar.
  const opened = openWindow(url, target, 'popup');
  if (target !== '_blank') windows.set(target, opened);
  return opened;
}

window.open = (url = '', name = '', features = '') => {
  const target = name || '_blank';
  if (isHere(target)) return openWindow(url, target, features);
  const isDialog = /\b(popup|width|height)\b/.test(features);
  const address = url && new URL(url, document.baseURI).href;
  return isGranted({ url: address, isDialog, hasForm: false }) ? openGranted(url, target) : null;
};

/** A link or form that leads to a new window goes into one that is opened for it, or nowhere. */
function leadOut(element: HTMLAnchorElement | HTMLFormElement, url: string, hasForm: boolean): boolean {
  if (isHere(element.target)) return true;
  if (!isGranted({ url, isDialog: false, hasForm })) return false;
  if (element.target.toLowerCase() === '_blank') element.target = `window-${windows.size + 1}`;
  openGranted('', element.target);
  return true;
}

const leadForm = (form: HTMLFormElement) => leadOut(form, form.action, form.method === 'post');

function leadLink(event: MouseEvent) {
  const link = (event.target as Element | null)?.closest?.('a');
  if (!link?.href || event.defaultPrevented) return;
  const isAside = event.ctrlKey || event.metaKey || event.shiftKey || event.button === 1;
  const mayGo = isAside
    ? isGranted({ url: link.href, isDialog: false, hasForm: false })
    : leadOut(link, link.href, false);
  if (isAside || !mayGo) event.preventDefault();
}

addEventListener('click', leadLink);
addEventListener('auxclick', leadLink);
addEventListener('submit', event => {
  if (!event.defaultPrevented && !leadForm(event.target as HTMLFormElement)) event.preventDefault();
});
const { submit } = HTMLFormElement.prototype;
HTMLFormElement.prototype.submit = function () {
  if (leadForm(this)) submit.call(this);
};

/** Links to other programs. */
(window as unknown as { navigation?: EventTarget }).navigation?.addEventListener('navigate', event => {
  const { url } = (event as unknown as NavigateEvent).destination;
  if (/^(https?|file|about|blob|data|javascript):/i.test(url)) return;
  event.preventDefault();
  isGranted({ url, isClicked: navigator.userActivation.hasBeenActive });
});

// The view itself is a frame. A window closes once the key is up: held down, it would go on in the window below.
if (window.top === window) addEventListener('keyup', ({ key }) => key === 'Escape' && close());
