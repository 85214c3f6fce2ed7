// The hub's registration as one file: where there is no registry, and in the sandbox.
import { joinPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { distinctFolders, type InstallRecord, type SetupAdapter } from './contract.ts';
import { dirFromPathValue } from './folder-value.ts';

interface RegistryFile {
  installRecord?: InstallRecord;
  uninstallEntry?: Partial<Record<'InstallLocation' | 'UninstallString' | 'DisplayIcon', string>>;
}

export function createFileAdapter(files: BlockingFiles, root: string): SetupAdapter {
  function read(): RegistryFile {
    try {
      const stored: unknown = JSON.parse(files.readText(joinPath(root, 'registry.json')));
      return stored && typeof stored === 'object' ? stored : {};
    } catch {
      return {};
    }
  }

  function readInstallCandidatesSync() {
    const { installRecord, uninstallEntry } = read();
    return distinctFolders([
      installRecord?.installDir,
      uninstallEntry?.InstallLocation,
      dirFromPathValue(uninstallEntry?.UninstallString),
      dirFromPathValue(uninstallEntry?.DisplayIcon),
    ]);
  }

  function readRecordSync() {
    const [candidate] = readInstallCandidatesSync();
    return read().installRecord ?? (candidate ? { installDir: candidate } : null);
  }

  return { readInstallCandidatesSync, readRecordSync };
}
