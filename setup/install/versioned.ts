// Installs a version beside the current one and flips the pointer. No file of a running hub is overwritten.
import { attempt } from '../../common/attempt.ts';
import { MIB } from '../../common/units.ts';
import { baseName, joinPath, parentPath } from '../../platform/paths.ts';
import { runCleanupPass } from '../cleanup/pass.ts';
import { closeAppProcesses } from '../closing/close.ts';
import { letPagesRead } from '../disk/rights.ts';
import { probeInstallDir } from '../layout/install-dir.ts';
import { holdsFlatTree } from '../layout/own-entries.ts';
import { readPointer, writePointer } from '../layout/pointer.ts';
import { resolveCurrentVersion } from '../layout/versions.ts';
import { APP_EXE_NAME, HOST_EXE_NAME, STUB_VERSION, UNINSTALL_EXE_NAME, VERSIONS_DIR_NAME } from '../names.ts';
import { type InstallEventKind, installEvent, registrationFailed } from '../records/events.ts';
import { installLockPath } from './lock.ts';
import { disposeOldTrees } from './old-trees.ts';
import { placeUninstaller } from './program-copy.ts';
import { refusal, writingRoot } from './refusal.ts';
import { createStampedShortcuts, registerVersion } from './register.ts';
import type { InstallRun } from './run.ts';
import { payloadTreeBytes } from './staging.ts';
import { placeStubFile } from './stub.ts';
import { giveUpRoom, makeRoom, writeVersion } from './version-folder.ts';

/**
 * installVersioned looks up what is installed, closes the running hub and then, under a lock file,
 * writes the new version, seats the stub and flips the pointer. Only after the flip are old trees
 * removed, the version registered and shortcuts made. The prior install is read once, before
 * anything changes, and handed down, because the later steps alter the very files it was read
 * from. Failures up to the flip are handled in layDownVersion; a later one is thrown on but leaves
 * the new version current. All steps report through run.result.
 */
const DISK_MARGIN_BYTES = 64 * MIB;

const note = ({ machine, result }: InstallRun, kind: InstallEventKind, detail: string) =>
  result.events.push(installEvent(machine, kind, detail));

function findPriorInstall({ machine: { blockingFiles: files }, adapter, installDir }: InstallRun) {
  // A record that cannot be read counts as no record, and the version then comes from the folders.
  const record = attempt(() => adapter.readRecordSync());
  const current = resolveCurrentVersion(files, installDir);
  // Beside version folders, a flat tree shows that the move from that layout was cut off.
  const flat = current ? holdsFlatTree(files, installDir) : probeInstallDir(files, installDir) !== null;
  // One reason is enough to seat the stub again: the pointer names another stub version, the root
  // has no program, a flat tree still has its own program there, or an earlier install recorded a
  // deferral.
  const needsStub =
    readPointer(files, installDir)?.stubVersion !== STUB_VERSION ||
    !files.exists(joinPath(installDir, APP_EXE_NAME)) ||
    flat ||
    Boolean(record?.stubDeferred);
  return { current, flat, needsStub, version: record?.version || current?.version || null };
}

type PriorInstall = ReturnType<typeof findPriorInstall>;

async function closeHub(run: InstallRun) {
  const { machine, installDir, watchDirs, handoff, hostToolPath, result } = run;
  const folders = watchDirs?.length ? watchDirs : [installDir, parentPath(installDir)];
  const verdict = await closeAppProcesses(machine, folders, { handoff, hostToolPath });
  const { detection } = verdict;
  result.closeVerdict = verdict;
  // The ladder keeps just the number of processes; the full verdict stays in closeVerdict.
  result.ladder.close = { result: verdict.result, processesSeen: verdict.processesSeen.length, detection };

  if (verdict.result === 'forced')
    note(run, 'app-force-closed', 'the app did not close on request and was closed by the installer');
  // A hub that would not close does not stop the install, because the new version gets a folder of
  // its own. The event is the only consequence.
  if (verdict.result === 'failed')
    note(
      run,
      'app-not-closed',
      'the app was still running when the update finished; it takes effect next time Zolvarin starts',
    );
  if (!detection.queryOk)
    note(run, 'detection-channel-failed', `process detection fell back to the ${detection.method} channel`);
}

function checkFreeSpace({ machine: { blockingFiles: files }, installDir }: InstallRun, payloadDir: string) {
  // The margin comes on top of the payload: 300 MiB of files ask for 364 MiB free.
  const needed = payloadTreeBytes(files, payloadDir) + DISK_MARGIN_BYTES;
  const free = files.freeSpace(installDir);
  // When the free space is unknown, the install goes on. An exact fit is enough.
  if (free === null || !(free < needed)) return;
  // The need is rounded up and the free space down, so a shortage never shows two equal numbers:
  // 364.2 needed and 364.1 free become 365 and 364.
  const [neededMB, freeMB] = [Math.ceil(needed / MIB), Math.max(0, Math.floor(free / MIB))];
  const why = `the update needs about ${neededMB} MB and the install drive has about ${freeMB} MB free`;
  throw refusal('disk-full', new Error(why));
}

async function seatStub(run: InstallRun, payloadDir: string, { needsStub }: PriorInstall) {
  const { machine, installDir } = run;
  const stubSource = joinPath(payloadDir, HOST_EXE_NAME);
  // payloadEntries is filled by writeVersion, so this must run after it. Without a host tool in
  // the payload there is nothing to seat, whatever the prior install needs.
  if (!run.result.payloadEntries.includes(HOST_EXE_NAME)) return 'absent';
  if (!needsStub) return 'unchanged';
  // placeStubFile answers a failure and does not throw it, so a program file in use leads to a
  // deferral and not to a rollback.
  if ((await placeStubFile(machine, { stubSource, installDir })).placed) return 'now';
  note(
    run,
    'stub-deferred',
    'the old program file was still in use; the launcher will be placed when Zolvarin next starts',
  );
  return 'deferred';
}

/** Up to and with the pointer flip; a failure on the way leaves the current version as it was. Answers the folder. */
async function layDownVersion(run: InstallRun, payloadDir: string, prior: PriorInstall): Promise<string> {
  const { machine, installDir, version, progress, result } = run;
  // This stands outside the try because there is no folder to give up until makeRoom has answered.
  const place = makeRoom(run, payloadDir, prior.current);
  const { dir } = place;
  let isSealed = false;
  try {
    progress(20, 'Copying Zolvarin');
    // The copy blocks this process; the window must get its news first.
    await machine.clock.sleep(0);
    await writeVersion(run, payloadDir, dir);
    isSealed = true;

    progress(55, 'Tidying the install folder');
    progress(65, 'Adding the uninstaller');
    result.uninstallerExe = joinPath(dir, UNINSTALL_EXE_NAME);
    await placeUninstaller(machine, joinPath(dir, APP_EXE_NAME), result.uninstallerExe);

    result.stub.placed = await seatStub(run, payloadDir, prior);
    // A deferral does not hold up the pointer. It goes into the registration, and a record that
    // carries it makes findPriorInstall ask for the stub the next time.
    result.stubDeferred = result.stub.placed === 'deferred';

    const previous = { previousVersion: prior.current?.version, previousDir: prior.current?.dirName };
    // The pointer gets the real folder name, which can differ from the version: when makeRoom had
    // to step aside, version 2.0.0 may lie in 2.0.0.attempt-1.
    await writePointer(machine, installDir, { version, dir: baseName(dir), ...previous });
    result.pointerFlipped = true;
    return dir;
  } catch (error) {
    // Once the stub has replaced a flat install's program, the sealed folder is the only hub there is.
    if (!isSealed || prior.current || place.setAside) await giveUpRoom(run, place, prior.current);
    throw error;
  }
}

async function installLocked(run: InstallRun, payloadDir: string, prior: PriorInstall) {
  const { machine, adapter, installDir, version, guard, progress, result } = run;
  // The pass comes before makeRoom, so residue it removes no longer occupies the new version's
  // folder name. The payload is named as in use because it may itself lie in a folder of the
  // install.
  const pass = await runCleanupPass(machine, { installDir, adapter, guard, budgetMs: 10_000, inUse: payloadDir });
  result.events.push(...pass.events);
  result.removedStale.push(...pass.deleted.map(path => baseName(path)));

  const versionDir = await layDownVersion(run, payloadDir, prior);
  result.versionDir = versionDir;
  // This has to wait for the flip, since until then the old trees may be all there is to run. The
  // new folder and the previous version's are spared.
  await disposeOldTrees(run, { flat: prior.flat, newDir: versionDir, previousDir: prior.current?.dir ?? '' });

  progress(75, 'Registering with Windows');
  const { stubDeferred, stub } = result;
  // Without a fresh or existing stub at the root, shortcuts must start the program in the version
  // folder. This has to be decided before the shortcuts are made from exePath.
  if (stubDeferred || stub.placed === 'absent') result.exePath = joinPath(versionDir, APP_EXE_NAME);
  const isRegistered = await registerVersion(adapter, { installDir, version, versionDir, stubDeferred });
  if (!isRegistered) result.events.push(registrationFailed(machine));

  progress(90, 'Creating shortcuts');
  result.shortcuts = await createStampedShortcuts(adapter, result.exePath, versionDir, run.wishes);
}

export async function installVersioned(run: InstallRun, payloadDir: string) {
  const { machine, installDir, guard, progress, result } = run;
  const { blockingFiles: files, app } = machine;
  const prior = findPriorInstall(run);
  result.fromVersion = prior.version;

  progress(8, 'Closing Zolvarin');
  await closeHub(run);

  // The path is worked out before the try so that the finally block can use it.
  const lock = installLockPath(installDir);
  try {
    writingRoot(() => files.makeDir(joinPath(installDir, VERSIONS_DIR_NAME)));
    await letPagesRead(run.machine, installDir);
    // Too little space is found out here, before a lock is written or a payload file copied.
    checkFreeSpace(run, payloadDir);
    // The lock must be there before the first version folder is written. isInstallRunning goes by
    // the file's age and not by the process id in it, so after 15 minutes the lock no longer
    // counts.
    writingRoot(() => files.write(lock, String(app.pid)));
    await installLocked(run, payloadDir, prior);
  } catch (error) {
    // The record of a failed attempt tells how far it came.
    throw Object.assign(error as Error, {
      closeVerdict: result.closeVerdict,
      events: [...result.events],
      layout: result.layout,
    });
  } finally {
    // The lock goes after success and failure alike; otherwise the install would seem to be
    // running until the lock had aged out.
    guard.delete(lock);
  }
}
