// The day of an announcement, from Unix seconds; "" for what is no time.
import { dateWriter, FULL_DAY } from '../../core/ui/dates.ts';

function dayWriter(locale?: string) {
  const write = dateWriter(FULL_DAY, locale);
  return (seconds = 0) => write(seconds * 1000);
}

export const fmtDate = dayWriter('en-US');

/** In the system's language. */
export const wnDateStr = dayWriter();
