// Decides which running process belongs to which game or app: plain lists in, plain lists out.
//
// Many apps start through a stub and update themselves into versioned folders, so the running
// program is often not the recorded one. Such an app is a family: folders, and names that fit it.
import type { RunningApp, RunningMatch } from '../../../bridge/games.ts';
import { flatName } from '../../../common/names.ts';
import { isInFolder, normWinPath } from '../../../common/paths.ts';
import { LAUNCHERS } from '../launch/catalog.ts';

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
  'games',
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

const isGenericExeName = (name: string) => GENERIC_EXE_NAMES.has(name.toLowerCase());

/** `app-1.0.9012`, `v2.3`, `12`, `1.2.3-beta`: a folder named after the version in it. */
export const isVersionSegment = (folder: string) => /^(?:app[-_]?|v)?\d+(?:\.\d+)*(?:[.-][a-z0-9]+)?$/i.test(folder);

// From here on every path is normalised, so that a whole library is read with plain text steps.

const baseName = (path: string) => path.slice(path.lastIndexOf('\\') + 1);
const dirName = (path: string) => path.slice(0, Math.max(0, path.lastIndexOf('\\')));

const isDriveOrLess = (path: string) => /^\\*[^\\]*$/.test(path);
const isUserFolder = (path: string) => /^\\*[^\\]+\\users\\[^\\]+$/.test(path);
const isBroadRoot = (path: string) =>
  BROAD_LAST_SEGMENTS.has(baseName(path)) || isDriveOrLess(path) || isUserFolder(path);

/** The folder around a version folder, unless that one holds many apps. */
function stripVersionSegment(path: string) {
  if (!isVersionSegment(baseName(path))) return path;
  const parent = dirName(path);
  return isBroadRoot(parent) ? path : parent;
}

/** The folders an app's processes live under: its install folder's first, then its executable's. */
export function familyRoots(exe: string, dir: string): string[] {
  const roots = [dir, dirName(exe)].map(stripVersionSegment).filter(root => !isBroadRoot(root));
  return roots[0] === roots[1] ? roots.slice(1) : roots;
}

/** The one folder that stands for the app, or "" when it has none to trust. */
export const familyRoot = (exe: string, dir: string): string => familyRoots(exe, dir)[0] ?? '';

/** The launchers that start by one program and run as another. */
const RUNS_AS = new Map(LAUNCHERS.map(({ exeName, runsAs = '' }) => [exeName.toLowerCase(), runsAs]));

/** File names that fit the app: its executable's, and those made of its folder's and its own name. */
export function familyNames(exe: string, root: string, title: string): string[] {
  const program = baseName(exe);
  const names = [program, RUNS_AS.get(program) ?? '', `${baseName(root)}.exe`, `${flatName(title)}.exe`];
  return names.filter(name => name && name !== '.exe');
}

/** Every folder above a program, so that a look-up replaces a walk through the whole library. */
function foldersAbove(path: string) {
  const folders: string[] = [];
  for (let end = path.lastIndexOf('\\'); end > 0; end = path.lastIndexOf('\\', end - 1))
    folders.push(path.slice(0, end));
  return folders;
}

const LAUNCHER_PROGRAMS = new Set(
  LAUNCHERS.flatMap(({ exeName, runsAs = '' }) => [exeName, runsAs])
    .map(name => name.toLowerCase())
    .filter(name => name && !isGenericExeName(name)),
);

/** The folders that belong to one game. Where other games lie too, or a launcher runs, lying there says nothing. */
function ownFolders(dirs: readonly string[], programs: readonly Pick<ProcessRow, 'path' | 'name'>[]) {
  const launchers = programs.filter(({ name }) => LAUNCHER_PROGRAMS.has(name)).map(({ path }) => dirName(path));
  const shared = new Set([...dirs, ...launchers].flatMap(foldersAbove));
  return new Set(dirs.filter(dir => !shared.has(dir) && !isBroadRoot(dir)));
}

interface Family {
  key: string;
  roots: string[];
  names: string[];
}

/** The apps that may match by family: few, since one of their names must be running. */
function readFamilies(apps: readonly (RunningApp | null)[], running: ReadonlySet<string>): Family[] {
  return apps.flatMap(app => {
    const key = normWinPath(app?.exe);
    if (!app || !key) return [];
    const roots = familyRoots(key, normWinPath(app.dir));
    const names = roots.flatMap(root => familyNames(key, root, app.title));
    return names.some(name => running.has(name)) ? [{ key, roots, names }] : [];
  });
}

/** Executables and folders come normalised. Each process matches at most once, by the strongest rule that fits. */
export function matchWinProcs(
  processes: readonly ProcessRow[],
  exes: ReadonlySet<string>,
  dirs: readonly string[],
  apps: readonly (RunningApp | null)[],
): RunningMatch[] {
  const programs = processes.map(({ pid, path, name }) => {
    const program = normWinPath(path);
    return { pid, path: program, name: baseName(program || normWinPath(name)) };
  });
  const running = new Set(programs.map(({ name }) => name));
  const families = readFamilies(apps, running);
  const known = [...exes].filter(exe => running.has(baseName(exe)));
  const folders = ownFolders(dirs, programs);

  function matchPath(path: string, name: string): Omit<RunningMatch, 'pid'> | undefined {
    if (exes.has(path)) return { key: path, kind: 'exe' };
    const dir = foldersAbove(path).find(folder => folders.has(folder));
    if (dir) return { key: dir, kind: 'dir' };
    const isUnder = (root: string) => isInFolder(path, root);
    const family = families.find(({ roots, names }) => names.includes(name) && roots.some(isUnder));
    return family && { key: family.key, kind: 'family' };
  }

  function matchName(name: string): Omit<RunningMatch, 'pid'> | undefined {
    if (!name || isGenericExeName(name)) return undefined;
    const key = known.find(exe => baseName(exe) === name) ?? families.find(({ names }) => names.includes(name))?.key;
    return key ? { key, kind: 'name' } : undefined;
  }

  return programs.flatMap(({ pid, path, name }) => {
    const match = path ? matchPath(path, name) : matchName(name);
    return match ? [{ ...match, pid }] : [];
  });
}
