// Other programs wrote what the scans read. Whatever has become of it, one record is lost at most.
import assert from 'node:assert/strict';
import { symlinkSync, truncateSync } from 'node:fs';
import { type TestContext, test } from 'node:test';
import { shortcutFile } from '../../platform/standin/pc/shortcuts.ts';
import { freshPc, lay } from '../../platform/standin/pc/testing.ts';
import { scanAllApps } from './apps/scan.ts';
import { parseLnkTarget } from './apps/shortcut.ts';
import { scanLauncherGames } from './installed/scan.ts';
import { parseAppManifest, parseLoginUsers } from './installed/steam.ts';
import { parseRegOutput } from './pc/registry.ts';

const STEAM = 'C:\\Program Files (x86)\\Steam\\steamapps';
const EPIC = 'C:\\ProgramData\\Epic\\EpicGamesLauncher\\Data\\Manifests';
const START_MENU = 'C:\\ProgramData\\Microsoft\\Windows\\Start Menu\\Programs';

/**
 * The name serves as the folder's name too. No such folder is laid, yet the tests expect the game,
 * so the manifest is enough.
 */
const manifest = (appid: number, name: string) =>
  `"AppState"\n{\n\t"appid"\t"${appid}"\n\t"name"\t"${name}"\n\t"StateFlags"\t"4"\n\t"installdir"\t"${name}"\n}\n`;
const epicItem = (name: string) =>
  JSON.stringify({ DisplayName: name, InstallLocation: `D:\\Epic\\${name}`, LaunchExecutable: 'game.exe' });

/** One file of each kind that can be damaged, with a game or an application behind it. */
const FRAGILE: Record<string, string | Uint8Array> = {
  [`${STEAM}\\libraryfolders.vdf`]: '"libraryfolders"\n{\n\t"1"\n\t{\n\t\t"path"\t"D:\\\\Steam"\n\t}\n}\n',
  [`${STEAM}\\appmanifest_1.acf`]: manifest(1, 'Fragile'),
  [`${EPIC}\\fragile.item`]: epicItem('Fragile Epic'),
  'C:\\ProgramData\\Battle.net\\Agent\\product.db': '\x0a\x03pro\x12\x14D:\\Blizzard\\Overwatch\x1a\x04enus\x0a\x02s1',
  'C:\\ProgramData\\Battle.net\\Agent\\aggregate.json':
    '{"installed":[{"fenris":{"install_path":"D:\\\\Blizzard\\\\D4"}}]}',
  'C:\\ProgramData\\Riot Games\\RiotClientInstalls.json':
    '{"live":{"path":"D:\\\\Riot\\\\VALORANT","name":"VALORANT"}}',
  'C:\\Users\\Player\\AppData\\Local\\Ubisoft Game Launcher\\settings.yaml': 'game_installation_path: "D:\\Ubisoft"\n',
  'D:\\.GamingRoot': 'RGBX\x01\0\0\0M\0y\0G\0a\0m\0e\0s\0\0\0',
  [`${START_MENU}\\Fragile.lnk`]: shortcutFile({ target: 'D:\\Tools\\fragile.exe', workingFolder: 'D:\\Tools' }),
};

/**
 * No path stands both here and in FRAGILE, so laying the damaged files leaves these as they are.
 * The programs in the Blizzard, Riot, Ubisoft and MyGames folders belong to fragile records: when
 * such a game is lost, its record is the cause and not a missing program.
 */
const SOUND = {
  [`${STEAM}\\appmanifest_2.acf`]: manifest(2, 'Sound'),
  [`${EPIC}\\sound.item`]: epicItem('Sound Epic'),
  'C:\\Games\\Sound Folder\\game.exe': 1,
  'D:\\Blizzard\\Overwatch\\Overwatch.exe': 1,
  'D:\\Blizzard\\D4\\Diablo IV.exe': 1,
  'D:\\Riot\\VALORANT\\VALORANT.exe': 1,
  'D:\\Ubisoft\\Moons\\moons.exe': 1,
  'D:\\Ubisoft\\Moons\\uplay_install.state': 1,
  'D:\\MyGames\\Nova\\MicrosoftGame.config': 1,
  [`${START_MENU}\\Sound.lnk`]: shortcutFile({ target: 'D:\\Tools\\sound.exe' }),
};

/** Only files are damaged here, so the registry need not be asked at every scan. */
function pcWithFiles(t: TestContext, files: Record<string, string | Uint8Array | number>) {
  const pc = freshPc(t);
  // An empty answer and not a failure, because scan asserts that the registry diagnostics are
  // there.
  pc.script(tool => (tool === 'reg' ? {} : undefined));
  lay(pc, files);
  return pc;
}

const scan = async (pc: ReturnType<typeof freshPc>) => {
  const [games, apps] = [await scanLauncherGames(pc), await scanAllApps(pc)];
  // Checked at every scan, so a reader that reports an error over a damaged file fails the test
  // even when all expected names are found.
  assert.deepEqual(games.errors, []);
  assert.ok(apps.diagnostics.store && apps.diagnostics.startMenu && apps.diagnostics.registry);
  // Launcher games come before applications, and a name stays twice when both scans find it.
  return [...games.games, ...apps.apps].map(({ name }) => name);
};

/** The same numbers for the same seed, from 0 up to 1. */
function numbersFrom(seed: number): () => number {
  let state = seed;
  return () => {
    // Math.imul keeps the low 32 bits of the product, which a plain multiplication would round
    // away once it passes 2 ** 53. The shift by zero makes the sum unsigned. Seed 1 gives
    // 1,015,568,748, which is returned as about 0.236.
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
}

/** A few of the things that happen to files: cut off, bytes lost, doubled, overwritten. */
function damaged(content: string | Uint8Array, next: () => number): Buffer {
  // In latin1 each character is one byte, so "\x0a" and "\0" in the samples land in the file as
  // written. A Uint8Array is copied and the encoding plays no part, so the shared sample is never
  // changed.
  let bytes = Buffer.from(content as string, 'latin1');
  // It reads the present length, which changes with each wound. The added one lets a place be the
  // very end; in an empty file it is 0.
  const place = () => Math.floor(next() * (bytes.length + 1));
  for (let wounds = 1 + Math.floor(next() * 4); wounds > 0; wounds--) {
    // Equal places leave nothing inside, so a wound can also change nothing.
    const [start, end] = [place(), place()].sort((a, b) => a - b) as [number, number];
    const [before, inside, after] = [bytes.subarray(0, start), bytes.subarray(start, end), bytes.subarray(end)];
    const noise = Buffer.from(Array.from({ length: 1 + Math.floor(next() * 8) }, () => Math.floor(next() * 256)));
    // With "abcdef" and the places 2 and 4 the outcomes are "ab", "abef", "abcdcdef", and "ab",
    // noise, "cdef". The noise is drawn even when it goes unused, so each wound takes its random
    // numbers in the same order.
    const outcomes = [[before], [before, after], [before, inside, inside, after], [before, noise, inside, after]];
    bytes = Buffer.concat([...(outcomes[Math.floor(next() * outcomes.length)] ?? []), Buffer.alloc(0)]);
  }
  return bytes;
}

test('every file has its game while it is sound', async t => {
  const pc = pcWithFiles(t, { ...FRAGILE, ...SOUND });
  const names = [
    'Fragile',
    'Sound',
    'Fragile Epic',
    'Sound Epic',
    'Moons',
    'Overwatch 2',
    'Diablo IV',
    'Nova',
    'VALORANT',
  ];
  // The order counts too. "Sound" and "Fragile" stand here twice, once from a Steam manifest and
  // once from a shortcut.
  assert.deepEqual(await scan(pc), [...names, 'Sound Folder', 'Sound', 'Fragile']);
});

test('random damage costs no record but its own', async t => {
  const pc = pcWithFiles(t, SOUND);
  for (let seed = 1; seed <= 50; seed++) {
    // One generator serves all the files of a round, so the damage to a file depends on those
    // before it. Adding to FRAGILE or reordering it changes what a seed stands for.
    const next = numbersFrom(seed);
    lay(pc, Object.fromEntries(Object.entries(FRAGILE).map(([path, content]) => [path, damaged(content, next)])));
    const found = await scan(pc);
    // Only names whose records are left whole are asked for. Overwatch 2 or Nova may vanish, since
    // the file that leads to them is damaged.
    for (const name of ['Sound', 'Sound Epic', 'Sound Folder'])
      assert.ok(found.includes(name), `${name}, seed ${seed}`);
  }
});

test('a shortcut cut at any place is read or left out', async t => {
  const whole = shortcutFile({ target: 'D:\\Tools\\fragile.exe' });
  // One shortcut for each length from 0 to one byte less than the whole, all laid together so that
  // a single scan meets them all.
  const cuts = Array.from(whole, (_, length) => [`${START_MENU}\\Cut ${length}.lnk`, whole.subarray(0, length)]);
  const pc = pcWithFiles(t, { ...SOUND, ...Object.fromEntries(cuts) });
  assert.ok((await scan(pc)).includes('Sound'));
});

test('huge and endlessly nested files are passed over', async t => {
  // deep('[', ']', 2) is "[[]]". With an empty close the levels are never closed, as in
  // libraryfolders.vdf below.
  const deep = (open: string, close: string, levels: number) => open.repeat(levels) + close.repeat(levels);
  // The nesting in manifest 4 is balanced and its appid and name come after it, so a reader has to
  // get past 10,000 levels to find "Deep". In aggregate.json the replacement puts a 1 into the
  // innermost object, which makes the text valid JSON.
  const pc = pcWithFiles(t, {
    ...SOUND,
    [`${STEAM}\\appmanifest_3.acf`]: manifest(3, 'Huge'),
    [`${STEAM}\\appmanifest_4.acf`]: `"AppState"{${deep('"a"{', '}', 10_000)}"appid" "4" "name" "Deep"}`,
    [`${STEAM}\\libraryfolders.vdf`]: deep('"libraryfolders"{', '', 10_000),
    [`${EPIC}\\deep.item`]: deep('[', ']', 10_000),
    'C:\\ProgramData\\Battle.net\\Agent\\product.db': 's1\0s1\0D:\\x\0'.repeat(100_000),
    'C:\\ProgramData\\Battle.net\\Agent\\aggregate.json': deep('{"s1":', '}', 10_000).replace(':}', ':1}'),
    'C:\\ProgramData\\Riot Games\\RiotClientInstalls.json': deep('[', ']', 10_000),
  });
  // Truncating to a greater length fills the file up with zero bytes. The manifest at its start
  // stays readable, so finding "Huge" would mean that the file was not passed over.
  truncateSync(pc.locate(`${STEAM}\\appmanifest_3.acf`), 200 * 1024 * 1024);
  const found = await scan(pc);
  assert.deepEqual(
    found.filter(name => ['Huge', 'Deep'].includes(name)),
    ['Deep'],
  );
  assert.ok(found.includes('Sound'));
});

test('folders that link back to themselves are passed over', async t => {
  const pc = pcWithFiles(t, { ...SOUND, 'C:\\Games\\Loop\\bin\\game.exe': 1 });
  try {
    // Again leads back to the folder above Loop, so a walk that follows it could go on through
    // Loop\Again\Loop without end. Windows lets ordinary users make junctions, and other systems
    // ignore the type.
    symlinkSync(pc.locate('C:\\Games'), pc.locate('C:\\Games\\Loop\\Again'), 'junction');
    symlinkSync(pc.locate('C:\\Games\\Itself'), pc.locate('C:\\Games\\Itself'), 'junction');
  } catch {
    // Skipping only marks the test; the return is what ends it.
    return t.skip('no links on this file system');
  }
  const found = await scan(pc);
  // The filter keeps repeats, so this also proves that Loop is not found again by way of its own
  // link.
  assert.deepEqual(
    found.filter(name => ['Loop', 'Again', 'Itself', 'Sound Folder'].includes(name)),
    ['Loop', 'Sound Folder'],
  );
});

test('no damage makes a reader throw', () => {
  const listing =
    '\r\nHKEY_LOCAL_MACHINE\\SOFTWARE\\A\r\n    path    REG_SZ    C:\\A\r\n    n    REG_DWORD    0x1\r\n\r\n';
  const users = '"users"\n{\n\t"76561197960287930"\n\t{\n\t\t"MostRecent"\t"1"\n\t\t"Timestamp"\t"17"\n\t}\n}\n';
  // Decoding as UTF-8 replaces broken bytes instead of throwing, so the text readers get garbled
  // text and anything thrown is their own doing.
  const readers: [sample: string | Uint8Array, read: (bytes: Buffer) => unknown][] = [
    [listing, bytes => parseRegOutput(bytes.toString())],
    [users, bytes => parseLoginUsers(bytes.toString())],
    [manifest(1, 'Fragile'), bytes => parseAppManifest(bytes.toString())],
    [shortcutFile({ target: 'D:\\Tools\\fragile.exe' }), parseLnkTarget],
    [shortcutFile({ target: 'D:\\Tools\\fragile.exe', itemListOnly: true }), parseLnkTarget],
    [shortcutFile({ target: '%TOOLS%\\fragile.exe', args: '-x' }), parseLnkTarget],
  ];
  for (const [sample, read] of readers) {
    // Each call starts a new generator, so a failing seed can be replayed for one reader without
    // the others. The results are not looked at.
    for (let seed = 1; seed <= 1000; seed++) assert.doesNotThrow(() => read(damaged(sample, numbersFrom(seed))));
  }
});
