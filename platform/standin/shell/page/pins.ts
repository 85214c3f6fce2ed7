// Lets the page's scripts load `pinasset:` addresses: pictures and videos do so by themselves,
// scripted requests would be refused before the stand-in sees them.
import { PINS } from '../wire.ts';

const PIN_SCHEME = 'pinasset://';

const toPins = (url: string) => (url.toLowerCase().startsWith(PIN_SCHEME) ? PINS + url.slice(PIN_SCHEME.length) : url);
const fromPins = (url: string) => (url.startsWith(PINS) ? PIN_SCHEME + url.slice(PINS.length) : url);

/** The page always sees the address it asked for; a player resolves relative names against it. */
function showTrueAddress(prototype: object, property: string) {
  const own = Object.getOwnPropertyDescriptor(prototype, property);
  if (!own?.get) return;
  const { get } = own;
  Object.defineProperty(prototype, property, {
    ...own,
    get() {
      return fromPins(get.call(this));
    },
  });
}

export function openPins() {
  const { fetch } = window;
  window.fetch = (target, options) => fetch(target instanceof Request ? target : toPins(String(target)), options);

  const { open } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.open = function (
    this: XMLHttpRequest,
    method: string,
    url: string | URL,
    ...more: unknown[]
  ) {
    return (open as (...args: unknown[]) => void).call(this, method, toPins(String(url)), ...more);
  };
  showTrueAddress(XMLHttpRequest.prototype, 'responseURL');
  showTrueAddress(Response.prototype, 'url');
}
