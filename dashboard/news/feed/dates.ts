// The day of an announcement, from Unix seconds; "" for what is no time.

function dayWriter(locale?: string) {
  let format: Intl.DateTimeFormat | undefined;
  return (seconds = 0) => {
    const date = new Date(seconds * 1000);
    format ??= new Intl.DateTimeFormat(locale, { month: 'short', day: 'numeric', year: 'numeric' });
    return Number.isNaN(date.getTime()) ? '' : format.format(date);
  };
}

export const fmtDate = dayWriter('en-US');

/** In the system's language. */
export const wnDateStr = dayWriter();
