// Folders inside a game's own, told by their name.
import { flatName, nameIdentity } from './names.ts';

/** For the engine, data, installers and the like. */
const GAME_FOLDER_GENERIC_NAMES: ReadonlySet<string> = new Set(
  (
    'content contents data gamedata binaries binarieswin64 binarieswin32 bin win64 win32 x64 x86 engine saved config ' +
    'plugins movies paks redist redistributables vcredist directx support system resources assets installers ' +
    'uninstall uninstaller setup update updater install installer remove removal repair cache logs screenshots ' +
    'shaders mods dlc temp tmp backup backups downloads tools common local roaming crashpad crashdumps lib libs ' +
    'include src source docs'
  ).split(' '),
);

export const isGenericGameFolderName = (name: string) => GAME_FOLDER_GENERIC_NAMES.has(flatName(name));

/** For one build of the game each, such as "32" and "64-bit". */
export const isBuildFolderName = (name: string) => /^(?:32|64)(?:bit|位|бит)?$/.test(nameIdentity(name));
