// The sentence about where a scan looked, which ends its summary.

// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must not show
const UNPRINTABLE = /[\u0000-\u001f\u007f-\u009f\ufffd\u200b-\u200f\ufeff]/g;

/** Names and markers come from disk and may hold any byte. */
const sanitizeDiagText = (text: unknown) => String(text ?? '').replace(UNPRINTABLE, '');

export const scanFinished = (detail: string) => ` Diagnostics: scan finished (${detail}).`;

export const NO_DIAGNOSTICS = scanFinished('no diagnostics were returned');

/** "" when every part is. */
export function diagnosticsSentence(parts: string[]): string {
  const text = parts.filter(Boolean).join(' ');
  return text && sanitizeDiagText(` Diagnostics: ${text}`);
}

/** The items between a lead and an end; "" when there are none. */
export const listed = (lead: string, items: string[] | undefined, { end = '.', between = ', ' } = {}) =>
  items?.length ? `${lead}${items.join(between)}${end}` : '';
