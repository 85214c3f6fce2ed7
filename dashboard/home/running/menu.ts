// What may be done with an app that runs: bring it to the front, or shut it down.

import type { RunningTarget } from '../../../bridge/games.ts';
import { clamp } from '../../../common/clamp.ts';
import { desktopCall } from '../../core/desktop.ts';
import { on } from '../../core/events.ts';
import type { AppEntry } from '../../core/stores/model.ts';
import { byId, zoomOf } from '../../core/ui/dom.ts';
import { toast } from '../../core/ui/toast.ts';
import { pad } from '../../pad/api.ts';
import { home } from '../api.ts';
import type { RunningEntry } from './running.ts';

const EDGE_PX = 8;
const GAP_PX = 6;
/** Windows takes a moment to forget a program that has ended. */
const POLL_AGAIN_MS = 700;

let runMenuState: { app: AppEntry; entry: RunningEntry; anchor: HTMLElement } | null = null;

const menu = () => byId('run-menu');
const entries = () => [...menu().querySelectorAll('button')];
const isPadMode = () => document.documentElement.classList.contains('pad-mode');

export const runMenuOpen = () => runMenuState !== null;

/** Below the button, its right edge on the button's; above it where the window ends. */
function place(anchor: HTMLElement) {
  const at = anchor.getBoundingClientRect();
  const { width, height } = menu().getBoundingClientRect();
  const left = clamp(at.right - width, EDGE_PX, innerWidth - width - EDGE_PX);
  const below = at.bottom + GAP_PX;
  const fitsBelow = below + height <= innerHeight - EDGE_PX;
  const top = fitsBelow ? below : Math.max(EDGE_PX, at.top - height - GAP_PX);
  const zoom = zoomOf(menu());
  menu().style.left = `${left / zoom}px`;
  menu().style.top = `${top / zoom}px`;
}

export function openRunMenu(app: AppEntry, entry: RunningEntry, anchor: HTMLElement) {
  const isToggle = runMenuState?.anchor === anchor;
  closeRunMenu();
  if (isToggle) return;
  runMenuState = { app, entry, anchor };
  anchor.setAttribute('aria-expanded', 'true');
  menu().classList.remove('hidden');
  place(anchor);
  byId('rm-focus').focus({ preventScroll: true });
  if (isPadMode()) pad.ask.padFocusTo(byId('rm-focus'));
}

export function closeRunMenu(refocus = false) {
  const anchor = runMenuState?.anchor;
  if (!anchor) return;
  runMenuState = null;
  anchor.setAttribute('aria-expanded', 'false');
  menu().classList.add('hidden');
  if (!refocus || !anchor.isConnected) return;
  anchor.focus();
  if (isPadMode()) pad.ask.padFocusTo(anchor);
}

const runMenuPayload = ({ exe = '', installDir = '', title }: AppEntry, { pid }: RunningEntry): RunningTarget => ({
  pid,
  exe,
  dir: installDir,
  title,
});

async function focusApp(title: string, target: RunningTarget) {
  const asked = desktopCall('focusRunning', target);
  if (!asked) return;
  const answer = await asked.catch(() => null);
  if (!answer?.ok) toast(`Couldn't bring ${title} to the front.`);
}

const SHUT_DOWN = new Map([
  ['shutdown', 'shut down.'],
  ['gone', 'shut down.'],
  ['closed-tray', 'closed, but it is still running in the tray.'],
]);

async function shutDownApp(title: string, target: RunningTarget) {
  const asked = desktopCall('closeRunning', target);
  if (!asked) return;
  const couldNot = `Couldn't shut down ${title}.`;
  try {
    const outcome = SHUT_DOWN.get((await asked)?.result);
    toast(outcome ? `${title} ${outcome}` : couldNot);
    setTimeout(() => home.ask.pollRunning(), POLL_AGAIN_MS);
  } catch {
    toast(couldNot);
  }
}

/** The menu is gone before its app acts: what it shows next may cover the hub. */
const choosing = (act: (title: string, target: RunningTarget) => void) => () => {
  if (!runMenuState) return;
  const { app, entry } = runMenuState;
  closeRunMenu();
  act(app.title, runMenuPayload(app, entry));
};

function onKey(event: KeyboardEvent) {
  // From the button, the focus moves on to the control behind it.
  if (event.key === 'Tab') return closeRunMenu(true);
  const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
  if (!step) return;
  event.preventDefault();
  const all = entries();
  const next = all.indexOf(document.activeElement as HTMLButtonElement) + step;
  all.at(next % all.length)?.focus();
}

export function startRunMenu() {
  byId('rm-focus').addEventListener('click', choosing(focusApp));
  byId('rm-close').addEventListener('click', choosing(shutDownApp));
  menu().addEventListener('keydown', onKey);
  const closeFromOutside = ({ target }: PointerEvent) => {
    const isOurs = [menu(), runMenuState?.anchor].some(part => part?.contains(target as Node));
    if (!isOurs) closeRunMenu();
  };
  addEventListener('pointerdown', closeFromOutside, { capture: true });
  // It would stay behind while its button moves away.
  addEventListener('scroll', () => closeRunMenu());
  on('viewChanged', () => closeRunMenu());
}
