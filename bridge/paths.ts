// Windows paths as keys: host and page must write the same folder or program the same way.

/** One spelling for one path: backslashes only, none at the end, lower case. */
export const normWinPath = (path: unknown) =>
  String(path ?? '')
    .replaceAll('/', '\\')
    .replace(/\\+$/, '')
    .toLowerCase();
