// What may be done with an app that runs: bring it to the front, or shut it down.

import type { RunningTarget } from '../../../bridge/games.ts';
import { askHost, desktop } from '../../core/desktop.ts';
import { on } from '../../core/events.ts';
import type { AppEntry } from '../../core/stores/model.ts';
import { byId } from '../../core/ui/dom.ts';
import { focusWithPad, walkMenuByKeys } from '../../core/ui/menu-focus.ts';
import { placePopup } from '../../core/ui/popup.ts';
import { toast } from '../../core/ui/toast.ts';
import { home } from '../api.ts';
import { programOf, type RunningEntry } from './running.ts';

/** Windows takes a moment to forget a program that has ended. */
const POLL_AGAIN_MS = 700;

let runMenuState: { app: AppEntry; entry: RunningEntry; anchor: HTMLElement } | null = null;

const menu = () => byId('run-menu');

export const runMenuOpen = () => runMenuState !== null;

export function openRunMenu(app: AppEntry, entry: RunningEntry, anchor: HTMLElement) {
  const isToggle = runMenuState?.anchor === anchor;
  closeRunMenu();
  if (isToggle) return;
  runMenuState = { app, entry, anchor };
  anchor.setAttribute('aria-expanded', 'true');
  menu().classList.remove('hidden');
  placePopup(menu(), anchor, { align: 'right' });
  focusWithPad(byId('rm-focus'));
}

export function closeRunMenu(refocus = false) {
  const anchor = runMenuState?.anchor;
  if (!anchor) return;
  runMenuState = null;
  anchor.setAttribute('aria-expanded', 'false');
  menu().classList.add('hidden');
  if (refocus && anchor.isConnected) focusWithPad(anchor);
}

const runMenuPayload = (app: AppEntry, { pid }: RunningEntry): RunningTarget => ({
  pid,
  exe: programOf(app),
  dir: app.installDir ?? '',
  title: app.title,
});

async function focusApp(title: string, target: RunningTarget) {
  if (!desktop?.focusRunning) return;
  const answer = await askHost('focusRunning', target);
  if (!answer?.ok) toast(`Couldn't bring ${title} to the front.`);
}

const SHUT_DOWN = new Map([
  ['shutdown', 'shut down.'],
  ['gone', 'shut down.'],
  ['closed-tray', 'closed, but it is still running in the tray.'],
]);

async function shutDownApp(title: string, target: RunningTarget) {
  if (!desktop?.closeRunning) return;
  const answer = await askHost('closeRunning', target);
  const outcome = SHUT_DOWN.get(answer?.result ?? '');
  toast(outcome ? `${title} ${outcome}` : `Couldn't shut down ${title}.`);
  if (answer) setTimeout(() => home.ask.pollRunning(), POLL_AGAIN_MS);
}

/** The menu is gone before its app acts: what it shows next may cover the hub. */
const choosing = (act: (title: string, target: RunningTarget) => void) => () => {
  if (!runMenuState) return;
  const { app, entry } = runMenuState;
  closeRunMenu();
  act(app.title, runMenuPayload(app, entry));
};

export function startRunMenu() {
  byId('rm-focus').addEventListener('click', choosing(focusApp));
  byId('rm-close').addEventListener('click', choosing(shutDownApp));
  walkMenuByKeys(menu(), () => closeRunMenu(true));
  const closeFromOutside = ({ target }: PointerEvent) => {
    const isOurs = [menu(), runMenuState?.anchor].some(part => part?.contains(target as Node));
    if (!isOurs) closeRunMenu();
  };
  addEventListener('pointerdown', closeFromOutside, { capture: true });
  // It would stay behind while its button moves away.
  addEventListener('scroll', () => closeRunMenu());
  on('viewChanged', () => closeRunMenu());
}
