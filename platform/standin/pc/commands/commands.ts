// Runs commands on the pretend PC: its own tools answer, its programs start, and what lies on this machine runs as it is.
import { existsSync, readFileSync } from 'node:fs';
import { sleep } from '../../../../common/sleep.ts';
import { createCommands, resultOf, startFailure } from '../../../node/commands.ts';
import { isWindowsPath } from '../../../paths.ts';
import type { Commands, HelperHandlers, HelperProcess, RunOptions, RunResult } from '../../../platform.ts';
import type { Gamepad } from '../gamepad.ts';
import type { Answer, PcParts, Script } from '../parts.ts';
import { stampOf } from '../processes.ts';
import { readProgram } from '../programs.ts';
import { desktopHelper } from './desktop-helper.ts';
import { failingHelper } from './helpers.ts';
import { createTools, toolName } from './tools.ts';

interface CommandParts {
  pc: PcParts;
  gamepad: Gamepad;
  scripts: readonly Script[];
  /** What each start of PowerShell takes. */
  powerShellMs: number;
}

const NOT_FOUND = Object.assign(new Error(), { code: 'ENOENT' });

export function createPcCommands({ pc, gamepad, scripts, powerShellMs }: CommandParts): Commands {
  const { processes, start, locate } = pc;
  const tools = createTools(pc);
  const real = createCommands();

  /** A tool named with its folder must lie there. */
  const isMissing = (program: string) => isWindowsPath(program) && !existsSync(locate(program));

  function scripted(tool: string, args: readonly string[]): Answer | undefined {
    for (const script of scripts) {
      const answer = script(tool, args);
      if (answer) return answer;
    }
    return undefined;
  }

  function answerOf(program: string, args: readonly string[]): Answer | undefined {
    const tool = toolName(program);
    const answer = scripted(tool, args);
    if (answer) return answer;
    if (isMissing(program)) return { missing: true };
    if (tools[tool]) return tools[tool](args);
    if (!isWindowsPath(program)) return undefined;
    processes.start(program, { args });
    return { hangs: true };
  }

  /** Scripts and other files, and programs that want administrator rights, are a matter for the shell. */
  function checkProgram(path: string) {
    if (isMissing(path)) return;
    const { needs } = readProgram(path, readFileSync(locate(path), 'utf8'));
    const code = /\.exe$/i.test(path) ? needs.admin && 'EACCES' : 'EFTYPE';
    if (code) throw startFailure(path, Object.assign(new Error(), { code }));
  }

  function asResult(
    program: string,
    answer: Answer,
    { timeoutMs = Number.POSITIVE_INFINITY, maxBytes = Number.POSITIVE_INFINITY }: RunOptions,
  ): RunResult {
    const { code = 0, stdout = '', stderr = '', hangs, takesMs = 0, missing } = answer;
    if (missing) return resultOf(program, '', '', { startError: NOT_FOUND });
    // A test need not wait for what never comes.
    if (hangs || takesMs > timeoutMs) return resultOf(program, stdout, stderr, { cutOff: 'time' });
    const bytes = Buffer.from(stdout);
    if (bytes.length <= maxBytes) return resultOf(program, stdout, stderr, { code });
    return resultOf(program, bytes.subarray(0, maxBytes).toString(), stderr, { cutOff: 'size' });
  }

  return {
    async run(program, args, options = {}) {
      if (powerShellMs && toolName(program) === 'powershell') await sleep(powerShellMs);
      const answer = answerOf(program, args);
      return answer ? asResult(program, answer, options) : real.run(program, args, options);
    },

    runBlocking(program, args, options = {}) {
      const answer = answerOf(program, args);
      return answer ? asResult(program, answer, options) : real.runBlocking(program, args, options);
    },

    async start(program, args, options = {}) {
      if (tools[toolName(program)] && !isMissing(program)) {
        if (answerOf(program, args)?.missing) throw startFailure(program, NOT_FOUND);
      } else if (isWindowsPath(program)) {
        checkProgram(program);
        start(program, { args, ...options });
      } else await real.start(program, args, options);
    },

    keepRunning(program, args, handlers: HelperHandlers): HelperProcess {
      const text = args.join(' ');
      const start = { handlers, startMs: powerShellMs };
      const hindrance = () => scripted(toolName(program), args);
      const failure = hindrance();
      if (failure) return failingHelper(handlers, failure);
      if (/\bXInRumble\b/.test(text)) return gamepad.rumbleHelper(start);
      if (/\bXInGuide\b/.test(text)) return gamepad.guideHelper(start);
      if (/\bWin32Desktop\b/.test(text)) return desktopHelper(pc, text, start, () => hindrance() !== undefined);
      return real.keepRunning(program, args, handlers);
    },

    isAlive: pid => real.isAlive(pid) && stampOf(pid) !== '',
  };
}
