import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { LibraryGame } from '../../../core/stores/model.ts';
import { overrides } from '../../../core/stores/overrides.ts';
import { entryOf, type FoundProgram, isSameApp } from '../apps/entries.ts';
import { gameDuplicateTest, type ImportCandidate } from './duplicates.ts';
import { installedChanges, movedGames } from './installed.ts';

const game = (title: string, platform: string, more: Partial<LibraryGame> = {}): LibraryGame => ({
  key: title,
  title,
  platform,
  appid: null,
  hours: '',
  installed: true,
  rating: 0,
  cover: false,
  ...more,
});

const found = (name: string, launcher: string, more: Partial<ImportCandidate> = {}): ImportCandidate => ({
  name,
  launcher,
  appid: null,
  installDir: '',
  exe: '',
  source: '',
  epicAppName: '',
  ...more,
});

test('a found game repeats a library game by its place, or within one source by id or name', () => {
  overrides.Moved = { exePath: 'E:\\moved.exe' };
  const cases: [LibraryGame, ImportCandidate, isSame: boolean][] = [
    [game('Overwatch 2', 'battlenet'), found('Overwatch', 'battlenet'), true],
    [game('Overwatch 2', 'steam'), found('Overwatch', 'battlenet'), false],
    [game('Content Warning', 'epic'), found('Content', 'epic'), false],
    [game('Renamed', 'steam', { appid: 620 }), found('Orbit', 'steam', { appid: 620 }), true],
    [game('One', 'gog', { installDir: 'D:\\Games\\A' }), found('Other', 'ea', { installDir: 'd:\\games\\a' }), true],
    [game('Moved', 'gog', { exe: 'D:\\old.exe' }), found('Other', 'ea', { exe: 'e:\\MOVED.exe' }), true],
    [game('Orbit', ''), found('Orbit DX12', 'xbox'), true],
    [game('東方', 'epic'), found('原神', 'epic'), false],
    [game('Корсары 2', 'gog'), found('Космические рейнджеры 2', 'gog'), false],
    [game('Gezeiten', 'ea'), found('Tide', 'ea', { localName: 'Gezeiten', installDir: 'E:\\moved' }), true],
    [game('Gezeiten', 'ea'), found('Tide', 'ea'), false],
    [game('Корсары 2', 'gog'), found('КОРСАРЫ: 2', 'gog'), true],
  ];
  for (const [known, candidate, isSame] of cases) {
    assert.equal(gameDuplicateTest([known])(candidate), isSame ? known : null, `${known.title} and ${candidate.name}`);
  }
  const two = [game('Orbit', 'epic'), game('Other', 'gog', { exe: 'a.exe' })];
  assert.equal(gameDuplicateTest(two)(found('Orbit', 'epic', { exe: 'a.exe' })), two[0]);
});

test('a web app is not its browser, whichever of them was imported first', () => {
  const browser = { name: 'Browser', exe: 'C:\\browser.exe', installDir: 'C:' };
  const mail = { ...browser, name: 'Mail', args: '--app=mail' };
  const cases: [imported: FoundProgram, found: FoundProgram, isSame: boolean][] = [
    [mail, browser, false],
    [browser, mail, false],
    [{ ...mail, name: 'My mail' }, mail, true],
    [{ ...browser, name: 'My browser', args: '' }, browser, true],
    [{ ...browser, args: '--private' }, browser, true],
  ];
  for (const [imported, known, isSame] of cases) {
    assert.equal(isSameApp(entryOf(imported), known), isSame, `${imported.name} and ${known.name}`);
  }
});

test('a scan takes the installed flag only from games that it would have found', () => {
  const imported = { userAdded: true, importSource: 'scan' } as const;
  const games = [
    game('steam', 'steam', { appid: 1 }),
    ...['epic', 'gog', 'ubisoft', 'ea', 'xbox', 'battlenet', 'riot', 'standalone'].map(id => game(id, id, imported)),
    game('by hand', 'epic', { userAdded: true }),
    game('from a folder', 'xbox', { ...imported, importSource: 'folder-scan' }),
    game('still there', 'gog', imported),
    game('back again', 'gog', { ...imported, installed: false }),
  ];
  const scan = [found('still there', 'gog'), found('back again', 'gog')];
  const titles = (list: LibraryGame[]) => list.map(({ title }) => title).join(' ');
  const unmarkedWhenFailed = {
    '': 'steam epic gog ubisoft ea xbox battlenet riot',
    'steam epic': 'gog ubisoft ea xbox battlenet riot',
    'registry riot': 'steam epic xbox battlenet',
    'ubisoft-folder battlenet xbox': 'steam epic gog ea riot',
    'games-folders': 'steam epic gog ubisoft ea',
  };
  for (const [failed, unmarked] of Object.entries(unmarkedWhenFailed)) {
    const errors = failed.split(' ').map(source => `${source}: EPERM: C:\\`);
    const changes = installedChanges(games, scan, errors);
    assert.deepEqual([titles(changes.marked), titles(changes.unmarked)], ['back again', unmarked]);
  }
});

test('an imported game takes over what a new scan knows of its place; one added by hand stays as typed', () => {
  const launch = { url: 'uplay://launch/635/0' };
  const imported = {
    userAdded: true,
    importSource: 'registry-ubisoft',
    launcher: 'ubisoft',
    installDir: 'C:\\A',
  } as const;
  const cases: [library: Partial<LibraryGame>, scan: Partial<ImportCandidate>, place: object | undefined][] = [
    [{ exe: 'C:\\A\\a.exe' }, { launch }, { exe: 'C:\\A\\a.exe', installDir: 'C:\\A', launch }],
    [{ exe: '' }, { exe: 'D:\\a.exe', installDir: 'D:' }, { exe: 'D:\\a.exe', installDir: 'D:', launch: undefined }],
    [{ exe: 'C:\\A\\a.exe', launch }, { exe: 'C:\\A\\a.exe', launch: { ...launch } }, undefined],
    [{ importSource: '' }, { launch }, undefined],
    [{ launcher: 'standalone' }, { launch }, undefined],
    [
      { launcher: 'standalone', importSource: 'games-folder-standalone', exe: 'C:\\A\\a.exe' },
      { launch },
      { exe: 'C:\\A\\a.exe', installDir: 'C:\\A', launch },
    ],
  ];
  for (const [library, scan, place] of cases) {
    const known = game('Orbit', 'ubisoft', { ...imported, ...library });
    const moved = movedGames([known], [found('Orbit', 'ubisoft', { installDir: 'C:\\A', ...scan })]);
    assert.deepEqual(moved.get(known), place, JSON.stringify([library, scan]));
  }
});

test('another copy of the same name does not take the place of an imported game', () => {
  const place = (drive: string) => ({ exe: `${drive}:\\Orbit\\orbit.exe`, installDir: `${drive}:\\Orbit` });
  const startsAfter = (importSource: string, ...drives: string[]) => {
    const known = game('Orbit', 'gog', { userAdded: true, importSource, launcher: 'gog', ...place('E') });
    const scan = drives.map(drive => found(drive === 'F' ? 'Orbit DX12' : 'Orbit', 'gog', place(drive)));
    return movedGames([known], scan).get(known)?.exe?.charAt(0) ?? 'E';
  };
  assert.equal(startsAfter('registry-gog', 'F', 'E'), 'E');
  assert.equal(startsAfter('registry-gog', 'E', 'F'), 'E');
  assert.equal(startsAfter('registry-gog', 'D'), 'D', 'it has moved');
  assert.equal(startsAfter('folder-scan', 'D'), 'E', 'the user has picked its folder');
});
