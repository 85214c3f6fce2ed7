/*
 * Plays whole Setup sessions on a pretend PC, from the first install through updates and launches
 * to the uninstall. openFace starts one program there with its face, and a test then asks it what
 * the page would ask and looks at the files, registry, log and started programs that result. The
 * PC is the shared state: a program opened later on the same PC finds what an earlier one
 * installed, which gives updates and uninstalls something to work on. An uninstall takes two
 * programs, so the second is opened at the moment the first starts it. Failures are brought about
 * by replacing single platform methods.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { parentPath } from '../../platform/paths.ts';
import type { PretendPc } from '../../platform/standin/pc/index.ts';
import { downloadSetup } from '../../platform/standin/pc/own-program.ts';
import { freshPc } from '../../platform/standin/pc/testing.ts';
import { until } from '../../tests/until.ts';
import { decideLaunch } from '../launch-mode.ts';
import { CLEANUP_RUNONCE_VALUE, RUNONCE_KEY_PATH } from '../names.ts';
import { writeUpdateHandoff } from '../records/handoff.ts';
import { startSetupFace } from './start.ts';
import { runProgram } from './testing.ts';

const ROOT = 'C:\\Dunmarrow\\Zolvarin';
/**
 * The program directly in the root, which shortcuts and launches use. The hub's versioned program
 * lies deeper, as in versions\1.0.0.
 */
const STUB = `${ROOT}\\Zolvarin.exe`;
const HOME = 'C:\\Users\\Player';
const DATA = `${HOME}\\AppData\\Roaming\\Zolvarin`;
const TEMP = `${HOME}\\AppData\\Local\\Temp`;
/**
 * Compared word for word with the error that install.ts answers for a failed install, whatever the
 * cause.
 */
const REFUSED = 'The install could not finish. Your existing Zolvarin and your data were not changed.';

/**
 * Stands in for the program's entry point. The launch mode is decided from the pretend platform,
 * so the arguments in the options choose the face.
 */
function openFace(...program: Parameters<typeof runProgram>) {
  const face = runProgram(...program);
  const { platform, mainDiag } = face;
  startSetupFace({ platform, mainDiag, launch: decideLaunch(platform), iconPath: 'icon.png' });
  // startSetupFace opens its window or runs the helper only on this event, so it has to come after
  // that call has registered its listener.
  face.appEvents.emit('ready');
  // biome-ignore lint/suspicious/noExplicitAny: each test says what the answer must be
  return { ...face, ask: (name: string, sent?: unknown): Promise<any> => face.ask(`setupApi.${name}`, sent) };
}

/**
 * The version is that of the downloaded Setup, so '2.0.0' on a PC with hub 1.0.0 makes an update.
 */
const openSetup = (t: TestContext, pc: PretendPc, version = '1.0.0', options = {}) =>
  openFace(t, pc, downloadSetup(pc, version), options);

const readJson = (pc: PretendPc, path: string) => JSON.parse(pc.blockingFiles.readText(path));

/**
 * The hub gets there through a real run of the install, so later programs find the layout the
 * engine writes. The library file stands for the user's data, whose fate the uninstall tests
 * check.
 */
async function pcWithHub(t: TestContext) {
  const pc = freshPc(t);
  assert.equal((await openSetup(t, pc).ask('install')).ok, true);
  pc.blockingFiles.write(`${DATA}\\library.json`, 'my library');
  return pc;
}

/** Up to the helper's window. */
async function uninstall(t: TestContext, pc: PretendPc, keepData: boolean) {
  const face = openFace(t, pc, STUB, { args: ['--brisvale-uninstall'] });
  const helpers: ReturnType<typeof openFace>[] = [];
  // Has to be in place before beginUninstall is asked, because that call waits for the helper's
  // acknowledgement. The helper opens on the same PC with the very arguments it was given, so the
  // two programs meet through the files there.
  face.platform.commands.start = async (program, args, options) => {
    // A working folder inside the install could not be removed, so the helper has to start in the
    // temp folder.
    assert.equal(options?.cwd, TEMP);
    helpers.push(openFace(t, pc, program, { args: [...args] }));
  };
  assert.deepEqual(await face.ask('beginUninstall', { keepData }), { ok: true });
  const [helper] = helpers;
  assert.ok(helper);
  // The answer above comes as soon as the helper has shown that it lives, which can be before its
  // window is there.
  await until(() => helper.windows.length);
  return { face, helper };
}

test('a first install lands in the default folder and launches through a script', async t => {
  const pc = freshPc(t);
  const { ask, windows, pushes, started, hasQuit } = openSetup(t, pc);
  const { width, height, frame, transparent, resizable, pageApi } = windows[0]?.options ?? {};
  assert.deepEqual([width, height, frame, transparent, resizable, pageApi], [520, 700, false, true, false, 'setupApi']);
  assert.deepEqual(await ask('getInfo'), {
    mode: 'install',
    version: '1.0.0',
    installDir: ROOT,
    alreadyInstalled: false,
  });
  // Nothing is installed yet, so the launch looks in the default folder and finds no program, and
  // no attempt has left a record to save.
  assert.match((await ask('launchInstalled')).error, /program file was not found/);
  assert.equal((await ask('saveInstallReport')).error, 'There is no install report to save yet.');

  assert.equal((await ask('install', { desktop: false })).exePath, STUB);
  assert.deepEqual(pushes.at(-1), ['setupApi.onProgress', { percent: 100, text: 'Done' }]);
  assert.deepEqual(pc.blockingFiles.list(`${HOME}\\Desktop`), []);
  const { ok, stage, flow, handoffDetached, recordWriteOk } = readJson(pc, `${DATA}\\last-install-result.json`);
  // handoffDetached is null, not false: without an update marker there is no process to compare
  // the parent with.
  assert.deepEqual([ok, stage, flow, handoffDetached, recordWriteOk], [true, 'Complete', 'standalone', null, true]);
  // In a Setup that is not the helper this answers ok and does nothing else, so the Setup must
  // still be running afterwards.
  await ask('finishUninstall');
  assert.ok(!(await hasQuit()), 'only the helper removes itself');

  // "deferred" shows that the launch went through the script, which is the way for a portable
  // Setup on Windows.
  assert.deepEqual(await ask('launchInstalled'), { ok: true, exePath: STUB, deferred: true });
  assert.deepEqual(
    started.map(({ args: _, ...how }) => how),
    [{ program: 'wscript.exe', cwd: TEMP, isPortable: false }],
  );
  // The script was the only program the Setup started itself, so the hub in this list was started
  // by the script.
  assert.deepEqual(
    pc.processes.list().map(({ path }) => path),
    [STUB],
  );
  assert.ok(await hasQuit());
});

test('a chosen folder that is not ours alone gets a subfolder, and half a path or a data folder is refused', async t => {
  // Left is the folder as typed, right the root it must lead to; undefined means refused. For
  // example ' D:\Hub ' is trimmed to D:\Hub and then gets the subfolder, while Games has no drive
  // and is refused.
  const cases = {
    'D:\\': 'D:\\Zolvarin',
    'D:\\Games': 'D:\\Games\\Zolvarin',
    'D:\\Games\\Orbit': 'D:\\Games\\Orbit\\Zolvarin',
    ' D:\\Hub ': 'D:\\Hub\\Zolvarin',
    Games: undefined,
    [`${HOME}\\AppData\\Roaming\\zolvarin-hub`]: undefined,
    [DATA]: undefined,
  };
  for (const [installDir, root] of Object.entries(cases)) {
    // A PC for each case, because a hub installed by an earlier case would be updated in place and
    // the next folder ignored.
    const pc = freshPc(t);
    // Gives D:\Games\Orbit the look of another program's folder, which the install must not take
    // over.
    pc.blockingFiles.makeDir('D:\\Games\\Orbit\\resources');
    for (const name of ['orbit.exe', 'resources\\app.asar'])
      pc.blockingFiles.write(`D:\\Games\\Orbit\\${name}`, 'theirs');
    // A refused install answers without installDir, so the undefined of the table matches it.
    assert.equal((await openSetup(t, pc).ask('install', { installDir })).installDir, root);
  }
});

test('an installed hub is updated where it is, whatever folder is asked for', async t => {
  const pc = await pcWithHub(t);
  // The root already holds an install, so the typed folder is not even looked at. The empty drive
  // below shows that nothing was written there.
  assert.equal((await openSetup(t, pc, '2.0.0').ask('install', { installDir: 'D:\\Hub' })).installDir, ROOT);
  assert.deepEqual(pc.blockingFiles.list('D:\\'), []);
});

test('the folder picker answers a folder, a cancel or a sentence', async t => {
  const pc = freshPc(t);
  const { ask, platform } = openSetup(t, pc);
  // The picker's answers in the order they are used up: first a folder, then null for a cancelled
  // dialog.
  pc.picks.push('D:\\Hub', null);
  assert.deepEqual(await ask('chooseInstallDir', ROOT), { ok: true, path: 'D:\\Hub' });
  assert.deepEqual(await ask('chooseInstallDir', ''), { ok: false, canceled: true });
  platform.system.pickFolder = () => Promise.reject(new Error('no shell'));
  assert.equal((await ask('chooseInstallDir', '')).error, 'The folder picker could not be opened.');
});

test('an update onto a full disk says so, keeps the old version, uses up the marker and leaves a report', async t => {
  const pc = await pcWithHub(t);
  const { ask, platform, log } = openSetup(t, pc, '2.0.0', { args: ['--updated'] });
  const at = new Date(platform.clock.now()).toISOString();
  // The process number is one that is not the new Setup's parent, so the record must call the
  // handoff detached.
  writeUpdateHandoff(platform, DATA, { at, fromVersion: '1.0.0', toVersion: '2.0.0', pid: 2 ** 30, childPids: [] });
  // Far less than any update needs, so the engine refuses while the old version is still in place.
  platform.blockingFiles.freeSpace = () => 1000;

  const reason = 'There is not enough free space to install this update.';
  assert.deepEqual(await ask('install'), { ok: false, error: REFUSED, reason });
  // The stage in the line is the last progress text before the failure. The cause in brackets
  // carries the detail that the page's reason leaves out.
  assert.match(
    log.at(-1) ?? '',
    /^\[setup\] install failed during Closing Zolvarin: There is .* \[cause: the update needs/,
  );
  // The marker goes after a failure too, or the next Setup run by hand would count as this update.
  assert.ok(!pc.blockingFiles.exists(`${DATA}\\update-handoff.json`));
  // Starting the root program again shows which version it leads to, and it must still be the old
  // one.
  assert.equal(runProgram(t, pc, STUB).platform.app.version, '1.0.0');

  const { fileName, path } = await ask('saveInstallReport');
  // The version in the name is that of the Setup that failed, 2.0.0, not of the hub that stayed.
  assert.match(fileName, /^zolvarin-install-report-2\.0\.0-\d{4}-\d\d-\d\d-\d{4}\.json$/);
  const { ok, flow, mode, handoffDetached, closeVerdict } = readJson(pc, path);
  assert.deepEqual(
    [ok, flow, mode, handoffDetached, closeVerdict.result],
    [false, 'updater', 'update', true, 'graceful'],
  );
});

test('neither a data folder that takes no record nor a program that does not start undoes an install', async t => {
  const pc = freshPc(t);
  // With a file where the data folder belongs, no record can be written inside it, and the one in
  // the temp folder must say so through recordWriteOk.
  pc.blockingFiles.write(DATA, 'a file in the folder’s place');
  const { ask, platform, hasQuit } = openSetup(t, pc);
  assert.equal((await ask('install')).ok, true);
  assert.equal(readJson(pc, `${TEMP}\\Zolvarin-Setup-Data\\last-install-result.json`).recordWriteOk, false);

  // Breaks both ways to launch: the script cannot be started, and neither can the hub directly.
  // The Setup has to stay open so that its sentence can be read.
  platform.commands.start = () => Promise.reject(new Error('nothing starts here'));
  assert.match((await ask('launchInstalled')).error, /^Zolvarin is installed, but it could not be started from here\./);
  assert.ok(!(await hasQuit()));
});

test('on a Windows without VBScript the hub starts, and the next sign-in removes what an uninstall left', async t => {
  const pc = freshPc(t);
  // Makes the script host fail and leaves other tools as they are.
  pc.script(tool => (tool === 'wscript' ? {} : undefined));
  const setup = openSetup(t, pc);
  await setup.ask('install');
  // No "deferred" here: the script failed and the Setup started the hub itself, in the hub's own
  // folder.
  assert.deepEqual(await setup.ask('launchInstalled'), { ok: true, exePath: STUB });
  assert.deepEqual(setup.started, [{ program: STUB, args: [], cwd: ROOT, isPortable: false }]);

  const { helper } = await uninstall(t, pc, true);
  await helper.ask('finishUninstall');
  const folder = parentPath(helper.platform.app.exePath);
  // The helper cannot delete the folder it runs from, and the script that would do it does not run
  // on this PC.
  assert.ok(pc.blockingFiles.exists(folder));
  const command = pc.registry.get(RUNONCE_KEY_PATH, CLEANUP_RUNONCE_VALUE) ?? '';
  // Takes the tool and the manifest out of the registered command, so that the next line can play
  // the sign-in by running exactly what was left there.
  const [, tool = '', manifest = ''] = /^"(.+)" cleanup "(.+)"$/.exec(command) ?? [];
  assert.ok((await pc.commands.run(tool, ['cleanup', manifest])).ok);
  assert.ok(!pc.blockingFiles.exists(folder));
});

test('the uninstall face stays, and nothing is removed, until its helper has answered', async t => {
  const pc = await pcWithHub(t);
  // Here the start is not replaced, so it is noted but no helper opens, and the wait for the
  // acknowledgement runs out.
  const face = openFace(t, pc, STUB, { args: ['--brisvale-uninstall'] });
  assert.equal((await face.ask('beginUninstall')).error, 'The uninstaller could not start. Nothing was removed.');
  assert.equal(face.log.at(-1), '[setup] uninstall helper did not start: no start acknowledgement within 20s');
  // No choice was sent with the request, and a missing choice has to mean that the data is kept.
  assert.ok(face.started[0]?.args.includes('--data-choice=keep'));
  assert.ok(pc.blockingFiles.exists(STUB) && !(await face.hasQuit()));
});

for (const keepData of [true, false]) {
  test(`an uninstall that ${keepData ? 'keeps' : 'deletes'} the data closes the hub and reports`, async t => {
    const pc = await pcWithHub(t);
    // A running hub holds its program file, so the uninstall has to close it before the root can
    // go.
    pc.processes.start(`${ROOT}\\versions\\1.0.0\\Zolvarin.exe`);
    const { face, helper } = await uninstall(t, pc, keepData);
    assert.ok(await face.hasQuit());
    const report = await helper.ask('getUninstallResult');
    // The height of 640 tells the helper's window from the Setup's, which is 700 high.
    assert.deepEqual([report.ok, report.dataKept, helper.windows[0]?.options.height], [true, keepData, 640]);
    assert.deepEqual(readJson(pc, `${TEMP}\\Zolvarin-Setup-Data\\uninstall-report.json`), report);
    // The install goes either way; the library file stays exactly when keepData is true.
    assert.deepEqual([ROOT, `${DATA}\\library.json`].map(pc.blockingFiles.exists), [false, keepData]);

    await helper.ask('finishUninstall');
    helper.windows[0]?.close();
    assert.ok(await helper.hasQuit());
    // Finishing and closing the window both lead to the end of the helper, yet it must start one
    // clean-up program and quit once.
    assert.deepEqual([helper.started.length, helper.calls], [1, ['quit']]);
    assert.ok(!pc.blockingFiles.exists(helper.platform.app.exePath));
  });
}

test('a clean-up that breaks does not claim to have deleted the data', async t => {
  const pc = await pcWithHub(t);
  const { ask, platform, windows } = openSetup(t, pc, '1.0.0', {
    args: ['--brisvale-uninstall-helper', '--data-choice=delete'],
  });
  // openSetup has already set the helper going, so this breaks the run at a later pause and not at
  // its start.
  platform.clock.sleep = () => Promise.reject(new Error('broken'));
  await until(() => windows.length);
  const { ok, dataKept, error, detail } = await ask('getUninstallResult');
  // The data was to be deleted, but the run broke before that, so the report has to say that it
  // was kept.
  assert.deepEqual([ok, dataKept, detail], [false, true, 'broken']);
  assert.equal(error, 'The uninstaller hit a problem and stopped. Nothing further was removed.');
});

test('in the sandbox every step leaves its intent, and the helper shows and removes nothing of its own', async t => {
  const pc = freshPc(t);
  const env = { ZOLVARIN_SANDBOX_ROOT: 'D:\\Box' };
  const installDir = 'D:\\Box\\install';
  const { ask, started } = openSetup(t, pc, '1.0.0', { env });
  const { exePath } = await ask('install');
  assert.deepEqual(await ask('launchInstalled'), { ok: true, exePath });
  // "sanitized" is true when the environment for the hub no longer names the portable Setup file.
  assert.deepEqual(readJson(pc, 'D:\\Box\\launch-intent.json'), { exePath, installDir, sanitized: true });
  assert.deepEqual(await ask('beginUninstall', { keepData: false }), { ok: true, dryRun: true });
  assert.deepEqual(readJson(pc, 'D:\\Box\\uninstall-intent.json'), { installDir, keepData: false });
  // The hub is really started even in the sandbox. The uninstall adds no second program, as it
  // only left its record.
  assert.deepEqual(
    started.map(({ program }) => program),
    [exePath],
  );

  const helper = openSetup(t, pc, '1.0.0', { env, args: ['--brisvale-uninstall-helper'] });
  // The sandbox helper opens no window, so no page could ask it to finish: it has to quit by
  // itself.
  await until(helper.hasQuit);
  assert.equal(readJson(pc, 'D:\\Box\\uninstall-report.json').installDirRemoved, true);
  assert.deepEqual([helper.windows, helper.started], [[], []]);
});
