// A PowerShell that lives as long as the hub and talks in lines.

import type { WriteDiag } from '../../../common/diag.ts';
import { MINUTE_MS } from '../../../common/units.ts';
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

export function createHelper(
  { clock, commands }: Pick<Platform, 'clock' | 'commands'>,
  diagLog: StageLog,
  mainDiag: WriteDiag,
  { name, script, onLine }: { name: string; script: string; onLine(line: string): void },
) {
  let running: HelperProcess | null = null;
  let ready = false;
  /** How many in a row ended before they were ready. */
  let failures = 0;
  let restsUntil = 0;

  function noteFailure(reason: string) {
    failures++;
    if (failures >= MOST_FAILURES) restsUntil = clock.now() + REST_MS;
    if (failures === MOST_FAILURES) mainDiag('running', `PowerShell cannot run the ${name} helper: ${reason}`);
  }

  function launch() {
    ready = false;
    let firstWords = '';
    const hear = (text: string) => {
      firstWords ||= text.replace(/\s+/g, ' ').trim().slice(0, 300);
    };
    /** An ended helper makes room for the next one, unless that one is there already. */
    const gone = (reason: string) => {
      if (running !== helper) return;
      running = null;
      if (!ready) noteFailure(firstWords || reason);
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
        if (!running && clock.now() >= restsUntil) running = launch();
      } catch (error) {
        diagLog(`${name} helper failed to start:`, messageOf(error));
      }
      return running;
    },
    isReady: () => running !== null && ready,
    stop() {
      running?.stop();
      running = null;
    },
  };
}
