// A menu of pills that drops from the top bar: the shops, the launchers.
import { ensureAudio, sndFocus } from '../sound/sounds.ts';
import { byId, zoomOf } from './dom.ts';
import { pressBeganIn } from './scrim.ts';

const GAP_PX = 10;

interface BarMenuParts {
  menuId: string;
  buttonId: string;
  /** Runs just before the menu shows. */
  onOpen(): void;
  /** For a menu of several rows. */
  columns?: number;
}

export function createBarMenu({ menuId, buttonId, onOpen, columns = 0 }: BarMenuParts) {
  const menu = () => byId(menuId);
  const button = () => byId(buttonId);
  const items = () => [...menu().querySelectorAll<HTMLElement>('.shop-item:not(.hidden)')];

  let isOpen = false;

  function show(open: boolean) {
    isOpen = open;
    menu().classList.toggle('open', open);
    button().setAttribute('aria-expanded', String(open));
  }

  function position() {
    const bar = document.querySelector('.topbar');
    if (bar) menu().style.top = `${(bar.getBoundingClientRect().bottom + GAP_PX) / zoomOf(menu())}px`;
  }

  function close() {
    if (!isOpen) return;
    // The keyboard goes on from where it opened the menu.
    if (menu().contains(document.activeElement)) button().focus();
    show(false);
  }

  function toggle(event: MouseEvent) {
    event.stopPropagation();
    if (isOpen) return close();
    ensureAudio();
    sndFocus();
    onOpen();
    position();
    show(true);
    const isByKeyboard = event.detail === 0;
    if (isByKeyboard) items()[0]?.focus();
  }

  function moveFocus(event: KeyboardEvent) {
    const step = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns }[event.key];
    if (!step) return;
    event.preventDefault();
    const all = items();
    const next = all.indexOf(document.activeElement as HTMLElement) + step;
    all.at(next % all.length)?.focus();
  }

  /** Also for clicks that end elsewhere than they began, and before what was clicked acts. */
  function closeFromOutside(event: MouseEvent) {
    const isOurs = [menu(), button()].some(part => part.contains(event.target as Node) || pressBeganIn(part));
    if (!isOurs) close();
  }

  function start() {
    button().addEventListener('click', toggle);
    menu().addEventListener('keydown', moveFocus);
    document.addEventListener('click', closeFromOutside, { capture: true });
    // A click on a shown store never reaches this page, but takes the focus away from it.
    addEventListener('blur', close);
  }

  return { isOpen: () => isOpen, position, close, start };
}
