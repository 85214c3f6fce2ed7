// What could not be deleted is listed in a manifest, which our host tool works off at the next sign-in.
import { textsOf, valueAt } from '../../common/records.ts';
import { joinPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { readJson, replaceJson, tempSibling } from '../disk/json-files.ts';
import { samePath } from '../disk/paths.ts';
import { resolveCurrentVersion } from '../layout/versions.ts';
import { isoNow, type SetupMachine } from '../machine.ts';
import { APP_EXE_NAME, CLEANUP_MANIFEST_NAME, HOST_EXE_NAME } from '../names.ts';
import type { SetupAdapter } from '../registration/contract.ts';

export const cleanupManifestPath = (installDir: string) => joinPath(installDir, CLEANUP_MANIFEST_NAME);

/** The listed paths; none when the file is missing or damaged. */
export function readCleanupManifest(files: BlockingFiles, installDir: string): string[] {
  const stored = readJson(files, cleanupManifestPath(installDir));
  return textsOf(valueAt(stored, 'paths'));
}

export function writeCleanupManifest(machine: SetupMachine, file: string, root: string, paths: string[]) {
  replaceJson(machine.blockingFiles, file, { root, paths, updatedAt: isoNow(machine) }, tempSibling(machine, file));
}

export const cleanupAgentCommand = (program: string, manifestPath: string) => `"${program}" cleanup "${manifestPath}"`;

interface CleanupOrder {
  adapter: SetupAdapter;
  installDir: string;
  paths: string[];
  hostPath?: string;
}

function agentProgram(files: BlockingFiles, { adapter, installDir, hostPath }: CleanupOrder) {
  if (hostPath && files.exists(hostPath)) return hostPath;
  const seat = joinPath(installDir, APP_EXE_NAME);
  const current = resolveCurrentVersion(files, installDir);
  // While the stub is owed, its seat holds the old program, which would open instead of cleaning up.
  const programs = [!adapter.readRecordSync()?.stubDeferred && seat, current && joinPath(current.dir, HOST_EXE_NAME)];
  return programs.find(program => program && files.exists(program)) || seat;
}

/** Rejects only when the manifest cannot be written; a failed registration is repeated by the next pass. */
export async function scheduleCleanup(machine: SetupMachine, order: CleanupOrder) {
  const { blockingFiles: files } = machine;
  const { adapter, installDir } = order;
  const manifestPath = cleanupManifestPath(installDir);
  const paths = [...readCleanupManifest(files, installDir), ...order.paths].filter(
    (path, at, all) => all.findIndex(other => samePath(other, path)) === at,
  );
  if (!paths.length) return { scheduled: false, registered: false, manifestPath };

  writeCleanupManifest(machine, manifestPath, installDir, paths);
  const registered = await adapter
    .registerCleanupAgent(cleanupAgentCommand(agentProgram(files, order), manifestPath))
    .then(
      () => true,
      () => false,
    );
  return { scheduled: true, registered, manifestPath };
}
