// What the engine's tests share: a machine whose clock only moves when it waits, and small program trees.
import type { TestContext } from 'node:test';
import { joinPath } from '../platform/paths.ts';
import type { BlockingFiles, Clock } from '../platform/platform.ts';
import { freshPc, lay } from '../platform/standin/pc/testing.ts';
import { performInstall } from './install/ladder.ts';
import type { InstallRequest } from './install/run.ts';
import { listEntryFiles } from './layout/trees.ts';
import type { SetupMachine } from './machine.ts';
import { createSetupAdapter } from './registration/adapter.ts';

export const ROOT = 'C:\\Dunmarrow\\Zolvarin';
export const OWN_KEY = 'HKCU\\Software\\Zolvarin';

export function instantClock(): Clock {
  let now = Date.now();
  return {
    now: () => now,
    async sleep(ms) {
      now += ms;
    },
  };
}

export const payloadOf = (version: string) => ({
  'Zolvarin.exe': `the hub, version ${version}`,
  'brisvale-host.exe': 'the stub',
  'locales/en-US.pak': `words of ${version}`,
  'resources/app.asar': `the application, version ${version}`,
});

/** Lays files below a folder; their names use forward slashes. */
export const layIn = (blockingFiles: BlockingFiles, folder: string, contents: Record<string, string | number>) =>
  lay(
    { blockingFiles },
    Object.fromEntries(Object.entries(contents).map(([name, content]) => [joinPath(folder, name), content])),
  );

/** Every file below a folder, with its text. */
export const contentsOf = (files: BlockingFiles, folder: string) =>
  Object.fromEntries(listEntryFiles(files, folder).files.map(name => [name, files.readText(joinPath(folder, name))]));

export const failure = (code: string) => Object.assign(new Error(`${code}: refused by the test`), { code });

/** A Setup that the portable runner has unpacked on a fresh pretend PC. */
export function setupOnPc(t: TestContext) {
  const pc = freshPc(t);
  const { APPDATA: appData = '', TEMP: temp = '', USERPROFILE: home = '' } = pc.env;
  const sourceDir = `${temp}\\ns1.tmp\\app`;
  const files = pc.blockingFiles;
  const machine: SetupMachine = {
    ...pc,
    blockingFiles: { ...files },
    clock: instantClock(),
    app: {
      exePath: `${sourceDir}\\Zolvarin.exe`,
      // Not this process: the PC takes that one for the parent of all it starts.
      pid: 9_000_001,
      parentPid: 9_000_000,
      folders: { appData, temp, desktop: `${home}\\Desktop` },
    },
  };
  const adapter = createSetupAdapter(machine, '');
  return {
    pc,
    files,
    machine,
    adapter,
    sourceDir,
    names: (folder: string) => files.list(folder).map(({ name }) => name),

    install(version: string, request: Partial<InstallRequest> = {}) {
      if (!('sourceDir' in request)) layIn(files, sourceDir, payloadOf(version));
      const hostToolPath = `${sourceDir}\\brisvale-host.exe`;
      const usual = { installDir: ROOT, watchDirs: [request.installDir ?? ROOT], sourceDir, hostToolPath };
      return performInstall(machine, { ...usual, adapter, version, ...request });
    },

    /** Makes one kind of file operation fail for the engine wherever one of its paths matches. */
    refuse(operation: 'copy' | 'rename' | 'remove' | 'write' | 'makeDir' | 'list', where: RegExp, code = 'EBUSY') {
      const act = machine.blockingFiles[operation] as (...args: unknown[]) => unknown;
      const refusing = (...args: unknown[]) => {
        if (args.some(path => where.test(String(path)))) throw failure(code);
        return act(...args);
      };
      Object.assign(machine.blockingFiles, { [operation]: refusing });
    },

    /** As for a hub that runs with administrator rights. */
    cannotStopPrograms: () => pc.script((_tool, args) => (args.at(-1)?.includes('Stop-Process') ? {} : undefined)),
  };
}
