/*
 * Each test installs the program on a made-up PC, adds files, links, registry values or a running
 * process, then runs the cleanup and compares its report and what is left on disk with what should
 * remain. The shared setup stages the helper right after the install and hands back the cleanup as
 * a closure, so a test can change the PC in between. Most expectations compare whole folders, so a
 * file too many fails a test just as one too few does.
 */
import assert from 'node:assert/strict';
import { symlinkSync } from 'node:fs';
import { type TestContext, test } from 'node:test';
import { NSIS_GUID, RUNONCE_KEY_PATH } from '../names.ts';
import { contentsOf, layIn, ROOT, setupOnPc } from '../testing.ts';
import { performUninstallCleanup } from './cleanup.ts';
import { resolveUninstallSourceDir, stageUninstallHelper } from './helper-staging.ts';

const APPDATA = 'C:\\Users\\Player\\AppData\\Roaming';
const DATA = `${APPDATA}\\Zolvarin`;
const PIN = 'Microsoft/Internet Explorer/Quick Launch/User Pinned/TaskBar/Zolvarin.lnk';
/**
 * Stands beside our data in the same folder and must survive the uninstalls that delete that data.
 */
const THEIRS = { 'Other/settings': 'theirs' };
const LOCAL = 'C:\\Users\\Player\\AppData\\Local';
const OUR_DATA = { 'Zolvarin/library': 'mine', 'zolvarin-hub/cache': '' };

async function installed(t: TestContext, installDir = ROOT) {
  const setup = setupOnPc(t);
  const { files, machine, adapter } = setup;
  await setup.install('0.6.0', { installDir });
  // The taskbar pin lies under the same roaming folder as the data, so a later comparison of that
  // folder also shows whether the pin is gone.
  layIn(files, APPDATA, { ...THEIRS, ...OUR_DATA, [PIN]: '' });
  const helperDir = `${machine.app.folders.temp}\\Zolvarin-Uninstall-1`;
  // Staging has to follow the install: the source is the folder of the current version, and
  // staging throws when the program is not in the copy.
  stageUninstallHelper(files, { sourceDir: resolveUninstallSourceDir(files, installDir, ''), helperDir });
  // The request is spread last, so a test can replace even the install folder. Without keepData
  // the library is expected to stay.
  const uninstall = (request = {}) =>
    performUninstallCleanup(machine, { installDir, adapter, dataDir: DATA, helperDir, ...request });
  return { ...setup, uninstall };
}

for (const keepData of [true, false]) {
  test(`an uninstall that ${keepData ? 'keeps' : 'deletes'} the data leaves nothing else of ours and all of theirs`, async t => {
    const { pc, files, adapter, uninstall, names } = await installed(t);
    // The updater folder bears the name of the install folder plus a suffix but holds a foreign
    // file, so it has to be refused, not removed.
    layIn(files, 'C:\\Dunmarrow', { 'Zolvarin-updater/x': 'theirs', 'Games/save': 'theirs' });
    // A link inside the install folder leads to games outside it. Removal must take the link and
    // not follow it, or Games/save would be lost.
    symlinkSync(pc.locate('C:\\Dunmarrow\\Games'), pc.locate(`${ROOT}\\games`));
    pc.registry.set(`HKLM\\Software\\${NSIS_GUID}`, { InstallLocation: ROOT });
    // The key name merely begins like ours, which catches a cleanup that matches by prefix.
    pc.registry.set('HKCU\\Software\\Zolvarin2', { Theirs: 'yes' });
    layIn(files, APPDATA, { 'zolvarin-window/lockfile': '' });
    layIn(files, LOCAL, { 'zolvarin-hub-updater/pending/Setup.exe': '' });
    const report = await uninstall({ keepData });

    // A refusal does not spoil the result: ok stays true and nothing counts as a straggler, though
    // the foreign folder is named.
    assert.deepEqual([report.ok, report.stragglers, report.refusals], [true, [], [`${ROOT}-updater`]]);
    assert.deepEqual(contentsOf(files, 'C:\\Dunmarrow'), { 'Zolvarin-updater/x': 'theirs', 'Games/save': 'theirs' });
    // Spreading false adds nothing, so with keepData false just the foreign settings are expected.
    // The pin is missing from both expectations.
    assert.deepEqual(contentsOf(files, APPDATA), { ...THEIRS, ...(keepData && OUR_DATA) });
    // Both listings are joined: an empty desktop and a local folder with nothing but Temp give
    // exactly this one entry.
    assert.deepEqual([...names('C:\\Users\\Player\\Desktop'), ...names(LOCAL)], ['Temp']);
    assert.ok(!files.exists(`${APPDATA}\\zolvarin-window`));
    assert.deepEqual([adapter.readRecordSync(), pc.registry.get('HKCU\\Software\\Zolvarin2', 'Theirs')], [null, 'yes']);
    assert.equal(report.legacyDataRemoved, keepData ? undefined : true);
  });
}

test('what stays is named, and the rest of the program is left to the next sign-in', async t => {
  const { pc, files, machine, uninstall, refuse } = await installed(t);
  // The refusals below do not match the install folder, so this running program is what makes that
  // folder a straggler.
  pc.processes.start(`${ROOT}\\versions\\0.6.0\\Zolvarin.exe`);
  pc.script((tool, [verb]) => (tool === 'reg' && verb === 'delete' ? { code: 1 } : undefined));
  // The dollar sign limits the second pattern to paths that end at the data folder, so its
  // neighbours with longer names can still be removed.
  refuse('remove', /TaskBar|Roaming\\Zolvarin$/);
  const report = await uninstall({ keepData: false });

  assert.deepEqual(
    [report.ok, report.registrationRemoved, report.error],
    [false, false, 'Some program files could not be removed.'],
  );
  // These are the names shown to the user instead of paths, and the comparison fixes their order
  // too.
  assert.deepEqual(report.stragglerLabels, [
    'The taskbar shortcut',
    'The Zolvarin install folder',
    'Your library and settings folder',
  ]);
  const agent = `${machine.app.folders.temp}\\Zolvarin-Cleanup`;
  // Each path has its own quotes, because a temp path with a blank would otherwise split into
  // several arguments.
  assert.equal(
    pc.registry.get(RUNONCE_KEY_PATH, 'Zolvarin-Cleanup'),
    `"${agent}\\brisvale-host.exe" cleanup "${agent}\\cleanup-manifest.json"`,
  );
  const { root, paths } = JSON.parse(files.readText(`${agent}\\cleanup-manifest.json`));
  // Of the three stragglers just the install folder is handed on. The pin and the data folder are
  // not in the list, and the root is the parent of what is to be removed.
  assert.deepEqual([report.residueScheduled, root, paths], [true, 'C:\\Dunmarrow', [ROOT]]);
});

test('a folder of games, a whole drive or the kept library is never removed as the install folder', async t => {
  // Each pair is where the program was installed and which folder the uninstall is told to remove.
  // In the first two they differ and the request must fail; in the others the program really sits
  // in a shared folder, a drive root or the data folder.
  for (const [installDir, aimedAt] of [
    [ROOT, 'D:\\Games'],
    [ROOT, 'D:\\Chat'],
    ['D:\\Games', 'D:\\Games'],
    ['D:\\Chat', 'D:\\Chat'],
    ['D:\\', 'D:\\'],
    [DATA, DATA],
  ]) {
    const { files, uninstall } = await installed(t, installDir);
    // Chat contains ffmpeg.dll and resources/app.asar, names that the last test lays in as ours.
    // Beside a foreign program they must not mark the folder as ours.
    const theirs = {
      'Chat/chat.exe': 'theirs',
      'Chat/ffmpeg.dll': 'theirs',
      'Chat/resources/app.asar': 'theirs',
      'Games/Orbit/orbit.exe': 'theirs',
      'Games/resources/map': 'theirs',
      'locales/list': 'theirs',
    };
    layIn(files, 'D:\\', theirs);
    const report = await uninstall({ installDir: aimedAt });
    // Comparing the whole drive proves both halves: the foreign files are intact, and where the
    // program was installed there, its own files are gone. The library stays because keepData was
    // left out.
    assert.deepEqual([contentsOf(files, 'D:\\'), contentsOf(files, DATA)], [theirs, { library: 'mine' }]);
    // With ROOT and D:\Games the folders differ, so ok is false; with D:\Games twice it is true.
    // The folder itself stays either way, and nothing is left for the next sign-in.
    assert.deepEqual(
      [report.ok, report.installDirRemoved, report.residueScheduled],
      [aimedAt === installDir, false, false],
    );
  }
});

test('other things in the install folder stay, and so does a library that is to be kept', async t => {
  // The game keeps its own folder under versions, a name our layout uses too, so versions cannot
  // be removed blindly.
  const theirs = { 'Orbit/orbit.exe': 'theirs', 'versions/1.20.1/game.jar': 'theirs' };
  // Both storage files have the same path. Only the text inside tells our library from the data of
  // another program.
  const library = { 'data/Local Storage/leveldb/000003.log': '_file:// game-dashboard-apps-v1 []' };
  const otherProgram = { 'data/Local Storage/leveldb/000003.log': '_file:// theme dark' };
  // With both kinds in the folder and keepData false, the library goes and the foreign files stay;
  // the same library alone leaves nothing. A data folder without our storage stays even when data
  // is to be deleted.
  const cases: [holds: Record<string, string>, keepData: boolean, stays: Record<string, string>][] = [
    [{ ...theirs, ...library }, true, { ...theirs, ...library }],
    [{ ...theirs, ...library }, false, theirs],
    [{ 'data/map': 'theirs' }, false, { 'data/map': 'theirs' }],
    [otherProgram, false, otherProgram],
    [library, true, library],
    [library, false, {}],
  ];
  for (const [holds, keepData, stays] of cases) {
    const { files, install, uninstall } = await installed(t, 'D:\\Zolvarin');
    layIn(files, 'D:\\Zolvarin', holds);
    layIn(files, `${APPDATA}\\zolvarin-window`, library);
    // The updates run after the files are laid in, so they too must leave those files alone.
    for (const version of ['0.7.0', '0.8.0']) await install(version, { installDir: 'D:\\Zolvarin' });
    const { ok } = await uninstall({ keepData });
    // The install folder may be gone altogether, which counts as empty here.
    const left = files.exists('D:\\Zolvarin') ? contentsOf(files, 'D:\\Zolvarin') : {};
    // The storage in the window folder is expected to stay in each case, including those that
    // delete the data.
    assert.deepEqual([ok, left, contentsOf(files, `${APPDATA}\\zolvarin-window`)], [true, stays, library]);
  }
});

test('data behind a link is not called deleted while it is there', async t => {
  // Behind the first link the library survives, so ok is false and the link's path is a straggler.
  // Behind the second nothing is left, so ok is true and the link is gone.
  for (const [leadsTo, stays] of [
    ['D:\\Library', { library: 'mine' }],
    [`${APPDATA}\\com.dunmarrow.zolvarin`, {}],
  ] as const) {
    const { pc, files, uninstall } = await installed(t);
    // The real folder has to go first, since a link cannot be made where a folder already stands.
    files.remove(DATA);
    layIn(files, leadsTo, { library: 'mine' });
    symlinkSync(pc.locate(leadsTo), pc.locate(DATA));
    const { ok, stragglers } = await uninstall({ keepData: false });
    const isLeft = 'library' in stays;
    assert.deepEqual([ok, stragglers], [!isLeft, isLeft ? [DATA] : []]);
    assert.deepEqual(isLeft ? contentsOf(files, DATA) : {}, stays);
    // The listing is searched for the name itself, so a link left behind without its target would
    // still be noticed.
    assert.equal(
      files.list(APPDATA).some(({ name }) => name === 'Zolvarin'),
      isLeft,
    );
  }
});

test('an install folder that is a link to another drive is emptied there', async t => {
  const { pc, files, install, uninstall } = await installed(t);
  // The helper was already staged in the temp folder, so removing the first install does not
  // affect it. The second install then goes through the link.
  files.remove(ROOT);
  files.makeDir('D:\\Big');
  symlinkSync(pc.locate('D:\\Big'), pc.locate(ROOT));
  await install('0.6.0');
  // Makes sure the install really landed behind the link; otherwise an empty folder at the end
  // would prove nothing.
  assert.ok(files.exists('D:\\Big\\versions'));
  assert.equal((await uninstall()).ok, true);
  assert.deepEqual(contentsOf(files, 'D:\\Big'), {});
});

test('of a folder without our name, only our part is left to the next sign-in', async t => {
  const { pc, files, machine, uninstall } = await installed(t, 'D:\\Games');
  pc.processes.start('D:\\Games\\versions\\0.6.0\\Zolvarin.exe');
  assert.equal((await uninstall()).residueScheduled, true);
  const { paths } = JSON.parse(files.readText(`${machine.app.folders.temp}\\Zolvarin-Cleanup\\cleanup-manifest.json`));
  // The running program blocks the removal as in the earlier test, but there the whole install
  // folder was scheduled. Here the folder's name is not ours, so just versions is.
  assert.deepEqual(paths, ['D:\\Games\\versions']);
});

test('a folder of any name goes whole when all in it is ours', async t => {
  const { files, uninstall } = await installed(t, 'D:\\Hub');
  // None of these belongs to the fresh install, yet each counts as ours: parts of the flat layout
  // and a leftover named after current.json. One foreign file would keep the folder.
  layIn(files, 'D:\\Hub', { 'resources/app.asar': 'of the flat layout', 'ffmpeg.dll': '', 'current.json.tmp-7': '' });
  assert.equal((await uninstall()).installDirRemoved, true);
});
