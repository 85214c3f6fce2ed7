// Games of the other launchers, each with the records its launcher keeps.
import { createHash } from 'node:crypto';
import { existsSync, symlinkSync } from 'node:fs';
import { dirname, relative } from 'node:path';
import type { PretendPc } from '../index.ts';
import { appManifest, STORE_FOLDER } from '../store.ts';
import { addShortcut } from './apps.ts';
import {
  fileName,
  type Installed,
  install,
  noteUninstall,
  type ProgramRequest,
  UNINSTALL_32,
  write,
  writeProgram,
} from './program.ts';

export { installEpicGame, installEpicPreviewGame, noteInEpicJournal } from './epic.ts';
export { installSteamGame, installSteamSoundtrack } from './steam.ts';

const PROGRAM_DATA = 'C:\\ProgramData';

/** As most installers do. */
const noteGame = (pc: PretendPc, DisplayName: string, { folder }: Installed) =>
  noteUninstall(pc, `${fileName(DisplayName)}_is1`, { DisplayName, InstallLocation: `${folder}\\` }, UNINSTALL_32);

const GOG_GAMES = 'HKLM\\SOFTWARE\\WOW6432Node\\GOG.com\\Games';

interface GogGame extends ProgramRequest {
  id: number;
  /** An old game comes with an emulator, which must be told what to load. */
  isForDos?: boolean;
  /** By an older installer instead of the launcher: it writes the names of its values in capitals. */
  byOldInstaller?: boolean;
}

export function installGogGame(pc: PretendPc, { id, isForDos, byOldInstaller, ...game }: GogGame) {
  const emulator = { exeName: 'DOSBOX\\dosbox.exe', needs: { argument: '-conf', ownFolder: true } };
  const installed = install(pc, 'C:\\GOG Games', { ...game, ...(isForDos && emulator) });
  const workingDir = installed.exe.replace(/\\[^\\]*$/, '');
  const launchParam = isForDos ? '-conf "..\\dosbox_game.conf" -noconsole -c "exit"' : '';
  const shortcut = { name: game.name, folder: `GOG.com\\${fileName(game.name)}`, target: installed.exe };
  const startMenuLink = addShortcut(pc, { ...shortcut, args: launchParam, workingFolder: workingDir });
  writeProgram(pc, `${installed.folder}\\unins000.exe`, { title: 'Uninstall' }, 0);
  const note = (product: number, values: Record<string, string>) => {
    const written = Object.entries(values).map(([name, value]) => [byOldInstaller ? name.toUpperCase() : name, value]);
    pc.registry.set(`${GOG_GAMES}\\${product}`, Object.fromEntries(written));
  };
  // An add-on has a key like a game's own, often before it.
  note(id - 1, {
    gameID: String(id - 1),
    gameName: `${game.name}: Soundtrack`,
    path: installed.folder,
    dependsOn: String(id),
    exe: '',
    launchCommand: '',
    launchParam: '',
    workingDir: installed.folder,
  });
  note(id, {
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
  noteGame(pc, game.name, installed);
  return installed;
}

const UBISOFT = 'C:\\Program Files (x86)\\Ubisoft\\Ubisoft Game Launcher';

interface UbisoftGame extends ProgramRequest {
  /** None: the launcher was installed anew and has forgotten the game. */
  id?: number;
}

/** The launcher notes the folder with slashes, the title only among the installed apps, and the program nowhere. */
export function installUbisoftGame(pc: PretendPc, { id, ...game }: UbisoftGame) {
  const installed = install(pc, `${UBISOFT}\\games`, game);
  write(pc, `${installed.folder}\\uplay_install.state`, 'installed');
  if (!id) return installed;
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

interface EaGame extends ProgramRequest {
  /** Its title in the language it was installed in, where that is not English. */
  localName?: string;
  /** Below whose name the game has its own key; a few of EA's own have it below "EA Games". */
  studio?: string;
  /** The installer's list then names the anti-cheat's program for the game and its trial alike. */
  hasAntiCheat?: boolean;
}

/** The installer lists the game among the installed programs, and in a file of its own: after the trial, which is larger. */
export function installEaGame(pc: PretendPc, { studio = 'EA Games', hasAntiCheat, localName, ...game }: EaGame) {
  const installed = install(pc, 'C:\\Program Files\\EA Games', { needs: { launcher: true }, ...game });
  const { folder, exe } = installed;
  // It ends at once, and the EA app starts it again.
  pc.link(exe, exe);
  const trial = exe.replace(/\.exe$/, 'Trial.exe');
  writeProgram(pc, trial, { title: `${game.name} Trial` }, 128 * 1024);
  for (const tool of ['Touchup.exe', 'Cleanup.exe'])
    writeProgram(pc, `${folder}\\__Installer\\${tool}`, { title: tool });
  const antiCheat = `${folder}\\EAAntiCheat.GameServiceLauncher.exe`;
  if (hasAntiCheat) writeProgram(pc, antiCheat, { needs: { argument: '--game' } });

  const keyName = fileName(game.name);
  const key = `SOFTWARE\\${studio}\\${keyName}`;
  const launcher = (path: string, isTrial: boolean, at: number) =>
    `<launcher uid="${at}"><filePath>[HKEY_LOCAL_MACHINE\\${key}\\Install Dir]${path.slice(folder.length + 1)}</filePath>` +
    `<trial>${Number(isTrial)}</trial></launcher>`;
  const shown = localName ?? game.name;
  const titles = Object.entries({ de_DE: shown, en_US: game.name }).map(
    ([locale, title]) => `<gameTitle locale="${locale}">${title.replace('&', '&amp;')}™</gameTitle>`,
  );
  const launchers = [trial, exe].map((path, at) => launcher(hasAntiCheat ? antiCheat : path, path === trial, at + 1));
  write(
    pc,
    `${folder}\\__Installer\\installerdata.xml`,
    `<?xml version="1.0" encoding="utf-8"?>\n<DiPManifest version="4.0"><gameTitles>${titles.join('')}</gameTitles>` +
      `<runtime>${launchers.join('')}</runtime></DiPManifest>\n`,
  );
  for (const view of [key, key.replace('\\', '\\WOW6432Node\\')]) {
    pc.registry.set(`HKLM\\${view}`, { DisplayName: shown, 'Install Dir': `${folder}\\`, Locale: 'en_US' });
  }
  const row = {
    DisplayName: `${shown}™`,
    DisplayIcon: `"${exe}"`,
    Publisher: 'Electronic Arts',
    InstallLocation: `${folder}\\`,
    UninstallString: `"C:\\Program Files\\Common Files\\EAInstaller\\${keyName}\\Cleanup.exe" uninstall_game -autologging`,
  };
  noteUninstall(pc, `{${keyName}-382D-484E-863A}`, row, UNINSTALL_32);
  return installed;
}

/** Only the client starts its games: by a shortcut of its own, for there is no link. */
export function installRiotGame(pc: PretendPc, game: ProgramRequest) {
  const installed = install(pc, 'C:\\Riot Games', { needs: { launcher: true }, ...game });
  const target = 'C:\\Riot Games\\Riot Client\\RiotClientServices.exe';
  if (!pc.blockingFiles.exists(target)) writeProgram(pc, target, { title: '' }, 0);
  const args = `--launch-product=${fileName(game.name).toLowerCase()} --launch-patchline=live`;
  addShortcut(pc, { name: game.name, folder: 'Riot Games', target, args });
  pc.link(args, installed.exe);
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

/** The Store knows a publisher by this sign. */
function publisherId(publisher: string): string {
  const bits = [...createHash('sha256').update(publisher, 'utf16le').digest().subarray(0, 8)]
    .map(byte => byte.toString(2).padStart(8, '0'))
    .join('');
  const signs = bits.padEnd(65, '0').match(/.{5}/g) ?? [];
  return signs.map(sign => '0123456789abcdefghjkmnpqrstvwxyz'[Number.parseInt(sign, 2)]).join('');
}

/**
 * The marker names the game's own program, which only the helper beside it may start. The game then runs
 * from its package's folder, which is a link to this one. With `runsAs`, the named program only starts the game
 * and stays beside it without a window, as with Unreal's games.
 */
export function installXboxGame(
  pc: PretendPc,
  { root = 'C:\\XboxGames', runsAs, ...game }: ProgramRequest & { root?: string },
) {
  const folder = game.folder ?? `${root}\\${fileName(game.name)}`;
  const content = `${folder}\\Content`;
  const { exe } = install(pc, root, { needs: { launcher: true }, ...game, folder: content });
  const [program, word, publisher] = [exe.slice(content.length + 1), game.name.replace(/\W/g, ''), 'CN=1A2B3C4D'];
  const packaged = `${STORE_FOLDER}\\Saltmarsh.${word}_1.0.26.0_x64__${publisherId(publisher)}`;
  pc.blockingFiles.makeDir(STORE_FOLDER);
  const link = pc.locate(packaged);
  if (!existsSync(link)) symlinkSync(relative(dirname(link), pc.locate(content)), link);
  if (runsAs) {
    install(pc, root, { needs: { launcher: true }, ...game, folder: content, exeName: runsAs });
    writeProgram(pc, exe, { title: '', needs: { launcher: true }, starts: { path: `${packaged}\\${runsAs}` } });
  }
  const helper = `${content}\\gamelaunchhelper.exe`;
  writeProgram(pc, helper, { title: '' }, 100 * 1024);
  pc.link(helper, `${packaged}\\${program}`);
  const start = { name: game.name, id: 'Game', program: 'GameLaunchHelper.exe' };
  write(pc, `${content}\\appxmanifest.xml`, appManifest(start));
  // That of games made with Unity is larger than they are.
  writeProgram(pc, `${content}\\UnityCrashHandler64.exe`, { needs: { argument: '--attach' } }, 128 * 1024);
  write(
    pc,
    `${content}\\MicrosoftGame.config`,
    `\ufeff<?xml version="1.0" encoding="utf-8"?>
<Game configVersion="1"><Identity Name="Saltmarsh.${word}" Publisher="${publisher}" Version="1.0.26.0" />
<ExecutableList><Executable Name="${program.replaceAll('\\', '/')}" Id="Game" TargetDeviceFamily="PC" /></ExecutableList>
<ShellVisuals DefaultDisplayName="${game.name.replace('&', '&amp;')}" /></Game>
`,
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

/** The hidden file in which the Xbox app names a drive's games folders. */
export function setGamingRoot(pc: PretendPc, drive: string, ...folders: string[]) {
  const names = Buffer.from(folders.map(folder => `${folder}\0`).join(''), 'utf16le');
  const header = Buffer.from([...Buffer.from('RGBX'), folders.length, 0, 0, 0]);
  write(pc, `${drive}:\\.GamingRoot`, Buffer.concat([header, names]));
}

export function installStandaloneGame(pc: PretendPc, game: ProgramRequest) {
  return install(pc, 'C:\\Games', game);
}

interface BattleNetGame extends ProgramRequest {
  /** The agent's names for it, such as `prometheus` and `pro`; often they are the same. */
  uid?: string;
  code: string;
  /** The client's own name for it, such as `Pro`. */
  launchCode?: string;
}

/** The agent keeps one database for all its products. */
export function installBattleNetGames(pc: PretendPc, games: readonly BattleNetGame[]) {
  const installed = games.map(({ uid, code, launchCode, ...game }) => {
    const loginTitle = `${game.name}: Log in`;
    const made = install(pc, 'C:\\Program Files (x86)', { loginTitle, ...game });
    noteGame(pc, game.name, made);
    if (launchCode) pc.link(`--exec=launch ${launchCode}`, made.exe);
    return { uid: uid ?? code, code, name: game.name, ...made };
  });
  const agent = `${PROGRAM_DATA}\\Battle.net\\Agent`;
  const products = [{ uid: 'agent', code: 'agent', folder: agent }, ...installed].map(({ uid, code, folder }) =>
    field(1, [
      field(1, uid),
      field(2, code),
      field(3, [field(1, folder.replaceAll('\\', '/')), field(2, 'eu'), field(6, 'enUS')]),
      field(4, [field(1, [0x08, 0x01, 0x10, 0x01, field(7, '2.14.0')])]),
    ]),
  );
  write(pc, `${agent}\\product.db`, Buffer.concat(products));
  const rows = installed.map(({ code, name }) => ({ product_id: code, name, launch_uri: `battlenet://${code}` }));
  write(pc, `${agent}\\aggregate.json`, JSON.stringify({ installed: rows }));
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
