// What the hub does for its install at every start. None of it may keep the hub from opening.
import { attempt } from '../../common/attempt.ts';
import type { WriteDiag } from '../../common/diag.ts';
import { parentPath } from '../../platform/paths.ts';
import type { Platform } from '../../platform/platform.ts';
import { runLaunchInstallPasses } from '../../setup/cleanup/launch-passes.ts';
import { sweepOwnTempLeftovers } from '../../setup/cleanup/temp.ts';
import { installOutcomeDataDir, writeDataLocationMarker } from '../../setup/data/folder.ts';
import { migrateDataFolder } from '../../setup/data/migration.ts';
import { selfExePath } from '../../setup/launch-mode.ts';
import { installRootAround } from '../../setup/layout/install-dir.ts';
import { appendOutcomeEvents } from '../../setup/records/outcomes.ts';
import { createSetupAdapter } from '../../setup/registration/adapter.ts';

const PASSES_DELAY_MS = 2000;

/** Before the platform is ready. A run from the source tree keeps the default profile folder. */
export function setupDataFolder({ app, blockingFiles }: Platform) {
  if (!app.packaged) return;
  const { appData } = app.folders;
  const { ok, error, dataDir, ...move } = migrateDataFolder(blockingFiles, appData, parentPath(app.exePath));
  if (!ok) return console.warn(`The data folder is not writable, so the default profile folder stays in use: ${error}`);

  if (move.migratedFrom) console.log(`Copied the data from ${move.migratedFrom} to ${dataDir}.`);
  if (move.migrationError) console.warn(`The data could not be copied: ${move.migrationError}`);
  if (move.fellBackToPrevious)
    console.warn('This run continues with the previous data folder; the move is tried again at the next launch.');
  writeDataLocationMarker(blockingFiles, appData, dataDir);
  attempt(() => app.setProfileDir(dataDir));
  console.log(`The data folder is ${app.profileDir()}.`);
}

function sweepTemp(platform: Platform) {
  const keepDirs = [parentPath(selfExePath(platform)), parentPath(platform.app.exePath)];
  const removed = sweepOwnTempLeftovers(platform.blockingFiles, { tmpRoot: platform.app.folders.temp, keepDirs });
  if (removed.length) console.log(`Removed our leftovers from the temp folder: ${removed.join(', ')}`);
}

async function finishLastInstall(platform: Platform, mainDiag: WriteDiag) {
  // Reading the registry and deleting both block this process, so the page gets to load first.
  await new Promise(resolve => setTimeout(resolve, PASSES_DELAY_MS).unref());
  const adapter = createSetupAdapter(platform, '');
  const installDir = adapter.readRecordSync()?.installDir ?? installRootAround(platform.app.exePath);
  const { events } = await runLaunchInstallPasses(platform, { adapter, installDir, budgetMs: 1500 });
  if (!events.length) return;
  appendOutcomeEvents(platform.blockingFiles, installOutcomeDataDir(platform), events);
  mainDiag('setup', `launch install passes: ${events.map(({ kind }) => kind).join(', ')}`);
}

/** When the platform is ready, and never in the sandbox. */
export function tidyUpAfterSetups(platform: Platform, mainDiag: WriteDiag) {
  attempt(() => sweepTemp(platform));
  finishLastInstall(platform, mainDiag).catch(() => {});
}
