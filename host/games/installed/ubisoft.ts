// The games folder that the user set in Ubisoft's launcher. Only that launcher installs there,
// so each subfolder with a program is a game, even when its registry record is gone.
import type { GameRecord } from '../../../bridge/games.ts';
import { titleCaseName } from '../../../common/names.ts';
import { joinPath } from '../../../platform/paths.ts';
import { findAppExe } from '../pc/executables.ts';
import { folderAt, type Machine, readText } from '../pc/machine.ts';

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
