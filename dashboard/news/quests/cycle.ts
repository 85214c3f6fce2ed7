// The day and the week that ticks belong to. Both begin at 04:00 Pacific time, the week on Monday.
import { DAY_MS } from '../../../common/units.ts';

const ROLLOVER_HOUR = 4;

let pacificClock: Intl.DateTimeFormat | undefined;

const isoDate = (ms: number) => new Date(ms).toISOString().slice(0, 10);

/** The dates of the cycle's day and of its Monday. */
export function dailiesCycleKeys(now = new Date()) {
  pacificClock ??= new Intl.DateTimeFormat('en-US', {
    timeZone: 'America/Los_Angeles',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    hourCycle: 'h23',
  });
  const parts = pacificClock.formatToParts(now);
  const read = (type: string) => Number(parts.find(part => part.type === type)?.value);
  // From here on it is calendar arithmetic, done in UTC, where every day has 24 hours.
  const day = Date.UTC(read('year'), read('month') - 1, read('day') - (read('hour') < ROLLOVER_HOUR ? 1 : 0));
  const daysSinceMonday = (new Date(day).getUTCDay() + 6) % 7;
  return { day: isoDate(day), week: isoDate(day - daysSinceMonday * DAY_MS) };
}
