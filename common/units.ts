// Sizes and spans of time.

export const MIB = 1024 * 1024;

export const MINUTE_MS = 60_000;
export const DAY_MS = 86_400_000;

/** For example "12.5 MiB". */
export const mebibytes = (bytes: number) => `${Math.round((bytes / MIB) * 10) / 10} MiB`;
