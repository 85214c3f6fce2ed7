// Windows paths as texts: host and page must write the same folder or program the same way.

// The look-behind keeps a long run of separators from being tried again at each of its characters.
const TRAILING_SEPARATORS = /(?<![\\/])[\\/]+$/;

export const withoutTrailingSeparators = (path: string) => path.replace(TRAILING_SEPARATORS, '');

const lastSeparator = (path: string) => Math.max(path.lastIndexOf('\\'), path.lastIndexOf('/'));

/** A path as it is written: Explorer's "Copy as path" and many installers put it in quotes. */
export const unquotedPath = (text: string) =>
  text
    .trim()
    .replace(/^"(.*)"$/, '$1')
    .trim();

/** One spelling for one path: backslashes only, none at the end, lower case. */
export const normWinPath = (path: unknown) =>
  withoutTrailingSeparators(String(path ?? ''))
    .replaceAll('/', '\\')
    .toLowerCase();

/** The folder itself or below it, however both are written; a sibling whose name begins the same is outside. */
export function isInFolder(path: unknown, folder: unknown): boolean {
  const root = normWinPath(folder);
  return root !== '' && `${normWinPath(path)}\\`.startsWith(`${root}\\`);
}

/** The last segment, whichever slash the launcher wrote. */
export function winBase(path: string): string {
  const trimmed = withoutTrailingSeparators(path);
  return trimmed.slice(lastSeparator(trimmed) + 1);
}

/** The folder around the last segment; "" when the path has only one. */
export function winDirname(path: string): string {
  const trimmed = withoutTrailingSeparators(path);
  return trimmed.slice(0, Math.max(0, lastSeparator(trimmed)));
}

/** Fills in `%NAME%` as Windows does: names count in any case, and an unknown one stays as it is. */
export const expandEnvVars = (text: string, env: Record<string, string | undefined>) =>
  text.replace(
    /%([^%]+)%/g,
    (written, name: string) =>
      Object.entries(env).find(([key]) => key.toLowerCase() === name.toLowerCase())?.[1] ?? written,
  );
