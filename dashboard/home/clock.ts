// The clock in the top bar. A click switches between the 12-hour and the 24-hour form.

import { twoDigits } from '../../common/stamp.ts';
import { ensureAudio } from '../core/sound/sounds.ts';
import { readText, writeText } from '../core/stores/storage.ts';
import { byId, el } from '../core/ui/dom.ts';

const CLOCK_24H_KEY = 'zolvarin-clock-24h-v1';
const TICK_MS = 10_000;

let clock24h = false;

/** "13:07" in the 24-hour form, "1:07" and "PM" in the 12-hour form. */
function clockParts(now: Date, in24h: boolean): [time: string, period?: string] {
  const hours = now.getHours();
  const minutes = twoDigits(now.getMinutes());
  if (in24h) return [`${twoDigits(hours)}:${minutes}`];
  return [`${hours % 12 || 12}:${minutes}`, hours < 12 ? 'AM' : 'PM'];
}

function tickClock() {
  const [time, period] = clockParts(new Date(), clock24h);
  const clock = byId('clock');
  if (clock.textContent === (period ? `${time} ${period}` : time)) return;
  clock.replaceChildren(time, ...(period ? [' ', el('small', {}, period)] : []));
  // Its name says what a click does, and would hide the time from screen readers.
  clock.ariaDescription = clock.textContent;
}

function switchForm() {
  ensureAudio();
  clock24h = !clock24h;
  writeText(CLOCK_24H_KEY, clock24h ? '1' : '0');
  tickClock();
}

export function startClock() {
  clock24h = readText(CLOCK_24H_KEY) === '1';
  byId('clock').addEventListener('click', switchForm);
  tickClock();
  setInterval(tickClock, TICK_MS);
}
