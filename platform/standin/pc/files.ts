// The pretend PC's files, with what its system refuses.
import { win32 } from 'node:path';
import { createBlockingFiles, createFiles } from '../../node/files.ts';
import type { BlockingFiles, Files } from '../../platform.ts';
import type { MachineStore } from './machine.ts';

const failure = (code: string, what: string, path: string) =>
  Object.assign(new Error(`${code}: ${what} '${path}'`), { code });

export function createPcFiles(machine: MachineStore, locate: (path: string) => string) {
  const [files, blockingFiles] = [createFiles({ locate }), createBlockingFiles({ locate })];

  /** Some folders, such as the Store's, belong to the system. */
  function checkList(folder: string) {
    const asked = win32.normalize(folder).toLowerCase();
    if (machine.read().denied.some(denied => denied.toLowerCase() === asked)) {
      throw failure('EPERM', 'operation not permitted, scandir', folder);
    }
  }

  function checkDrive(path: string) {
    const letter = /^([a-z]):/i.exec(path)?.[1]?.toUpperCase();
    if (letter && !(letter in machine.read().drives)) throw failure('ENOENT', 'no such file or directory, mkdir', path);
  }

  return {
    files: {
      ...files,
      async list(folder) {
        checkList(folder);
        return files.list(folder);
      },
      async makeDir(path) {
        checkDrive(path);
        return files.makeDir(path);
      },
    } satisfies Files,
    blockingFiles: {
      ...blockingFiles,
      list(folder) {
        checkList(folder);
        return blockingFiles.list(folder);
      },
      makeDir(path) {
        checkDrive(path);
        blockingFiles.makeDir(path);
      },
    } satisfies BlockingFiles,
  };
}
