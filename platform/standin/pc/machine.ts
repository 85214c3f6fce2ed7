// What the pretend PC knows beside its files: drives, registry, the package catalog.
// One file in the PC's folder holds it, so that a second process on the same PC sees every change.
import { readFileSync, renameSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isWindowsPath } from '../../paths.ts';

export interface Machine {
  name: string;
  /** Drive letter to volume name, "" when it has none. */
  drives: Record<string, string>;
  /** Full key path to its values. */
  registry: Record<string, Record<string, RegistryValue>>;
  /** What the package manager finds. */
  catalog: CatalogEntry[];
  /**
   * What opens a kind of link (`steam:`), and which game a program starts: by what a launcher is told,
   * or by the path of a program that starts its game whenever it is opened.
   */
  links: Record<string, string>;
  /** Folders that the user may not list. */
  denied: string[];
  /** What the user picks when a test has not said otherwise. */
  usualPicks?: { file: string; folder: string };
  /** Which furniture it has; none on an empty PC. */
  furnished?: number;
}

export interface RegistryValue {
  type: string;
  data: string;
}

export interface CatalogEntry {
  name: string;
  id: string;
  version: string;
  publisher?: string;
  homepage?: string;
}

/** Letter case counts in what a launcher is told, but not in paths. */
export const linkKey = (link: string) => (isWindowsPath(link) ? link.toLowerCase() : link);

export interface MachineStore {
  read(): Machine;
  change(edit: (machine: Machine) => void): void;
}

export function createMachineStore(folder: string, first: Machine): MachineStore {
  const file = join(folder, 'machine.json');
  let known: { stamp: string; machine: Machine } | undefined;

  const stampOf = () => {
    const found = statSync(file, { throwIfNoEntry: false });
    return found && `${found.ino} ${found.mtimeMs} ${found.size}`;
  };

  const save = (machine: Machine) => {
    const fresh = `${file}.${process.pid}.new`;
    writeFileSync(fresh, JSON.stringify(machine, null, 2));
    renameSync(fresh, file);
    known = { stamp: stampOf() ?? '', machine };
  };

  const read = () => {
    const stamp = stampOf();
    if (stamp && stamp !== known?.stamp) known = { stamp, machine: JSON.parse(readFileSync(file, 'utf8')) };
    // When the PC has been deleted, whoever still asks hears what it knew last.
    if (!known) save(first);
    return known?.machine ?? first;
  };

  return {
    read,
    change(edit) {
      const machine = read();
      edit(machine);
      save(machine);
    },
  };
}
