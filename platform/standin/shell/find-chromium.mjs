// Where the system's Chromium is. Plain JavaScript: the set-up asks before anything is built.
import { accessSync, constants, statSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
const MAC_PROGRAMS = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
];

const WINDOWS_PROGRAMS = ['ProgramFiles(x86)', 'ProgramFiles', 'LOCALAPPDATA']
  .flatMap(name => process.env[name] ?? [])
  .flatMap(folder =>
    ['Microsoft/Edge/Application/msedge.exe', 'Google/Chrome/Application/chrome.exe'].map(file => join(folder, file)),
  );

/** @param {string} file */
function isProgram(file) {
  try {
    accessSync(file, constants.X_OK);
    return statSync(file).isFile();
  } catch {
    return false;
  }
}

/**
 * The first of these programs that the search path knows, else null.
 * @param {string[]} names
 * @returns {string | null}
 */
export function findProgram(names) {
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  return folders.flatMap(folder => names.map(name => join(folder, name))).find(isProgram) ?? null;
}

export const findChromium = () => findProgram(NAMES) ?? [...MAC_PROGRAMS, ...WINDOWS_PROGRAMS].find(isProgram) ?? null;

/** Chromium draws parts of its own window as web pages. Nobody sees them here, and they cost more than the hub's start. */
export const UNSEEN_FEATURES =
  'WebUIOmniboxPopup,WebUIOmniboxAimPopup,WebUIOmniboxFullPopup,InitialWebUI,PreloadTopChromeWebUI,WebUIReloadButton';
