// Applications that have a shortcut in the Start Menu.
import type { AppRecord } from '../../../bridge/games.ts';
import type { StartMenuAppDiagnostics } from '../../../bridge/scans.ts';
import { nameIdentity, titleCaseName } from '../../../common/names.ts';
import { normWinPath, winBase, winDirname } from '../../../common/paths.ts';
import { isAppExeSkipped } from '../pc/executables.ts';
import { folderAt, type Machine, readBytes } from '../pc/machine.ts';
import { startMenus } from '../pc/system-folders.ts';
import { isGenericUtilityApp } from './filters.ts';
import { leaveOut } from './left-out.ts';
import { namesMatchLoosely } from './name-matching.ts';
import { parseLnkArguments, parseLnkTarget } from './shortcut.ts';

/**
 * The Start Menu folder itself is depth 0, so shortcuts up to three folders below it are found and
 * a fourth level is not entered.
 */
const DEEPEST = 3;

/** One program under two names, as "Mail" and "Mail (Safe Mode)". Web apps share a browser and are still apart. */
const areOneApp = (one: AppRecord, other: AppRecord) =>
  normWinPath(one.exe) === normWinPath(other.exe) &&
  (one.args === other.args || namesMatchLoosely(one.name, other.name));

/**
 * walk finds the shortcuts, examine judges each one, and keepShorterName settles which of two
 * names for one program stays. They share apps and diagnostics.
 */
export function scanStartMenuApps(machine: Machine): { apps: AppRecord[]; diagnostics: StartMenuAppDiagnostics } {
  const dirsChecked = startMenus(machine.env);
  const diagnostics: StartMenuAppDiagnostics = {
    dirsChecked,
    shortcutsSeen: 0,
    filtered: {},
    filteredNames: {},
    dirCounts: [],
    dirsUnreadable: [],
  };
  const apps = new Map<string, AppRecord>();

  // Needs a name whose identity is not yet in apps, which examine checks first. If "Mail (Safe
  // Mode)" with 16 characters is held and "Mail" with 4 comes for the same program, the longer one
  // is deleted and the shorter one set under its own key. At equal length the earlier one stays.
  function keepShorterName(app: AppRecord): void {
    const twin = [...apps.values()].find(kept => areOneApp(kept, app));
    const [kept, dropped] = twin && twin.name.length <= app.name.length ? [twin, app] : [app, twin];
    if (dropped) {
      leaveOut(diagnostics, 'duplicate', dropped.name);
      apps.delete(nameIdentity(dropped.name));
    }
    apps.set(nameIdentity(kept.name), kept);
  }

  function examine(file: string): void {
    // Without bytes the target is "", so the shortcut is noted as nonExe and the scan goes on.
    const bytes = readBytes(machine, file) ?? new Uint8Array();
    const target = parseLnkTarget(bytes, machine.blockingFiles.exists, machine.env).trim();
    // An empty text leaves args out of the record, so areOneApp finds two shortcuts without
    // arguments equal in this.
    const args = parseLnkArguments(bytes, machine.env);
    const fileName = winBase(file).replace(/\.lnk$/i, '');
    const name = titleCaseName(fileName.replace(/\s+-\s+shortcut$/i, ''));
    // Only the first reason that fits is noted. A name already held drops the shortcut even if it
    // starts another program.
    if (!/\.exe$/i.test(target)) leaveOut(diagnostics, 'nonExe', fileName);
    else if (!name) leaveOut(diagnostics, 'noName', fileName);
    else if (isAppExeSkipped(winBase(target), name)) leaveOut(diagnostics, 'uninstaller', name);
    else if (isGenericUtilityApp(name)) leaveOut(diagnostics, 'generic', name);
    else if (apps.has(nameIdentity(name))) leaveOut(diagnostics, 'duplicate', name);
    else
      keepShorterName({
        name,
        installDir: winDirname(target),
        exe: target,
        ...(args && { args }),
        source: 'start-menu',
      });
  }

  /** Answers how many shortcuts lie in the folder and below. */
  function walk(dir: string, depth: number): number {
    const folder = folderAt(machine, dir);
    const error = folder.problem();
    // A problem is noted, but entries that the folder still gives are examined.
    if (error) diagnostics.dirsUnreadable.push({ dir, error });
    let shortcuts = 0;
    for (const { name, kind } of folder.entries()) {
      if (kind === 'folder' && depth < DEEPEST) shortcuts += walk(folder.pathOf(name), depth + 1);
      if (kind !== 'file' || !/\.lnk$/i.test(name)) continue;
      // Counted before examine, so the totals include shortcuts that are left out.
      shortcuts++;
      examine(folder.pathOf(name));
    }
    return shortcuts;
  }

  // Earlier folders come first in apps, so for equal names their shortcut stays.
  for (const dir of dirsChecked) diagnostics.dirCounts.push({ dir, shortcuts: walk(dir, 0) });
  diagnostics.shortcutsSeen = diagnostics.dirCounts.reduce((sum, { shortcuts }) => sum + shortcuts, 0);
  return { apps: [...apps.values()], diagnostics };
}
