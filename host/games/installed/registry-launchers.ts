// GOG, Ubisoft and EA record each installed game as a registry key with its folder.
import type { GameRecord, LaunchWay } from '../../../bridge/games.ts';
import { nameIdentity } from '../../../common/names.ts';
import { normWinPath, winBase, winDirname } from '../../../common/paths.ts';
import { joinPath } from '../../../platform/paths.ts';
import { findAppExe } from '../pc/executables.ts';
import { folderAt, type Machine, readText } from '../pc/machine.ts';
import { type RegKeyEntry, readSubkeys } from '../pc/registry.ts';

type RegistryLauncher = 'gog' | 'ubisoft' | 'ea';

const GAME_KEYS: [launcher: RegistryLauncher, key: string][] = [
  ['gog', 'HKLM\\SOFTWARE\\WOW6432Node\\GOG.com\\Games'],
  ['gog', 'HKLM\\SOFTWARE\\GOG.com\\Games'],
  ['ubisoft', 'HKLM\\SOFTWARE\\WOW6432Node\\Ubisoft\\Launcher\\Installs'],
  ['ubisoft', 'HKLM\\SOFTWARE\\Ubisoft\\Launcher\\Installs'],
  ['ubisoft', 'HKCU\\SOFTWARE\\WOW6432Node\\Ubisoft\\Launcher\\Installs'],
  ['ubisoft', 'HKCU\\SOFTWARE\\Ubisoft\\Launcher\\Installs'],
  ['ea', 'HKLM\\SOFTWARE\\EA Games'],
  ['ea', 'HKLM\\SOFTWARE\\WOW6432Node\\EA Games'],
];

const UBISOFT_TITLES_KEY = 'HKLM\\SOFTWARE\\WOW6432Node\\Microsoft\\Windows\\CurrentVersion\\Uninstall';

const firstValue = ({ values }: RegKeyEntry, ...names: string[]) =>
  names.map(name => values.get(name)).find(Boolean) ?? '';

/** Ubisoft's own keys carry a number only; its uninstall entries know the title. */
function ubisoftTitles(uninstallEntries: RegKeyEntry[]): Map<string, string> {
  const titles = new Map<string, string>();
  for (const { key, values } of uninstallEntries) {
    const id = /uplay install\s+(\d+)/i.exec(key)?.[1];
    const title = values.get('DisplayName')?.trim();
    if (id && title) titles.set(id, title);
  }
  return titles;
}

/** EA's installer leaves a list of what starts the game and its trial, however deep; "" when that names nothing here. */
function eaProgram(machine: Machine, installDir: string): string {
  const list = readText(machine, joinPath(installDir, '__Installer', 'installerdata.xml')) ?? '';
  const programs = [...list.matchAll(/<launcher\b.*?<\/launcher>/gs)]
    .filter(([launcher]) => !/<trial>\s*(?:1|true)\s*</i.test(launcher))
    .flatMap(([launcher]) => /<filePath>(?:\[[^\]]*\])?([^<]+)</.exec(launcher)?.[1] ?? []);
  return programs.map(path => joinPath(installDir, path)).find(machine.blockingFiles.exists) ?? '';
}

/** The launchers name the program with or without its folder, and Ubisoft not at all. */
function programOf(machine: Machine, entry: RegKeyEntry, installDir: string, name: string): string {
  const stored = firstValue(entry, 'exe', 'Executable', 'ExePath');
  if (!stored) return eaProgram(machine, installDir) || findAppExe(folderAt(machine, installDir), name);
  const atTop = joinPath(installDir, winBase(stored));
  const whole = /^[a-z]:/i.test(stored) ? stored : joinPath(installDir, stored);
  return [atTop, whole].find(machine.blockingFiles.exists) ?? atTop;
}

/** How each launcher starts a game, where opening the program does not do. */
const LAUNCH_WAYS: Record<RegistryLauncher, (entry: RegKeyEntry, exe: string) => LaunchWay | undefined> = {
  // Old games run in an emulator, which is told here what to load. Others look for their files elsewhere.
  gog({ values }, exe) {
    const [args, cwd] = [values.get('launchParam'), values.get('workingDir') || undefined];
    const isElsewhere = cwd !== undefined && normWinPath(cwd) !== normWinPath(winDirname(exe));
    return exe && (args || isElsewhere) ? { exe, args, cwd } : undefined;
  },
  ubisoft: ({ key }) => ({ url: `uplay://launch/${winBase(key)}/0` }),
  ea: () => undefined,
};

function gameFromRegEntry(
  machine: Machine,
  entry: RegKeyEntry,
  launcher: RegistryLauncher,
  titles: ReadonlyMap<string, string>,
): GameRecord | null {
  const installDir = firstValue(entry, 'path', 'InstallDir', 'Install Dir', 'InstallLocation');
  const keyName = winBase(entry.key);
  // GOG notes each add-on like a game, in the game's folder and without a program.
  if (entry.values.get('dependsOn')) return null;
  const names = { ea: keyName, ubisoft: titles.get(keyName) || winBase(installDir), gog: winBase(installDir) };
  const name = names[launcher];
  if (!installDir || !name) return null;
  const exe = programOf(machine, entry, installDir, name);
  const launch = LAUNCH_WAYS[launcher](entry, exe);
  return { launcher, name, appid: null, installDir, exe, launch, source: `registry-${launcher}` };
}

export async function scanRegistryLaunchers(
  machine: Machine,
  noteFailure: (error: unknown) => void = () => {},
): Promise<GameRecord[]> {
  const entriesBelow = (key: string) =>
    readSubkeys(machine, key).catch(error => {
      noteFailure(error);
      return [];
    });
  const titles = ubisoftTitles(await entriesBelow(UBISOFT_TITLES_KEY));
  const games = new Map<string, GameRecord>();
  for (const [launcher, key] of GAME_KEYS) {
    for (const entry of await entriesBelow(key)) {
      const game = gameFromRegEntry(machine, entry, launcher, titles);
      const identity = game && `${launcher}|${nameIdentity(game.name)}`;
      if (identity && !games.has(identity)) games.set(identity, game);
    }
  }
  return [...games.values()];
}
