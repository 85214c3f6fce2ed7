// Writes dates for people.

export const FULL_DAY: Intl.DateTimeFormatOptions = { month: 'short', day: 'numeric', year: 'numeric' };

/**
 * The writer answers "" for what is no time. Without a locale it writes in the system's language.
 * It makes its format once, at first use: one for each of a thousand rows would stall a list.
 */
export function dateWriter(options: Intl.DateTimeFormatOptions, locale?: string) {
  let format: Intl.DateTimeFormat | undefined;
  return (ms: number) => {
    format ??= new Intl.DateTimeFormat(locale, options);
    return Number.isNaN(new Date(ms).getTime()) ? '' : format.format(ms);
  };
}
