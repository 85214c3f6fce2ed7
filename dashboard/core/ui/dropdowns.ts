// The page's choice lists. A native list cannot be styled or worked with the controller, so each select keeps
// its value, its events and its watchers, while a button and a menu of our own stand in for it.

import { exposeHooks } from '../hooks.ts';
import { el, zoomOf } from './dom.ts';
import { icon } from './icons.ts';
import { focusWithPad } from './menu-focus.ts';
import { placePopup } from './popup.ts';
import { openWindowAround } from './windows.ts';

export interface DropdownRecord {
  select: HTMLSelectElement;
  wrap: HTMLElement;
  btn: HTMLButtonElement;
  menu: HTMLElement;
  labelEl: HTMLElement;
}

/** The selects of the page's own markup. */
const AT_START = [
  'lib-f-status',
  'lib-f-pinned',
  'lib-f-rating',
  'lib-f-platform',
  'lib-f-collection',
  'lib-sort',
  'deals-sort',
  'apps-sort',
  'set-theme',
  'set-cardtheme',
  'set-screensaver-minutes',
  'ed-platform',
  'dt-coll-select',
  'ag-platform',
];

const GAP_PX = 6;

const ddRecs = new WeakMap<HTMLSelectElement, DropdownRecord>();
const ddById = new Map<string, DropdownRecord>();
let ddOpenRec: DropdownRecord | null = null;
let menuCount = 0;

/** Menus open here, above every panel. */
const ddLayer = el('div', { id: 'dd-layer' });

// ---- what shows

const optionButtons = ({ menu }: DropdownRecord) => [...menu.children] as HTMLButtonElement[];

function ddSyncLabel(rec: DropdownRecord) {
  const { select, wrap, btn, labelEl } = rec;
  labelEl.textContent = select.selectedOptions[0]?.text ?? '';
  btn.disabled = select.disabled;
  wrap.classList.toggle('hidden', select.classList.contains('hidden'));
  for (const [index, option] of optionButtons(rec).entries()) {
    option.classList.toggle('on', index === select.selectedIndex);
    option.setAttribute('aria-selected', String(index === select.selectedIndex));
  }
}

function ddBuildOptions(rec: DropdownRecord) {
  const options = [...rec.select.options].map((option, index) =>
    el(
      'button',
      {
        type: 'button',
        className: 'dd-opt',
        role: 'option',
        tabIndex: -1,
        disabled: option.disabled,
        onclick: () => ddPick(rec, index, true),
      },
      icon('check'),
      option.text,
    ),
  );
  rec.menu.replaceChildren(...options);
  ddSyncLabel(rec);
}

/** For code that sets a value; the user's own choice also fires the select's events. */
export function ddSetValue(select: HTMLSelectElement | null, value: string) {
  if (!select) return;
  select.value = value;
  ddSyncSelect(select);
}

function ddSyncSelect(select: HTMLSelectElement | null) {
  const rec = select && ddRecs.get(select);
  if (rec) ddSyncLabel(rec);
}

// ---- opening and closing

/** An open window takes the menu in, so that the controller, which stays inside that window, finds the options. */
const ddHostFor = ({ wrap }: DropdownRecord): HTMLElement => openWindowAround(wrap) ?? ddLayer;

function ddOpen(rec: DropdownRecord | null | undefined, focusOpt = false) {
  if (!rec || rec.btn.disabled) return;
  ddCloseAll();
  ddBuildOptions(rec);
  ddHostFor(rec).append(rec.menu);
  rec.menu.classList.remove('hidden');
  rec.btn.setAttribute('aria-expanded', 'true');
  ddOpenRec = rec;
  place(rec);
  const options = optionButtons(rec);
  if (focusOpt) (options[rec.select.selectedIndex] ?? options[0])?.focus({ preventScroll: true });
}

function place({ btn, menu, wrap }: DropdownRecord) {
  menu.style.minWidth = `${btn.getBoundingClientRect().width / zoomOf(menu)}px`;
  placePopup(menu, btn, { align: wrap.closest('.set-ctl') ? 'right' : 'left', gapPx: GAP_PX });
}

export function ddClose(rec: DropdownRecord | null, refocus = false) {
  if (!rec) return;
  const { btn, menu, wrap } = rec;
  menu.classList.add('hidden');
  btn.setAttribute('aria-expanded', 'false');
  if (ddOpenRec === rec) ddOpenRec = null;
  menu.removeAttribute('style');
  if (menu.parentElement !== wrap) wrap.append(menu);
  if (refocus) focusWithPad(btn);
}

export const ddCloseAll = () => ddClose(ddOpenRec);

export const ddIsOpen = () => ddOpenRec !== null;

function toggle(rec: DropdownRecord, focusOpt = false) {
  if (ddOpenRec === rec) ddClose(rec);
  else ddOpen(rec, focusOpt);
}

function ddPick(rec: DropdownRecord, index: number, focusBtn: boolean) {
  const { select } = rec;
  const option = select.options[index];
  if (option?.disabled) return;
  const isNew = option !== undefined && index !== select.selectedIndex;
  if (isNew) {
    select.selectedIndex = index;
    ddSyncLabel(rec);
  }
  ddClose(rec, focusBtn);
  if (!isNew) return;
  select.dispatchEvent(new Event('input', { bubbles: true }));
  select.dispatchEvent(new Event('change', { bubbles: true }));
}

// ---- one dropdown

function onButtonKey(rec: DropdownRecord, event: KeyboardEvent) {
  if (!['Enter', ' ', 'ArrowDown', 'ArrowUp'].includes(event.key)) return;
  event.preventDefault();
  event.stopPropagation();
  toggle(rec, true);
}

function onMenuKey(rec: DropdownRecord, event: KeyboardEvent) {
  // From the button, the focus moves on to the control behind it.
  if (event.key === 'Tab') return ddClose(rec, true);
  const options = optionButtons(rec).filter(option => !option.disabled);
  const at = options.indexOf(document.activeElement as HTMLButtonElement);
  const last = options.length - 1;
  const next = { ArrowDown: Math.min(at + 1, last), ArrowUp: Math.max(at - 1, 0), Home: 0, End: last }[event.key];
  // Enter and Space press the focused option; the page's own keys must not act on them too.
  event.stopPropagation();
  if (next === undefined) return;
  event.preventDefault();
  options[next]?.focus({ preventScroll: true });
  options[next]?.scrollIntoView({ block: 'nearest' });
}

/** Answers null when there is nothing to do. */
export function ddAttach(select: HTMLSelectElement | null): DropdownRecord | null {
  if (!select || ddRecs.has(select)) return null;
  const looks = [...select.classList].filter(name => name !== 'hidden');
  const label = select.getAttribute('aria-label');
  const labelEl = el('span', { className: 'dd-label' });
  const menuId = `dd-menu-${++menuCount}`;
  const btn = el(
    'button',
    {
      type: 'button',
      className: ['dd-btn', ...looks].join(' '),
      role: 'combobox',
      'aria-haspopup': 'listbox',
      'aria-expanded': 'false',
      'aria-controls': menuId,
      'aria-label': label,
    },
    labelEl,
    icon('down'),
  );
  const menu = el('div', { id: menuId, className: 'dd-menu glass hidden', role: 'listbox', 'aria-label': label });
  const wrap = el('span', { className: 'dd-wrap' }, btn, menu);
  const rec: DropdownRecord = { select, wrap, btn, menu, labelEl };

  select.after(wrap);
  select.classList.add('dd-native');
  select.tabIndex = -1;
  select.setAttribute('aria-hidden', 'true');
  ddRecs.set(select, rec);
  if (select.id) ddById.set(select.id, rec);

  // A surrounding label would hand the focus to the hidden select.
  btn.addEventListener('pointerdown', event => {
    event.preventDefault();
    if (document.activeElement !== btn) btn.focus({ preventScroll: true });
  });
  btn.addEventListener('click', event => {
    event.preventDefault();
    event.stopPropagation();
    toggle(rec);
  });
  btn.addEventListener('keydown', event => onButtonKey(rec, event));
  menu.addEventListener('pointerdown', event => event.preventDefault());
  menu.addEventListener('keydown', event => onMenuKey(rec, event));
  select.closest('label')?.addEventListener('click', event => {
    if (wrap.contains(event.target as Node)) return;
    event.preventDefault();
    toggle(rec);
  });

  new MutationObserver(() => ddBuildOptions(rec)).observe(select, { childList: true });
  new MutationObserver(() => ddSyncLabel(rec)).observe(select, { attributeFilter: ['class', 'disabled'] });
  ddBuildOptions(rec);
  return rec;
}

// ---- the whole page

function isInOpen(target: EventTarget | null) {
  if (!ddOpenRec || !(target instanceof Node)) return false;
  const { select, wrap, menu } = ddOpenRec;
  return (select.closest('label') ?? wrap).contains(target) || menu.contains(target);
}

function closeByEscape(event: KeyboardEvent) {
  if (event.key !== 'Escape' || !ddOpenRec) return;
  event.preventDefault();
  event.stopPropagation();
  ddClose(ddOpenRec, true);
}

const testHook = {
  ids: () => [...ddById.keys()],
  rec(id: string) {
    const rec = ddById.get(id);
    if (!rec) return null;
    return {
      value: rec.select.value,
      label: rec.labelEl.textContent,
      open: rec === ddOpenRec,
      options: [...rec.select.options].map(option => option.text),
      btnDisabled: rec.btn.disabled,
      wrapHidden: rec.wrap.classList.contains('hidden'),
    };
  },
  setValue: (id: string, value: string) => ddSetValue(ddById.get(id)?.select ?? null, value),
  open: (id: string) => ddOpen(ddById.get(id)),
  closeAll: ddCloseAll,
  attach: (select: HTMLSelectElement) => ddAttach(select) !== null,
};

export function startDropdowns() {
  document.body.append(ddLayer);
  const capture = { capture: true };
  addEventListener('pointerdown', event => !isInOpen(event.target) && ddCloseAll(), capture);
  addEventListener('scroll', event => !ddOpenRec?.menu.contains(event.target as Node) && ddCloseAll(), capture);
  addEventListener('resize', ddCloseAll);
  // Before the page's own Escape, which would also step back.
  addEventListener('keydown', closeByEscape, capture);
  for (const id of AT_START) ddAttach(document.getElementById(id) as HTMLSelectElement | null);
  exposeHooks({ __ddTest: testHook });
}
