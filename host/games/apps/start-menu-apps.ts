// Applications that have a shortcut in the Start Menu.
import type { AppRecord } from '../../../bridge/games.ts';
import type { StartMenuAppDiagnostics } from '../../../bridge/scans.ts';
import { nameIdentity, titleCaseName } from '../../../common/names.ts';
import { winBase, winDirname } from '../../../common/paths.ts';
import { joinPath } from '../../../platform/paths.ts';
import { isAppExeSkipped } from '../executables.ts';
import { folderAt, type Machine, readBytes } from '../machine.ts';
import { isGenericUtilityApp } from './filters.ts';
import { leaveOut } from './left-out.ts';
import { parseLnkTarget } from './shortcut.ts';

const DEEPEST = 3;

export function scanStartMenuApps(machine: Machine): { apps: AppRecord[]; diagnostics: StartMenuAppDiagnostics } {
  const { ProgramData, APPDATA } = machine.env;
  const dirsChecked = [ProgramData || 'C:\\ProgramData', ...(APPDATA ? [APPDATA] : [])].map(home =>
    joinPath(home, 'Microsoft', 'Windows', 'Start Menu', 'Programs'),
  );
  const diagnostics: StartMenuAppDiagnostics = {
    dirsChecked,
    shortcutsSeen: 0,
    filtered: {},
    filteredNames: {},
    dirCounts: [],
    dirsUnreadable: [],
  };
  const apps = new Map<string, AppRecord>();

  function examine(file: string): void {
    const target = parseLnkTarget(readBytes(machine, file) ?? new Uint8Array(), machine.blockingFiles.exists).trim();
    const fileName = winBase(file).replace(/\.lnk$/i, '');
    const name = titleCaseName(fileName.replace(/\s+-\s+shortcut$/i, ''));
    if (!/\.exe$/i.test(target)) leaveOut(diagnostics, 'nonExe', fileName);
    else if (!name) leaveOut(diagnostics, 'noName', fileName);
    else if (isAppExeSkipped(winBase(target), name)) leaveOut(diagnostics, 'uninstaller', name);
    else if (isGenericUtilityApp(name)) leaveOut(diagnostics, 'generic', name);
    else if (apps.has(nameIdentity(name))) leaveOut(diagnostics, 'duplicate', name);
    else apps.set(nameIdentity(name), { name, installDir: winDirname(target), exe: target, source: 'start-menu' });
  }

  /** Answers how many shortcuts lie in the folder and below. */
  function walk(dir: string, depth: number): number {
    const folder = folderAt(machine, dir);
    const error = folder.problem();
    if (error) diagnostics.dirsUnreadable.push({ dir, error });
    let shortcuts = 0;
    for (const { name, kind } of folder.entries()) {
      if (kind === 'folder' && depth < DEEPEST) shortcuts += walk(folder.pathOf(name), depth + 1);
      if (kind !== 'file' || !/\.lnk$/i.test(name)) continue;
      shortcuts++;
      examine(folder.pathOf(name));
    }
    return shortcuts;
  }

  for (const dir of dirsChecked) diagnostics.dirCounts.push({ dir, shortcuts: walk(dir, 0) });
  diagnostics.shortcutsSeen = diagnostics.dirCounts.reduce((sum, { shortcuts }) => sum + shortcuts, 0);
  return { apps: [...apps.values()], diagnostics };
}
