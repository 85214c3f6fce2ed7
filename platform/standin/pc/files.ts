// The pretend PC's files, with what its system refuses.
import { win32 } from 'node:path';
import { attempt } from '../../../common/attempt.ts';
import { createBlockingFiles, createFiles } from '../../node/files.ts';
import type { BlockingFiles, Files } from '../../platform.ts';
import type { MachineStore } from './machine.ts';
import type { Processes } from './processes.ts';

interface FileParts {
  machine: MachineStore;
  processes: Processes;
  locate(path: string): string;
}

/** The operation, once nothing speaks against it. */
const after =
  <Args extends unknown[], Result>(check: (...args: NoInfer<Args>) => void, act: (...args: Args) => Result) =>
  (...args: Args): Result => {
    check(...args);
    return act(...args);
  };

const afterwards =
  <Args extends unknown[], Result>(check: (...args: NoInfer<Args>) => void, act: (...args: Args) => Promise<Result>) =>
  async (...args: Args): Promise<Result> =>
    after(check, act)(...args);

const failure = (code: string, what: string, path: string) =>
  Object.assign(new Error(`${code}: ${what} '${path}'`), { code });

const samePath = (a: string, b: string) => win32.normalize(a).toLowerCase() === win32.normalize(b).toLowerCase();

export function createPcFiles({ machine, processes, locate }: FileParts) {
  const [files, blockingFiles] = [createFiles({ locate }), createBlockingFiles({ locate })];
  const isRunning = (path: string) => processes.list().some(known => samePath(known.path, path));

  /** A program's file stays as it is while the program runs, and so does every folder above it. */
  function checkUnused(path: string, ..._contents: unknown[]) {
    if (processes.isRunningFrom(path)) throw failure('EBUSY', 'resource busy or locked', path);
  }

  /** A virus scanner looks at the newest file: whoever renames it at once is refused. */
  let scanned = '';
  function checkWrite(path: string, ..._contents: unknown[]) {
    checkUnused(path);
    scanned = path;
  }
  function checkScanner(path: string) {
    if (!samePath(path, scanned)) return;
    scanned = '';
    throw failure('EPERM', 'operation not permitted, rename', path);
  }

  /** Some folders, such as the Store's, belong to the system. */
  function checkAllowed(folder: string) {
    if (machine.read().denied.some(denied => samePath(denied, folder))) {
      throw failure('EPERM', 'operation not permitted, scandir', folder);
    }
  }

  function checkDrive(path: string) {
    const letter = /^([a-z]):/i.exec(path)?.[1]?.toUpperCase();
    if (letter && !(letter in machine.read().drives)) throw failure('ENOENT', 'no such file or directory, mkdir', path);
  }

  /** A running program may get another name, but nothing takes its place. */
  function checkRename(from: string, to: string) {
    checkScanner(from);
    if (!isRunning(from)) checkUnused(from);
    checkUnused(to);
  }

  const checkCopy = (_from: string, to: string) => isRunning(to) && checkUnused(to);

  /** A removal that meets a running program has deleted what lay around it by then. */
  function checkRemove(path: string) {
    if (!processes.isRunningFrom(path)) return;
    const inside = isRunning(path) || !blockingFiles.exists(path) ? [] : blockingFiles.list(path);
    for (const { name } of inside) attempt(() => remove(win32.join(path, name)));
    checkUnused(path);
  }

  const remove: BlockingFiles['remove'] = after(checkRemove, blockingFiles.remove);
  const isFree = (file: string) => !isRunning(file) && blockingFiles.isFree(file);
  return {
    files: {
      ...files,
      list: afterwards(checkAllowed, files.list),
      makeDir: afterwards(checkDrive, files.makeDir),
      write: afterwards(checkWrite, files.write),
      remove: afterwards(checkRemove, files.remove),
      rename: afterwards(checkRename, files.rename),
      isFree: async file => isFree(file),
    } satisfies Files,
    blockingFiles: {
      ...blockingFiles,
      list: after(checkAllowed, blockingFiles.list),
      makeDir: after(checkDrive, blockingFiles.makeDir),
      write: after(checkWrite, blockingFiles.write),
      copy: after(checkCopy, blockingFiles.copy),
      remove,
      rename: after(checkRename, blockingFiles.rename),
      isFree,
    } satisfies BlockingFiles,
  };
}
