import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setGamingRoot } from '../../../platform/standin/pc/install/games.ts';
import { freshPc, lay } from '../../../platform/standin/pc/testing.ts';
import { scanGamesFolders } from './game-folders.ts';
import { parseGamingRoot, scanXboxGames } from './xbox.ts';

const MARKER = 'MicrosoftGame.config';

test('an add-on is no game', t => {
  const pc = freshPc(t);
  const addOns = [
    '<AllowedProducts><AllowedProduct>9NOVA</AllowedProduct></AllowedProducts>',
    '<MainPackageDependency Name="Nova" />',
  ];
  addOns.forEach((content, at) => {
    lay(pc, {
      [`C:\\XboxGames\\Nova - Songs ${at}\\Content\\${MARKER}`]: content,
      [`C:\\Games\\Nova - Maps ${at}\\${MARKER}`]: content,
      [`C:\\Games\\XboxGames\\Nova - Skins ${at}\\${MARKER}`]: content,
    });
  });
  lay(pc, {
    [`C:\\XboxGames\\Nova\\Content\\${MARKER}`]: addOns[0] ?? '',
    'C:\\XboxGames\\Nova\\Content\\nova.exe': 1,
  });
  const { games, diagnostics } = scanXboxGames(pc, ['C:']);
  assert.deepEqual(
    [...games, ...scanGamesFolders(pc, ['C:']).games].map(({ name }) => name),
    ['Nova'],
  );
  assert.deepEqual(diagnostics.unmatched, []);
});

test('the marker file makes a game of its folder or of the folder around it', t => {
  const generic = 'generic folder name ("Content" is not a game)';
  const cases: {
    files: Record<string, number>;
    games: [name: string, installDir: string, exe: string][];
    unmatched?: [folder: string, reason: string][];
    markersSeen?: number;
  }[] = [
    {
      files: { [`C:\\XboxGames\\Nova\\Content\\${MARKER}`]: 1, 'C:\\XboxGames\\Nova\\Content\\nova.exe': 9 },
      games: [['Nova', 'C:\\XboxGames\\Nova', 'C:\\XboxGames\\Nova\\Content\\nova.exe']],
    },
    {
      files: { [`C:\\XboxGames\\Studio\\Nova™\\${MARKER}`]: 1 },
      games: [['Nova', 'C:\\XboxGames\\Studio\\Nova™', '']],
      unmatched: [['C:\\XboxGames\\Studio', `no ${MARKER}`]],
    },
    {
      files: { [`C:\\XboxGames\\Nova\\${MARKER}`]: 1, [`C:\\XboxGames\\Nova\\Extras\\${MARKER}`]: 1 },
      games: [['Nova', 'C:\\XboxGames\\Nova', '']],
      unmatched: [['C:\\XboxGames\\Nova\\Extras', 'subfolder of an already-found game']],
      markersSeen: 2,
    },
    {
      files: { [`C:\\Games\\Content\\${MARKER}`]: 1 },
      games: [],
      unmatched: [['C:\\Games\\Content', generic]],
    },
    {
      files: { [`C:\\Games\\XboxGames\\Content\\${MARKER}`]: 1 },
      games: [],
      unmatched: [['C:\\Games\\XboxGames\\Content', generic]],
    },
    {
      files: { [`C:\\Program Files\\WindowsApps\\Studio.Nova_1.0.0.0_x64__id\\${MARKER}`]: 1 },
      games: [['Nova', 'C:\\Program Files\\WindowsApps\\Studio.Nova_1.0.0.0_x64__id', '']],
    },
    {
      files: { [`C:\\XboxGames\\Nova\\${MARKER}`]: 1, [`D:\\Games\\nova!\\${MARKER}`]: 1 },
      games: [['Nova', 'C:\\XboxGames\\Nova', '']],
      markersSeen: 2,
    },
  ];
  const pc = freshPc(t);
  // As on a PC whose owner has taken the Store's folder over.
  pc.machine.change(({ denied }) => denied.splice(0));
  for (const { files, games, unmatched = [], markersSeen = 1 } of cases) {
    lay(pc, files);
    const found = scanXboxGames(pc, ['C:', 'D:']);
    const name = Object.keys(files).join();
    assert.deepEqual(
      found.games.map(game => [game.name, game.installDir, game.exe]),
      games,
      name,
    );
    assert.deepEqual(
      found.diagnostics.unmatched.map(({ folder, reason }) => [folder, reason]),
      unmatched,
      name,
    );
    assert.deepEqual([found.diagnostics.markersSeen, found.diagnostics.gamesFound], [markersSeen, games.length], name);
    for (const folder of ['C:\\XboxGames', 'C:\\Games', 'C:\\Program Files\\WindowsApps', 'D:\\Games'])
      pc.blockingFiles.remove(folder);
  }
});

test("a game is known by the program that its marker names, and started by the Xbox app's helper", t => {
  const pc = freshPc(t);
  const content = 'C:\\XboxGames\\Nova\\Content';
  const named = (...programs: string[]) =>
    `<ExecutableList>${programs.map(name => `<Executable Id="A" Name="${name}" />`).join('\n')}</ExecutableList>`;
  const cases: [marker: string, exe: string][] = [
    [named('Nova/Win/Nova.exe', 'editor.exe'), 'Nova\\Win\\Nova.exe'],
    [named('Gone.exe', 'editor.exe'), 'editor.exe'],
    [named('Gone.exe'), 'large.exe'],
  ];
  const helper = `${content}\\gamelaunchhelper.exe`;
  lay(pc, {
    [`${content}\\Nova\\Win\\Nova.exe`]: 1,
    [`${content}\\editor.exe`]: 1,
    [`${content}\\large.exe`]: 9,
    [helper]: 2,
  });
  for (const [marker, exe] of cases) {
    lay(pc, { [`${content}\\${MARKER}`]: marker });
    const [game] = scanXboxGames(pc, ['C:']).games;
    assert.deepEqual([game?.exe, game?.launch], [`${content}\\${exe}`, { exe: helper }], marker);
  }
  pc.blockingFiles.remove(helper);
  assert.equal(scanXboxGames(pc, ['C:']).games[0]?.launch, undefined);
});

test("a title keeps the signs that a folder's name cannot hold, and no other name replaces the folder's", t => {
  const pc = freshPc(t);
  const cases: [shown: string, name: string][] = [
    ['Nova: The Tide Collection™', 'Nova: The Tide Collection'],
    ['ms-resource:AppDisplayName', 'Nova- The Tide Collection'],
    ['Nova', 'Nova- The Tide Collection'],
    ['Nova&#58; The Tide Collection', 'Nova: The Tide Collection'],
  ];
  for (const folder of ['C:\\XboxGames\\Nova- The Tide Collection\\Content', 'C:\\Games\\Nova- The Tide Collection']) {
    for (const [shown, name] of cases) {
      lay(pc, { [`${folder}\\${MARKER}`]: `<Game><ShellVisuals Logo="a.png" DefaultDisplayName="${shown}" /></Game>` });
      const found = [...scanXboxGames(pc, ['C:']).games, ...scanGamesFolders(pc, ['C:']).games];
      assert.deepEqual([...new Set(found.map(game => game.name))], [name], shown);
    }
    pc.blockingFiles.remove(folder);
  }
});

test('where it looked is told, with what could not be read', t => {
  const pc = freshPc(t);
  lay(pc, {
    'C:\\Program Files\\WindowsApps\\': 0,
    'C:\\XboxGames\\': 0,
    [`D:\\MyGames\\Nova\\${MARKER}`]: 1,
  });
  setGamingRoot(pc, 'C', '.\\XboxGames\\');
  setGamingRoot(pc, 'D', 'MyGames');
  for (let folder = 0; folder < 10; folder++) lay(pc, { [`C:\\XboxGames\\Empty ${folder}\\`]: 0 });
  pc.machine.change(({ denied }) => denied.push('C:\\Program Files\\WindowsApps', 'C:\\XboxGames\\Empty 3'));
  const { games, diagnostics } = scanXboxGames(pc, ['C:', 'D:']);
  assert.deepEqual(
    games.map(({ name, source }) => [name, source]),
    [['Nova', 'xbox-gamingroot']],
  );
  const roots = ['C:\\XboxGames', 'C:\\Games', 'C:\\WindowsApps', 'D:\\XboxGames', 'D:\\Games', 'D:\\WindowsApps'];
  assert.deepEqual(diagnostics.rootsChecked, ['C:\\Program Files\\WindowsApps', ...roots, 'D:\\MyGames']);
  assert.deepEqual(diagnostics.rootsUnreadable, [
    { dir: 'C:\\Program Files\\WindowsApps', error: 'EPERM' },
    ...roots.slice(1).map(dir => ({ dir, error: 'ENOENT' })),
  ]);
  assert.deepEqual(diagnostics.gamingRoots, [
    { drive: 'C:', folder: 'XboxGames' },
    { drive: 'D:', folder: 'MyGames' },
  ]);
  assert.deepEqual([diagnostics.subdirsUnreadable, diagnostics.dirsChecked, diagnostics.unmatched.length], [1, 11, 8]);
});

test('a drive may name several games folders, in any language', t => {
  const pc = freshPc(t);
  const cases: [named: string[], folders: string[]][] = [
    [['Jeux Vidéo'], ['Jeux Vidéo']],
    [
      ['Игры', 'My Games\\Xbox'],
      ['Игры', 'My Games\\Xbox'],
    ],
    [['./a/b//'], ['a/b']],
    [['D:\\Games', 'a?', 'a\x01', ''], []],
  ];
  for (const [named, folders] of cases) {
    setGamingRoot(pc, 'D', ...named);
    const file = pc.blockingFiles.readRange('D:\\.GamingRoot', 0, 200);
    assert.deepEqual(parseGamingRoot(file), folders, named.join());
  }
  assert.deepEqual(parseGamingRoot(Buffer.from('RGBX')), []);
});
