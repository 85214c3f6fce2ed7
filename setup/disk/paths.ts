// Compares paths as the file system does.
import { normWinPath, withoutTrailingSeparators } from '../../common/paths.ts';
import { absolutePath, baseName, isWindowsPath } from '../../platform/paths.ts';

/** Whether two texts name the same folder or file on Windows; an empty one names nothing. */
export function samePath(one: string, other: string) {
  return Boolean(one && other) && normWinPath(absolutePath(one)) === normWinPath(absolutePath(other));
}

export const isNamed = (path: string, name: string) => baseName(path).toLowerCase() === name.toLowerCase();

export function normalizeDeletePath(path: string): string {
  const absolute = absolutePath(path);
  const plain = withoutTrailingSeparators(absolute).replaceAll('\\', '/');
  return isWindowsPath(absolute) ? plain.toLowerCase() : plain;
}

/** Strictly below: neither the folder itself nor a sibling whose name begins the same. */
export const liesInside = (path: string, folder: string) =>
  normalizeDeletePath(path).startsWith(`${normalizeDeletePath(folder)}/`);

export const isOrLiesInside = (path: string, folder: string) =>
  normalizeDeletePath(path) === normalizeDeletePath(folder) || liesInside(path, folder);
