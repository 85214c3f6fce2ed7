// Sizes and spans of time.

export const MIB = 1024 * 1024;

export const MINUTE_MS = 60_000;
export const DAY_MS = 86_400_000;

/** A moment that lies ahead was noted before the PC's clock was put back, and counts as long ago. */
export const isRecent = (at: number, withinMs: number, now = Date.now()) => at <= now && now - at < withinMs;

/** For example "12.5 MiB". */
export const mebibytes = (bytes: number) => `${Math.round((bytes / MIB) * 10) / 10} MiB`;
