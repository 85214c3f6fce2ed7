// Store apps: one folder per package, named by its identity.
import type { AppRecord } from '../../../bridge/games.ts';
import type { StoreAppDiagnostics } from '../../../bridge/scans.ts';
import { agExeBaseName, flatName, nameIdentity, titleCaseName } from '../../../common/names.ts';
import { joinPath } from '../../../platform/paths.ts';
import { findAppExe } from '../pc/executables.ts';
import { folderAt, type Machine } from '../pc/machine.ts';
import { programFiles } from '../pc/system-folders.ts';
import { leaveOut } from './left-out.ts';

/** By package identity. */
const STORE_APP_NAMES: ReadonlyMap<string, string> = new Map([
  ['microsoft.windowscommunicationsapps', 'Windows Mail'],
  ['microsoft.zunemusic', 'Windows Media Player'],
  ['microsoft.zunevideo', 'Movies & TV'],
  ['microsoft.windows.photos', 'Photos'],
  ['microsoft.windowsstore', 'Microsoft Store'],
  ['microsoft.windowscalculator', 'Calculator'],
  ['microsoft.windowsalarms', 'Clock'],
  ['microsoft.windowsmaps', 'Maps'],
  ['microsoft.xboxapp', 'Xbox'],
  ['microsoft.gamingapp', 'Xbox'],
  ['microsoft.microsoftstickynotes', 'Sticky Notes'],
  ['microsoft.paint', 'Paint'],
  ['microsoft.windowsnotepad', 'Notepad'],
  ['microsoft.screensketch', 'Snipping Tool'],
  ['microsoft.windows.camera', 'Camera'],
]);

const capitalized = (word: string) => word.charAt(0).toUpperCase() + word.slice(1);

/** The display name of the package that owns a folder; "" when its identity says nothing. */
function storeAppName(dir: string, exeBase: string): string {
  const segments = dir.split(/[\\/]+/).filter(Boolean);
  const store = segments.findIndex(segment => segment.toLowerCase() === 'windowsapps');
  const [identity = ''] = (store < 0 ? '' : (segments[store + 1] ?? '')).toLowerCase().split('_', 1);
  // Mail and calendar come in one package.
  if (identity === 'microsoft.windowscommunicationsapps' && flatName(exeBase).includes('calendar'))
    return 'Windows Calendar';
  const words = identity.split('.').filter(word => word && word !== 'microsoft' && word !== 'windows');
  return STORE_APP_NAMES.get(identity) ?? words.map(capitalized).join(' ');
}

export function scanStoreApps(machine: Machine): { apps: AppRecord[]; diagnostics: StoreAppDiagnostics } {
  const dir = joinPath(programFiles(machine.env), 'WindowsApps');
  const store = folderAt(machine, dir);
  const packages = store.folders();
  const diagnostics: StoreAppDiagnostics = {
    dir,
    dirsSeen: packages.length,
    filtered: {},
    filteredNames: {},
    unreadable: store.problem() !== '',
    unreadableError: store.problem(),
  };
  const apps = new Map<string, AppRecord>();
  for (const folder of packages) {
    const exe = findAppExe(folder, folder.name);
    const name = storeAppName(folder.path, agExeBaseName(exe)) || titleCaseName(folder.name.replace(/_.*$/, ''));
    if (!exe) leaveOut(diagnostics, 'noExe', folder.name);
    else if (!name) leaveOut(diagnostics, 'noName', folder.name);
    else if (apps.has(nameIdentity(name))) leaveOut(diagnostics, 'duplicate', name);
    else apps.set(nameIdentity(name), { name, installDir: folder.path, exe, source: 'store-app' });
  }
  return { apps: [...apps.values()], diagnostics };
}
