// Path rules for texts that may come from Windows or from the machine itself:
// a text that starts with a drive letter or holds a backslash follows Windows' rules.
import { posix, win32 } from 'node:path';

export const isWindowsPath = (path: string) => /^[a-z]:/i.test(path) || path.includes('\\');

const rulesFor = (path: string) => (isWindowsPath(path) ? win32 : posix);

export const joinPath = (folder: string, ...parts: string[]) => rulesFor(folder).join(folder, ...parts);
export const parentPath = (path: string) => rulesFor(path).dirname(path);
export const baseName = (path: string, ending?: string) => rulesFor(path).basename(path, ending);
export const absolutePath = (path: string) => rulesFor(path).resolve(path);
