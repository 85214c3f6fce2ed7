// The two programs that make the Windows Setup, with the Debian package of each.
import { findProgram } from '../platform/standin/shell/find-chromium.mjs';
import { installSystemPackage } from './setup.mjs';

const TOOLS = { makensis: 'nsis', 'x86_64-w64-mingw32-gcc': 'gcc-mingw-w64-x86-64-win32' };

/** Installs them where this user may; answers what is still missing, as the end of a sentence. */
export function installPackagingTools() {
  const missing = Object.entries(TOOLS)
    .filter(([program, name]) => !findProgram([program]) && !installSystemPackage(name))
    .map(([, name]) => name);
  return missing.length ? `${missing.join(' and ')} (on Debian: "sudo apt install ${missing.join(' ')}")` : '';
}
