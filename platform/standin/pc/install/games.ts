// Games of the other launchers, each with the records its launcher keeps.
import type { PretendPc } from '../index.ts';
import { addShortcut } from './apps.ts';
import { fileName, install, noteUninstall, type ProgramRequest, UNINSTALL_32, write, writeProgram } from './program.ts';

export { installSteamGame } from './steam.ts';

const PROGRAM_DATA = 'C:\\ProgramData';

interface EpicGame extends ProgramRequest {
  /** Epic's own name for it, as in its launch link. */
  appName: string;
  /** More of the manifest, such as `AppCategories`. */
  manifest?: Record<string, unknown>;
}

export function installEpicGame(pc: PretendPc, { appName, manifest = {}, ...game }: EpicGame) {
  const installed = install(pc, 'C:\\Program Files\\Epic Games', { needs: { launcher: true }, ...game });
  const ids = { CatalogNamespace: `${appName.toLowerCase()}ns`, CatalogItemId: `${appName.toLowerCase()}item` };
  write(
    pc,
    `${PROGRAM_DATA}\\Epic\\EpicGamesLauncher\\Data\\Manifests\\${appName.toUpperCase()}.item`,
    JSON.stringify(
      {
        FormatVersion: 0,
        bIsIncompleteInstall: false,
        LaunchExecutable: installed.exe.slice(installed.folder.length + 1).replaceAll('\\', '/'),
        DisplayName: game.name,
        InstallLocation: installed.folder,
        AppName: appName,
        ...ids,
        AppCategories: ['public', 'games', 'applications'],
        TechnicalType: 'games,applications',
        ...manifest,
      },
      null,
      '\t',
    ),
  );
  // The launcher opens for a link with the name alone, and starts nothing.
  pc.link(`com.epicgames.launcher://apps/${[...Object.values(ids), appName].join('%3A')}`, installed.exe);
  return installed;
}

const GOG_GAMES = 'HKLM\\SOFTWARE\\WOW6432Node\\GOG.com\\Games';

interface GogGame extends ProgramRequest {
  id: number;
  /** An old game comes with an emulator, which must be told what to load. */
  isForDos?: boolean;
}

export function installGogGame(pc: PretendPc, { id, isForDos, ...game }: GogGame) {
  const emulator = { exeName: 'DOSBOX\\dosbox.exe', needs: { argument: '-conf', ownFolder: true } };
  const installed = install(pc, 'C:\\GOG Games', { ...game, ...(isForDos && emulator) });
  const workingDir = installed.exe.replace(/\\[^\\]*$/, '');
  const launchParam = isForDos ? '-conf "..\\dosbox_game.conf" -noconsole -c "exit"' : '';
  const shortcut = { name: game.name, folder: `GOG.com\\${fileName(game.name)}`, target: installed.exe };
  const startMenuLink = addShortcut(pc, { ...shortcut, args: launchParam, workingFolder: workingDir });
  writeProgram(pc, `${installed.folder}\\unins000.exe`, { title: 'Uninstall' }, 0);
  // An add-on has a key like a game's own, often before it.
  pc.registry.set(`${GOG_GAMES}\\${id - 1}`, {
    gameID: String(id - 1),
    gameName: `${game.name}: Soundtrack`,
    path: installed.folder,
    dependsOn: String(id),
    exe: '',
    launchCommand: '',
    launchParam: '',
    workingDir: installed.folder,
  });
  pc.registry.set(`${GOG_GAMES}\\${id}`, {
    dependsOn: '',
    gameID: String(id),
    gameName: game.name,
    path: installed.folder,
    exe: installed.exe,
    launchCommand: [installed.exe, launchParam].join(' ').trim(),
    launchParam,
    workingDir,
    startMenuLink: startMenuLink.replace(/\.lnk$/, ''),
  });
  return installed;
}

const UBISOFT = 'C:\\Program Files (x86)\\Ubisoft\\Ubisoft Game Launcher';

/** The launcher notes the folder with slashes, the title only among the installed apps, and the program nowhere. */
export function installUbisoftGame(pc: PretendPc, { id, ...game }: ProgramRequest & { id: number }) {
  const installed = install(pc, `${UBISOFT}\\games`, game);
  const InstallDir = `${installed.folder.replaceAll('\\', '/')}/`;
  pc.registry.set(`HKLM\\SOFTWARE\\WOW6432Node\\Ubisoft\\Launcher\\Installs\\${id}`, {
    InstallDir,
    Language: 'en-US',
  });
  noteUninstall(pc, `Uplay Install ${id}`, { DisplayName: game.name, InstallLocation: InstallDir }, UNINSTALL_32);
  pc.link(`uplay://launch/${id}/0`, installed.exe);
  return installed;
}

/** The launcher's settings, which name the folder it installs into. */
export function setUbisoftGamesFolder(pc: PretendPc, folder: string) {
  const settings = [
    'install:',
    `  game_installation_path: ${folder.replaceAll('\\', '/')}/`,
    'user:',
    '  closebehavior: 0',
  ];
  write(pc, `${pc.env.LOCALAPPDATA}\\Ubisoft Game Launcher\\settings.yaml`, `${settings.join('\n')}\n`);
}

/** The registry names the folder, not the program. */
export function installEaGame(pc: PretendPc, game: ProgramRequest) {
  const installed = install(pc, 'C:\\Program Files\\EA Games', game);
  pc.registry.set(`HKLM\\SOFTWARE\\EA Games\\${fileName(game.name)}`, {
    DisplayName: game.name,
    'Install Dir': `${installed.folder}\\`,
    Locale: 'en_US',
  });
  return installed;
}

/** Only the client starts its games: by a shortcut of its own, for there is no link. */
export function installRiotGame(pc: PretendPc, game: ProgramRequest) {
  const installed = install(pc, 'C:\\Riot Games', { needs: { launcher: true }, ...game });
  const target = 'C:\\Riot Games\\Riot Client\\RiotClientServices.exe';
  writeProgram(pc, target, { title: '' }, 0);
  const args = `--launch-product=${fileName(game.name).toLowerCase()} --launch-patchline=live`;
  pc.link(addShortcut(pc, { name: game.name, folder: 'Riot Games', target, args }), installed.exe);
  const file = `${PROGRAM_DATA}\\Riot Games\\RiotClientInstalls.json`;
  const known = pc.blockingFiles.exists(file) ? JSON.parse(pc.blockingFiles.readText(file)) : {};
  const client = 'C:/Riot Games/Riot Client/RiotClientServices.exe';
  const associated_client = { ...known.associated_client, [`${installed.folder.replaceAll('\\', '/')}/`]: client };
  const content = {
    associated_client,
    patchlines: { KeystoneFoundationLiveWin: client },
    rc_default: client,
    rc_live: client,
  };
  write(pc, file, JSON.stringify(content, null, 4));
  return installed;
}

/** The marker lies beside the program, in a folder of its own. */
export function installXboxGame(
  pc: PretendPc,
  { root = 'C:\\XboxGames', ...game }: ProgramRequest & { root?: string },
) {
  const folder = game.folder ?? `${root}\\${fileName(game.name)}`;
  const { exe } = install(pc, root, { ...game, folder: `${folder}\\Content` });
  writeProgram(pc, `${folder}\\Content\\gamelaunchhelper.exe`, { title: '' }, 0);
  // That of games made with Unity is larger than they are.
  writeProgram(pc, `${folder}\\Content\\UnityCrashHandler64.exe`, { needs: { argument: '--attach' } }, 128 * 1024);
  write(
    pc,
    `${folder}\\Content\\MicrosoftGame.config`,
    `<?xml version="1.0" encoding="utf-8"?>\n<Game configVersion="1"><Identity Name="${game.name.replace(/\W/g, '')}" /></Game>\n`,
  );
  return { folder, exe };
}

/** More for a game: it has the game's kind of marker and no program. */
export function installXboxAddOn(pc: PretendPc, name: string) {
  const product = '<AllowedProducts><AllowedProduct>9NB0AAAAAAAA</AllowedProduct></AllowedProducts>';
  write(
    pc,
    `C:\\XboxGames\\${fileName(name)}\\Content\\MicrosoftGame.config`,
    `<?xml version="1.0" encoding="utf-8"?>\n<Game configVersion="1">${product}</Game>\n`,
  );
}

/** The hidden file in which the Xbox app names a drive's games folder. */
export function setGamingRoot(pc: PretendPc, drive: string, folder: string) {
  const name = Buffer.from(`${folder}\0`, 'utf16le');
  write(pc, `${drive}:\\.GamingRoot`, Buffer.concat([Buffer.from('RGBX\x01\0\0\0', 'latin1'), name]));
}

export function installStandaloneGame(pc: PretendPc, game: ProgramRequest) {
  return install(pc, 'C:\\Games', game);
}

interface BattleNetGame extends ProgramRequest {
  /** The agent's own code, such as `hs`. */
  code: string;
}

/** The agent keeps one database for all its products. */
export function installBattleNetGames(pc: PretendPc, games: readonly BattleNetGame[]) {
  const installed = games.map(({ code, ...game }) => ({ code, ...install(pc, 'C:\\Program Files (x86)', game) }));
  const agent = `${PROGRAM_DATA}\\Battle.net\\Agent`;
  const products = [{ code: 'agent', folder: agent }, ...installed].map(({ code, folder }) =>
    field(1, [
      field(1, code),
      field(2, code),
      field(3, [field(1, folder.replaceAll('\\', '/')), field(2, 'eu'), field(3, [0x08, 0x01])]),
    ]),
  );
  write(pc, `${agent}\\product.db`, Buffer.concat(products));
  const rows = installed.map(({ code, folder }) => [code, { install_path: folder, installed: true }]);
  write(pc, `${agent}\\aggregate.json`, JSON.stringify({ installed: Object.fromEntries(rows) }));
  for (const { folder } of installed) {
    write(pc, `${folder}\\.build.info`, 'Branch!STRING:0|Active!DEC:1|Version!STRING:0\neu|1|1.0.0\n');
  }
  return installed;
}

/** One length-prefixed field of the agent's database. */
function field(number: number, content: string | readonly (number | Buffer)[]): Buffer {
  const body =
    typeof content === 'string'
      ? Buffer.from(content)
      : Buffer.concat(content.map(part => (typeof part === 'number' ? Buffer.from([part]) : part)));
  const length = body.length < 128 ? [body.length] : [(body.length & 127) | 128, body.length >> 7];
  return Buffer.concat([Buffer.from([(number << 3) | 2, ...length]), body]);
}
