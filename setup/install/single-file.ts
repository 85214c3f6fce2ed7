// The install of a Setup that has no program tree: its own executable becomes the hub.
import { joinPath } from '../../platform/paths.ts';
import { samePath } from '../disk/paths.ts';
import { retry } from '../disk/retry.ts';
import { holdsOtherProgram } from '../layout/own-entries.ts';
import { APP_EXE_NAME, STALE_NSIS_PAYLOAD, UNINSTALL_EXE_NAME } from '../names.ts';
import { registrationFailed } from '../records/events.ts';
import { BRIEF_PATIENCE, placeProgram, placeUninstaller } from './program-copy.ts';
import type { InstallRun } from './run.ts';

/**
 * The given executable is placed under the hub's name, leftovers of an older installer are swept,
 * and the uninstaller is made as a second copy before Windows is told. The program must be in
 * place before the sweep, because the sweep can remove the source. Sweeping is skipped when the
 * folder also holds another program, and a file that stays in use is only listed in
 * sweepLeftovers.
 */
async function sweepOldInstaller({ machine, installDir, guard, result }: InstallRun) {
  if (holdsOtherProgram(machine.blockingFiles, installDir)) return;
  for (const name of STALE_NSIS_PAYLOAD) {
    const path = joinPath(installDir, name);
    if (!machine.blockingFiles.exists(path)) continue;
    const { ok } = await retry(machine.clock, BRIEF_PATIENCE, () => {
      // The guard reports failure in its answer, while retry needs a throw to try again.
      if (!guard.delete(path).ok) throw new Error(`${name} is in use`);
    });
    result[ok ? 'removedStale' : 'sweepLeftovers'].push(name);
  }
}

export async function installSingleFile(run: InstallRun) {
  const { machine, adapter, installDir, version, sourceExe = '', progress, result } = run;
  const exePath = joinPath(installDir, APP_EXE_NAME);
  const uninstaller = joinPath(installDir, UNINSTALL_EXE_NAME);

  progress(20, 'Copying Zolvarin');
  // When the source already is the installed program, there is nothing to copy.
  if (!samePath(sourceExe, exePath)) placeProgram(machine.blockingFiles, sourceExe, exePath);

  progress(55, 'Tidying the install folder');
  await sweepOldInstaller(run);

  // From the placed copy: the source may have been the old uninstaller that the sweep has just removed.
  progress(65, 'Adding the uninstaller');
  // A source that is the uninstaller and has outlived the sweep is kept as it is and not
  // overwritten. If the sweep took it, a new one is made.
  const isRunningUninstaller = samePath(sourceExe, uninstaller) && machine.blockingFiles.exists(uninstaller);
  if (isRunningUninstaller || (await placeUninstaller(machine, exePath, uninstaller)))
    result.uninstallerExe = uninstaller;

  progress(75, 'Registering with Windows');
  // A failed registration is recorded as an event and does not undo the install.
  if (!(await adapter.writeRecord({ installDir, version }, { version })))
    result.events.push(registrationFailed(machine));

  progress(90, 'Creating shortcuts');
  result.shortcuts = await adapter.createShortcuts(exePath, run.wishes);
}
