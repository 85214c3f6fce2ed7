// One of Zolvarin's programs on the pretend PC, without a browser and with a clock that never waits.
import type { TestContext } from 'node:test';
import type { Platform } from '../../platform/platform.ts';
import type { PretendPc } from '../../platform/standin/pc/index.ts';
import { runAs } from '../../platform/standin/pc/own-program.ts';
import { makeUpPlatform } from '../../tests/made-up-platform.ts';

interface ProgramOptions {
  args?: string[];
  env?: Record<string, string>;
}

export function runProgram(t: TestContext, pc: PretendPc, path: string, { args = [], env }: ProgramOptions = {}) {
  const { exePath, version, env: runnersEnv } = runAs(pc, path);
  const { APPDATA = '', USERPROFILE, TEMP = '' } = pc.env;
  const folders = { appData: APPDATA, desktop: `${USERPROFILE}\\Desktop`, temp: TEMP };
  const madeUp = makeUpPlatform(t, { app: { exePath, version, args, folders, packaged: true } });
  const started: { program: string; args: readonly string[]; cwd?: string; isPortable: boolean }[] = [];
  const log: string[] = [];
  let now = Date.now();

  const platform: Platform = {
    ...madeUp.platform,
    env: { ...pc.env, ...runnersEnv, ...env },
    files: pc.files,
    blockingFiles: { ...pc.blockingFiles },
    system: { ...madeUp.platform.system, ...pc.system },
    commands: {
      ...pc.commands,
      start(program, args, options = {}) {
        started.push({ program, args, cwd: options.cwd, isPortable: Boolean(options.env?.PORTABLE_EXECUTABLE_FILE) });
        return pc.commands.start(program, args, options);
      },
    },
    clock: {
      now: () => now,
      async sleep(ms) {
        now += ms;
      },
    },
  };
  return {
    ...madeUp,
    platform,
    started,
    log,
    mainDiag: (tag: string, message: string) => void log.push(`[${tag}] ${message}`),
    async hasQuit() {
      await new Promise(setImmediate);
      return madeUp.calls.includes('quit');
    },
  };
}
