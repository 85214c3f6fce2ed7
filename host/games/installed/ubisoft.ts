// The games folder that the user set in Ubisoft's launcher: its games are found there even when their
// registry records are gone. Other launchers may share the folder.
import type { GameRecord } from '../../../bridge/games.ts';
import { titleCaseName } from '../../../common/names.ts';
import { joinPath } from '../../../platform/paths.ts';
import { findAppExe } from '../pc/executables.ts';
import { folderAt, type Machine, readText } from '../pc/machine.ts';

/** The launcher puts this file at the top of each game it installs. */
const INSTALL_STATE = 'uplay_install.state';

/** The value may be quoted and may stand on the line below its key. */
const GAMES_FOLDER_ENTRY =
  /game_installation_path[ \t]*:\s*(?=\S)(?:(['"])(?<quoted>[^'"\r\n]+)\1[ \t]*|(?<plain>[^'"\r\n]+))$/im;

export function ubisoftGamesFolderFromSettings(settings: string | null): string {
  const { quoted, plain } = GAMES_FOLDER_ENTRY.exec(settings ?? '')?.groups ?? {};
  return (quoted ?? plain ?? '').trim();
}

export function scanUbisoftGamesFolder(machine: Machine): GameRecord[] {
  const { LOCALAPPDATA } = machine.env;
  if (!LOCALAPPDATA) return [];
  const settings = readText(machine, joinPath(LOCALAPPDATA, 'Ubisoft Game Launcher', 'settings.yaml'));
  const gamesFolder = ubisoftGamesFolderFromSettings(settings);
  if (!gamesFolder) return [];
  return folderAt(machine, gamesFolder)
    .folders()
    .filter(folder => folder.holds(INSTALL_STATE))
    .map(folder => ({
      launcher: 'ubisoft' as const,
      name: titleCaseName(folder.name),
      appid: null,
      installDir: folder.path,
      exe: findAppExe(folder, folder.name),
      source: 'ubisoft-games-folder',
    }))
    .filter(({ name, exe }) => name && exe);
}
