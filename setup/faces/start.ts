// A launch that is not the hub: answers `setupApi`, then opens the Setup window or runs the uninstall helper.
import { PAGE_APIS } from '../../bridge/page.ts';
import type { InstallDone, SetupHandlers, SetupProgress } from '../../bridge/setup.ts';
import type { ShellWindow } from '../../platform/platform.ts';
import { quitAfter } from '../helpers/quit.ts';
import { effectiveInstallDir, probeInstallDir, resolvedSetupDir } from '../layout/install-dir.ts';
import { beginUninstall } from './begin-uninstall.ts';
import { createInstall } from './install.ts';
import { launchInstalled } from './launch.ts';
import type { FaceParts } from './parts.ts';
import { createAttemptRecords } from './records.ts';
import { createUninstallHelper } from './uninstall-helper.ts';
import { createSetupWindow } from './windows.ts';

const { prefix } = PAGE_APIS.setupApi;

/**
 * Registers the answers first and opens the window only on "ready", so the page finds its handlers
 * in place as soon as it loads.
 */
export function startSetupFace(parts: FaceParts) {
  const { platform, launch } = parts;
  const { app, bridge, blockingFiles: files, system } = platform;
  const isHelper = launch.mode === 'uninstall-helper';
  // Null before "ready", after the window has closed, and for the whole run of the helper. The
  // functions below read it when they are called, so they get the window of that moment.
  let setupWindow: ShellWindow | null = null;
  // The link between install and launchInstalled: it says where the hub went, which need not be
  // the default folder.
  let lastInstallResult: InstallDone | null = null;

  const sendSetupProgress = (progress: SetupProgress) => bridge.push(setupWindow, `${prefix}onProgress`, progress);
  const { persistOutcome, saveInstallReport } = createAttemptRecords(parts);
  const install = createInstall({ ...parts, persistOutcome, sendSetupProgress });
  const helper = createUninstallHelper(parts);

  const handlers: SetupHandlers = {
    getInfo() {
      const folder = resolvedSetupDir(platform, launch);
      // An uninstall shows the folder as it is. The other modes show what effectiveInstallDir
      // makes of it, while alreadyInstalled is still judged by the plain folder.
      const installDir = launch.mode === 'uninstall' ? folder : effectiveInstallDir(files, folder);
      const alreadyInstalled = probeInstallDir(files, folder) !== null;
      return { mode: launch.mode, version: app.version, installDir, alreadyInstalled };
    },
    async install(options) {
      // Calls the function from createInstall, not this method: a method's name is not in scope
      // inside its own body.
      const answer = await install(options);
      // A failed attempt leaves the earlier result alone, so a hub installed before it can still
      // be launched.
      if (answer.ok) lastInstallResult = answer;
      return answer;
    },
    async chooseInstallDir(startAt) {
      const title = 'Choose the Zolvarin install folder';
      try {
        const path = await system.pickFolder({ title, startAt: startAt || undefined, parent: setupWindow });
        // A cancelled dialog is no error: the page gets "canceled" and no sentence to show.
        return path ? { ok: true, path } : { ok: false, canceled: true };
      } catch {
        return { ok: false, error: 'The folder picker could not be opened.' };
      }
    },
    launchInstalled: () => launchInstalled(parts, lastInstallResult),
    // Data is deleted only on an explicit false; a missing choice keeps it.
    beginUninstall: ({ keepData }) => beginUninstall(parts, keepData !== false),
    saveInstallReport,
    getUninstallResult: helper.getUninstallResult,
    async finishUninstall() {
      // Only the helper is a copy made to be thrown away.
      if (isHelper) await helper.finishUninstall();
      return { ok: true };
    },
    close() {
      quitAfter(platform, 50);
      return { ok: true };
    },
  };
  // The key in the object is the name the page calls, such as "install" behind the prefix. A
  // handler added above is therefore answered without further wiring.
  for (const [name, handler] of Object.entries(handlers)) bridge.answer(prefix + name, sent => handler(sent as never));

  app.on('ready', () => {
    // The helper goes its own way and leaves setupWindow null; no Setup window is created here for
    // it.
    if (isHelper) return void helper.run();
    setupWindow = createSetupWindow(parts);
    // An install can outlast its window. Forgetting the window keeps later progress from being
    // sent to one that is gone.
    setupWindow.on('closed', () => {
      setupWindow = null;
    });
  });
}
