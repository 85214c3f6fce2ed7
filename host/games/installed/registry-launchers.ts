// GOG, Ubisoft and EA record each installed game as a registry key with its folder.
import type { GameRecord } from '../../../bridge/games.ts';
import { nameIdentity } from '../../../common/names.ts';
import { winBase } from '../../../common/paths.ts';
import { joinPath } from '../../../platform/paths.ts';
import type { Machine } from '../pc/machine.ts';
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
const storedExe = (entry: RegKeyEntry) => firstValue(entry, 'exe', 'Executable', 'ExePath');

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

function gameFromRegEntry(
  entry: RegKeyEntry,
  launcher: RegistryLauncher,
  titles?: ReadonlyMap<string, string>,
): GameRecord | null {
  const installDir = firstValue(entry, 'path', 'InstallDir', 'Install Dir', 'InstallLocation');
  const keyName = winBase(entry.key);
  const names = { ea: keyName, ubisoft: titles?.get(keyName) || winBase(installDir), gog: winBase(installDir) };
  const name = names[launcher];
  if (!installDir || !name) return null;
  const exe = storedExe(entry);
  return {
    launcher,
    name,
    appid: null,
    installDir,
    exe: exe && joinPath(installDir, winBase(exe)),
    source: `registry-${launcher}`,
  };
}

/** Launchers name the program with or without its folder. Where only the stored path exists, that one starts the game. */
function withExistingExe({ blockingFiles: files }: Machine, game: GameRecord, stored: string): GameRecord {
  if (!game.exe || files.exists(game.exe)) return game;
  const whole = /^[a-z]:/i.test(stored) ? stored : joinPath(game.installDir, stored);
  return files.exists(whole) ? { ...game, exe: whole } : game;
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
      const game = gameFromRegEntry(entry, launcher, titles);
      const identity = game && `${launcher}|${nameIdentity(game.name)}`;
      if (identity && !games.has(identity)) games.set(identity, withExistingExe(machine, game, storedExe(entry)));
    }
  }
  return [...games.values()];
}
