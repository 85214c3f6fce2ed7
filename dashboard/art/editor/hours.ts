// Reads the hours that the user typed into the editor.

/** The text to store: null for an empty field, undefined for one that holds no usable number. */
export function typedHours(typed: string): string | null | undefined {
  const text = typed.trim().replaceAll(',', '');
  if (!text) return null;
  const hours = Number.parseFloat(text);
  return Number.isFinite(hours) && hours >= 0 ? `${hours} hrs` : undefined;
}
