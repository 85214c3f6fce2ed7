// Two optional holds that stop the moving background while nobody watches it: after a time without input,
// and while the user is at another window. Each ends only with its own cause.

import { playbackDiag } from '../../core/diag.ts';
import { on } from '../../core/events.ts';
import { settings } from '../../core/stores/settings.ts';
import { repeatWhileVisible } from '../../core/while-visible.ts';

const IDLE_SETTLE_MS = 90_000;
const TICK_MS = 500;

let idleSettleEngaged = false;
let focusSettleEngaged = false;
let lastActivity = Date.now();

function idleSettleApply(message: string) {
  document.documentElement.classList.toggle('idle-settled', idleSettleEngaged || focusSettleEngaged);
  playbackDiag('app', message);
}

/** The user is there. */
export function idleSettleWake() {
  lastActivity = Date.now();
  if (!idleSettleEngaged) return;
  idleSettleEngaged = false;
  idleSettleApply('idle CPU settle off (input received)');
}

export function focusSettleEngage() {
  if (focusSettleEngaged || !settings.lowCpuUnfocused) return;
  focusSettleEngaged = true;
  idleSettleApply('low CPU on (window lost focus)');
}

export function focusSettleRelease() {
  if (!focusSettleEngaged) return;
  focusSettleEngaged = false;
  idleSettleApply('low CPU off (window regained focus)');
}

function idleSettleTick() {
  if (!settings.lowCpuUnfocused) focusSettleRelease();
  if (!settings.idleSettle) {
    if (idleSettleEngaged) idleSettleWake();
    return;
  }
  if (idleSettleEngaged || Date.now() - lastActivity < IDLE_SETTLE_MS) return;
  idleSettleEngaged = true;
  idleSettleApply(`idle CPU settle on after ${IDLE_SETTLE_MS / 1000} seconds without input`);
}

export function startIdleSettle() {
  on('userAway', focusSettleEngage);
  on('userBack', focusSettleRelease);
  repeatWhileVisible(idleSettleTick, TICK_MS);
}
