// A PowerShell that lives as long as the hub and talks in lines.

import type { WriteDiag } from '../../../common/diag.ts';
import { isRecent, MINUTE_MS } from '../../../common/units.ts';
import { messageOf } from '../../../common/words.ts';
import type { HelperProcess, Platform } from '../../../platform/platform.ts';
import { powerShellArgs } from '../../../platform/powershell.ts';
import type { StageLog } from './stage-log.ts';

/** Each script runs this once its types are compiled. */
export const SAY_READY = `[Console]::Out.WriteLine('READY')
[Console]::Out.Flush()
`;

// On some PCs PowerShell is restricted or cannot compile, so that no helper ever gets ready. A new one with each
// question would only slow down the game.
const MOST_FAILURES = 2;
const REST_MS = 5 * MINUTE_MS;

/** A healthy PC needs a second or two, one that has just started and has a slow disk far longer. */
const LATE_MS = 15_000;
const NEVER_MS = MINUTE_MS;

interface HelperOptions {
  name: string;
  script: string;
  onLine(line: string): void;
  /** However it ended: what it still owed never comes. */
  onEnd?(): void;
}

export function createHelper(
  { clock, commands }: Pick<Platform, 'clock' | 'commands'>,
  diagLog: StageLog,
  mainDiag: WriteDiag,
  { name, script, onLine, onEnd }: HelperOptions,
) {
  let running: HelperProcess | null = null;
  let ready = false;
  let startedAt = 0;
  /** How many in a row ended before they were ready. */
  let failures = 0;
  let failedAt = 0;

  const isStartingFor = (ms: number) => running !== null && !ready && !isRecent(startedAt, ms, clock.now());
  const rests = () => failures >= MOST_FAILURES && isRecent(failedAt, REST_MS, clock.now());

  function noteFailure(reason: string) {
    failures++;
    failedAt = clock.now();
    if (failures === MOST_FAILURES) mainDiag('running', `PowerShell cannot run the ${name} helper: ${reason}`);
  }

  function stop() {
    running?.stop();
    running = null;
    onEnd?.();
  }

  function launch() {
    ready = false;
    startedAt = clock.now();
    let firstWords = '';
    const hear = (text: string) => {
      firstWords ||= text.replace(/\s+/g, ' ').trim().slice(0, 300);
    };
    /** An ended helper makes room for the next one, unless that one is there already. */
    const gone = (reason: string) => {
      if (running !== helper) return;
      running = null;
      if (!ready) noteFailure(firstWords || reason);
      onEnd?.();
    };
    const helper: HelperProcess = commands.keepRunning('powershell', powerShellArgs(script), {
      onLine(line) {
        hear(line);
        if (line.trim() === 'READY' && running === helper) {
          ready = true;
          failures = 0;
        }
        onLine(line.trim());
      },
      onErrorText(text) {
        hear(text);
        diagLog(`${name} helper stderr:`, text.trim().slice(0, 300));
      },
      onExit(code) {
        diagLog(`${name} helper exited, code`, code);
        gone(`exit code ${code}`);
      },
      onStartError(error) {
        diagLog(`${name} helper spawn error:`, error.message);
        gone(error.message);
      },
    });
    return helper;
  }

  return {
    /** The running helper, started when there is none; null when it cannot start. */
    ensure(): HelperProcess | null {
      try {
        if (isStartingFor(NEVER_MS)) {
          stop();
          noteFailure('it does not get ready');
        }
        if (!running && !rests()) running = launch();
      } catch (error) {
        diagLog(`${name} helper failed to start:`, messageOf(error));
      }
      return running;
    },
    isReady: () => running !== null && ready,
    /** It has been starting for so long that callers do better without it. */
    isLate: () => isStartingFor(LATE_MS),
    stop,
  };
}
