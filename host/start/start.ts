// The host's start. The order matters: the lock before anything is written, all handlers before any page.

import { attempt } from '../../common/attempt.ts';
import { diagReason, messageOf } from '../../common/words.ts';
import type { Platform } from '../../platform/platform.ts';
import { startSetupFace } from '../../setup/faces/start.ts';
import { decideLaunch } from '../../setup/launch-mode.ts';
import { createUpdates } from '../../setup/update/updates.ts';
import { createDiagnostics } from '../diagnostics/diagnostics.ts';
import { createHub } from '../hub.ts';
import { getIconPath } from '../window/main.ts';
import { comeToFront, takeFace } from './face.ts';
import { setupDataFolder, tidyUpAfterSetups } from './housekeeping.ts';

/** What each start file calls. `tellUser` gets one sentence about whatever keeps the hub from starting. */
export function runHost(createPlatform: () => Platform, tellUser: (sentence: string) => void = console.error) {
  // The terminal may close before the hub does. Without a listener, each failed write would be an uncaught
  // error, and logging that would write again.
  for (const output of [process.stdout, process.stderr]) output.on('error', () => {});
  try {
    const platform = createPlatform();
    const diagnostics = createDiagnostics(platform);
    startHost(platform, diagnostics);
    // From now on an uncaught error in one feature must not end the hub.
    const logUncaught = (error: unknown) => diagnostics.mainDiag('app', `unexpected failure: ${diagReason(error)}`);
    process.on('uncaughtException', logUncaught);
    process.on('unhandledRejection', logUncaught);
  } catch (error) {
    tellUser(`Zolvarin could not start: ${messageOf(error)}`);
    process.exit(1);
  }
}

export function startHost(platform: Platform, diagnostics = createDiagnostics(platform)) {
  const { app, web } = platform;
  const { mainDiag } = diagnostics;
  attempt(() => web.declareScheme('pinasset'));

  const launch = decideLaunch(platform);
  const { mode, sandboxRoot } = launch;
  if (!takeFace(platform, mode)) {
    console.log('Zolvarin is already open: its window comes to the front.');
    return app.quit();
  }
  app.on('secondInstance', () => comeToFront(platform));
  // The uninstall helper ends by itself, once the script that removes it runs.
  app.on('allWindowsClosed', () => mode === 'uninstall-helper' || app.quit());
  app.removeDefaultMenu();
  if (mode !== 'app') return startSetupFace({ platform, mainDiag, launch, iconPath: getIconPath(platform) });

  setupDataFolder(platform);
  diagnostics.loadInstallOutcomes();
  const hub = createHub({ platform, diagnostics, updates: createUpdates({ platform, mainDiag }) });
  if (!sandboxRoot) app.on('ready', () => tidyUpAfterSetups(platform, mainDiag));
  app.on('ready', hub.open);
}
