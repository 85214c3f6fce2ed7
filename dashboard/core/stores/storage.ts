// Page storage, where everything of the user's lives. It may be full, blocked or hold anything,
// so nothing here throws.

/** For a window whose content could not be stored: it stays open, and this says why. */
export const NOT_STORED =
  "This could not be saved: the hub's storage is full. A picture by URL takes far less room than an uploaded one.";

/** Null where the engine refuses the page any storage. */
export function pageStorage(): Storage | null {
  try {
    return localStorage;
  } catch {
    return null;
  }
}

/** The text under a key; null when there is none or storage cannot be read. */
export function readText(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** The JSON value under a key; undefined when there is none or it is damaged. */
export function readJson(key: string): unknown {
  try {
    return JSON.parse(localStorage.getItem(key) ?? '');
  } catch {
    return undefined;
  }
}

/** Answers whether it was stored; a caller who must tell why not passes `failed`. */
export function writeText(key: string, text: string, failed?: (error: unknown) => void): boolean {
  try {
    localStorage.setItem(key, text);
    return true;
  } catch (error) {
    failed?.(error);
    return false;
  }
}

export const writeJson = (key: string, value: unknown, failed?: (error: unknown) => void) =>
  writeText(key, JSON.stringify(value), failed);

/** Runs a pass once in the life of a profile. One that throws or answers false runs again at the next start. */
export function once(marker: string, pass: () => unknown) {
  if (readText(marker)) return;
  try {
    if (pass() !== false) writeText(marker, '1');
  } catch {
    // no marker yet
  }
}
