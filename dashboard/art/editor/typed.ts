// Reads what the user typed into the editor's details.
// Each answers the text to store: null for an empty field, undefined for one that holds nothing usable.
import { hostOf, isWebAddress } from '../../../common/urls.ts';

/** One comma counts as a decimal point unless just three digits follow, as in "1,204". */
const DECIMAL_COMMA = /^[^,]*,(?!\d{3}(?!\d))[^,]*$/;

export function typedHours(typed: string): string | null | undefined {
  const isDecimal = DECIMAL_COMMA.test(typed);
  const text = (isDecimal ? typed.replaceAll('.', '').replace(',', '.') : typed.replaceAll(',', '')).trim();
  if (!text) return null;
  const hours = Number.parseFloat(text);
  return Number.isFinite(hours) && hours >= 0 ? `${hours} hrs` : undefined;
}

/** People leave "https://" out, and the browser's address bar does too. */
export function typedWebAddress(typed: string): string | null | undefined {
  const text = typed.trim();
  if (!text || isWebAddress(text)) return text || null;
  const url = `https://${text}`;
  return hostOf(url).includes('.') ? url : undefined;
}
