// Finds out which of the known launchers are installed, and where.
import type { LauncherRecord } from '../../../bridge/games.ts';
import { normName } from '../../../common/names.ts';
import { joinPath, parentPath } from '../../../platform/paths.ts';
import { powerShellArgs } from '../../../platform/powershell.ts';
import { steamRoots } from '../installed/steam.ts';
import { findAppExe } from '../pc/executables.ts';
import { type Folder, folderAt, type Machine } from '../pc/machine.ts';
import { installLocation, readSubkeys, UNINSTALL_KEYS } from '../pc/registry.ts';
import { LAUNCHERS, type LauncherDefinition } from './catalog.ts';

/** The Xbox app has no program of its own to look for. Undefined where PowerShell does not answer. */
export async function isXboxAppInstalled({
  os,
  commands,
}: Pick<Machine, 'os' | 'commands'>): Promise<boolean | undefined> {
  if (os !== 'windows') return false;
  const query = 'Get-AppxPackage -Name Microsoft.GamingApp | Select-Object -ExpandProperty PackageFamilyName';
  const limits = { timeoutMs: 15_000, maxBytes: 256 * 1024 };
  const { ok, stdout } = await commands.run('powershell.exe', powerShellArgs(query), limits);
  return ok ? stdout.trim() !== '' : undefined;
}

/** With a blank at both ends, so that whole words can be looked for. */
const inWords = (name: string) => ` ${normName(name)} `;

/** The install folders of the registered programs by the words of their names, in the order of their first entry. */
async function readInstallLocations(machine: Machine): Promise<Map<string, string>> {
  const locations = new Map<string, string>();
  for (const key of UNINSTALL_KEYS) {
    for (const entry of await readSubkeys(machine, key).catch(() => [])) {
      const name = inWords(entry.values.get('DisplayName') ?? '');
      // A Steam game may be called after a launcher.
      if (name.trim() && !/\\steam app \d+$/i.test(entry.key)) locations.set(name, installLocation(entry));
    }
  }
  // A Steam that was copied here from another PC is not among them.
  const roots = await steamRoots(machine).catch(() => []);
  const steamFolder = roots.find(root => folderAt(machine, root).holds('steam.exe'));
  const name = inWords('Steam');
  if (steamFolder && !locations.get(name)) locations.set(name, steamFolder);
  return locations;
}

function launcherCandidates({ os, env }: Machine, { paths }: LauncherDefinition): string[] {
  const { ProgramFiles, 'ProgramFiles(x86)': programFiles32, LOCALAPPDATA, ProgramData, SystemDrive } = env;
  const root = os === 'windows' && SystemDrive ? `${SystemDrive}\\` : undefined;
  const bases = [ProgramFiles, programFiles32, LOCALAPPDATA, ProgramData, root].flatMap(base => base || []);
  return paths.flatMap(path => bases.map(base => joinPath(base, path)));
}

type Place = Pick<LauncherRecord, 'installed' | 'exe' | 'installDir'>;

/** The launcher's own program below a folder that the registry names, which may be the folder around it. */
function ownProgram(folder: Folder, { exeName, paths }: LauncherDefinition): string {
  const below = paths.map(path => path.slice(path.indexOf('\\') + 1));
  const found = [exeName, ...below].find(folder.holds);
  return found ? folder.pathOf(found) : '';
}

/** The registry's word first, then the usual places. Other programs and even games may bear the name: they come last. */
function findLauncher(machine: Machine, launcher: LauncherDefinition, locations: ReadonlyMap<string, string>): Place {
  const regNames = launcher.regNames.map(inWords);
  const named = [...locations].filter(([name, dir]) => dir && regNames.some(known => name.includes(known)));
  const folders = named.map(([, dir]) => folderAt(machine, dir));
  const exe =
    folders.map(folder => ownProgram(folder, launcher)).find(Boolean) ??
    launcherCandidates(machine, launcher).find(path => machine.blockingFiles.exists(path));
  if (exe) return { installed: true, exe, installDir: parentPath(exe) };
  const [folder] = folders;
  return folder
    ? { installed: true, exe: findAppExe(folder, launcher.name), installDir: folder.path }
    : { installed: false, exe: '', installDir: '' };
}

export async function detectLaunchers(machine: Machine): Promise<LauncherRecord[]> {
  const locations = await readInstallLocations(machine);
  const hasXboxApp = (await isXboxAppInstalled(machine)) === true;
  return LAUNCHERS.map(launcher => {
    const { id, name, label, logo, brand, protocol = '', aumid = '' } = launcher;
    const place = aumid
      ? { installed: hasXboxApp, exe: '', installDir: '' }
      : findLauncher(machine, launcher, locations);
    return { id, name, label, logo, brand, protocol, aumid, ...place };
  });
}
