// Decides which running process belongs to which game or app: plain lists in, plain lists out.
//
// Many apps start through a stub and update themselves into versioned folders, so the running
// program is often not the recorded one. Such an app is a family: folders, and names that fit it.
import type { RunningApp, RunningMatch } from '../../../bridge/games.ts';
import { flatName } from '../../../bridge/names.ts';
import { normWinPath, winBase, winDirname } from '../../../bridge/paths.ts';

export interface ProcessRow {
  pid: number;
  /** "" when Windows does not tell. */
  path: string;
  /** The image name with its ending. */
  name: string;
}

/** Folders that hold many apps, so that lying in one says nothing. */
const BROAD_LAST_SEGMENTS = new Set([
  'program files',
  'program files (x86)',
  'windows',
  'users',
  'programdata',
  'appdata',
  'local',
  'roaming',
  'documents',
  'desktop',
  'downloads',
  'temp',
  'system32',
  'syswow64',
]);

/** Image names that any app may have. */
const GENERIC_EXE_NAMES = new Set([
  'update.exe',
  'updater.exe',
  'squirrel.exe',
  'setup.exe',
  'install.exe',
  'installer.exe',
  'launcher.exe',
  'app.exe',
  'client.exe',
  'game.exe',
  'helper.exe',
  'service.exe',
  'agent.exe',
  'daemon.exe',
  'tray.exe',
  'monitor.exe',
  'crashpad_handler.exe',
  'crashhandler.exe',
  'unins000.exe',
  'uninstall.exe',
  'bootstrapper.exe',
  'stub.exe',
  'host.exe',
  'conhost.exe',
  'svchost.exe',
  'runtimebroker.exe',
]);

export const isGenericExeName = (name: string) => GENERIC_EXE_NAMES.has(name.toLowerCase());

/** `app-1.0.9012`, `v2.3`, `12`, `1.2.3-beta`: a folder named after the version in it. */
export const isVersionSegment = (folder: string) => /^(?:app[-_]?|v)?\d+(?:\.\d+)*(?:[.-][a-z0-9]+)?$/i.test(folder);

function isBroadRoot(path: string) {
  const segments = path.split('\\').filter(Boolean);
  const isUserFolder = segments.length === 3 && segments[1] === 'users';
  return segments.length < 2 || isUserFolder || BROAD_LAST_SEGMENTS.has(segments.at(-1) ?? '');
}

/** The folder around a version folder, unless that one holds many apps. */
function stripVersionSegment(path: string) {
  const parent = winDirname(path);
  return parent && isVersionSegment(winBase(path)) && !isBroadRoot(parent) ? parent : path;
}

/** The folders an app's processes live under: its install folder's first, then its executable's. */
export function familyRoots(exe: string, dir: string): string[] {
  const roots = [normWinPath(dir), winDirname(normWinPath(exe))].map(stripVersionSegment);
  return [...new Set(roots.filter(root => !isBroadRoot(root)))];
}

/** The one folder that stands for the app, or "" when it has none to trust. */
export const familyRoot = (exe: string, dir: string): string => familyRoots(exe, dir)[0] ?? '';

/** File names that fit the app: its executable's, and those made of its folder's and its own name. */
export function familyNames(exe: string, root: string, title: string): Set<string> {
  const names = [winBase(normWinPath(exe)), `${winBase(root)}.exe`, `${flatName(title)}.exe`];
  return new Set(names.filter(name => name && name !== '.exe'));
}

/** Every folder above a program, so that a look-up replaces a walk through the whole library. */
function foldersAbove(path: string) {
  const folders: string[] = [];
  for (let end = path.lastIndexOf('\\'); end > 0; end = path.lastIndexOf('\\', end - 1))
    folders.push(path.slice(0, end));
  return folders;
}

interface Candidate {
  key: string;
  /** Its place in the library's own order, which decides between several. */
  order: number;
}

const earliest = (candidates: (Candidate | undefined)[]) =>
  candidates.filter(candidate => candidate !== undefined).sort((one, other) => one.order - other.order)[0];

const addFirst = <Value>(map: Map<string, Value>, key: string, value: Value) => {
  if (!map.has(key)) map.set(key, value);
};

// No Windows path holds this character.
const placeOf = (folder: string, name: string) => `${folder}|${name}`;

/** Every app that may match by family: by folder and file name together, and by file name alone. */
function readFamilies(apps: readonly (RunningApp | null)[]) {
  const byPlace = new Map<string, Candidate>();
  const byName = new Map<string, string>();
  for (const [order, app] of apps.entries()) {
    const key = normWinPath(app?.exe);
    if (!app || !key) continue;
    const roots = familyRoots(app.exe, app.dir);
    for (const name of new Set(roots.flatMap(root => [...familyNames(app.exe, root, app.title)]))) {
      addFirst(byName, name, key);
      for (const root of roots) addFirst(byPlace, placeOf(root, name), { key, order });
    }
  }
  return { byPlace, byName };
}

/** Executables and folders come normalised. Each process matches at most once, by the strongest rule that fits. */
export function matchWinProcs(
  processes: readonly ProcessRow[],
  exes: ReadonlySet<string>,
  dirs: readonly string[],
  apps: readonly (RunningApp | null)[],
): RunningMatch[] {
  const families = readFamilies(apps);
  const installFolders = new Map<string, Candidate>();
  for (const [order, dir] of dirs.entries()) addFirst(installFolders, dir, { key: dir, order });
  const exeByName = new Map<string, string>();
  for (const exe of exes) if (!isGenericExeName(winBase(exe))) addFirst(exeByName, winBase(exe), exe);

  function matchPath(path: string): Omit<RunningMatch, 'pid'> | undefined {
    if (exes.has(path)) return { key: path, kind: 'exe' };
    const folders = foldersAbove(path);
    const dir = earliest(folders.map(folder => installFolders.get(folder)));
    if (dir) return { key: dir.key, kind: 'dir' };
    const family = earliest(folders.map(folder => families.byPlace.get(placeOf(folder, winBase(path)))));
    return family && { key: family.key, kind: 'family' };
  }

  function matchName(name: string): Omit<RunningMatch, 'pid'> | undefined {
    if (isGenericExeName(name)) return undefined;
    const key = exeByName.get(name) ?? families.byName.get(name);
    return key ? { key, kind: 'name' } : undefined;
  }

  return processes.flatMap(({ pid, path, name }) => {
    const program = normWinPath(path);
    const match = program ? matchPath(program) : matchName(winBase(normWinPath(name)));
    return match ? [{ ...match, pid }] : [];
  });
}
