/**
 * The folder below the user's application data in which the window shell keeps page storage, caches and
 * its instance lock until the host chooses another. The hub moves and deletes folders under its own names.
 */
export const DEFAULT_PROFILE = 'zolvarin-window';

/** Without this switch Chromium rations its writes of page storage, and a crash loses a minute's changes. */
export const PROMPT_STORAGE_SWITCH = 'enable-aggressive-domstorage-flushing';
