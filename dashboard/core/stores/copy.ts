// What page storage needs of the host: a copy, from which a lost storage comes back, and a look at the drive.
import { askHost, desktopCall } from '../desktop.ts';

let isCopied = false;

export function copyAll(entries: Record<string, string>) {
  isCopied = true;
  void askHost('copyStorage', entries, true);
}

/** Null for what was removed. */
export function copyChange(key: string, text: string | null) {
  if (isCopied) void askHost('copyStorage', { [key]: text });
}

export const isDriveFull = () => desktopCall('isDriveFull') === true;
