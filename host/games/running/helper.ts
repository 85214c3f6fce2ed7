// A PowerShell that lives as long as the hub and talks in lines.

import { messageOf } from '../../../common/words.ts';
import type { Commands, HelperProcess } from '../../../platform/platform.ts';
import { powerShellArgs } from '../../../platform/powershell.ts';
import type { StageLog } from './stage-log.ts';

export function createHelper(
  commands: Pick<Commands, 'keepRunning'>,
  diagLog: StageLog,
  { name, script, onLine }: { name: string; script: string; onLine(line: string): void },
) {
  let running: HelperProcess | null = null;
  /** Set by its line "READY". */
  let ready = false;

  function launch() {
    ready = false;
    /** An ended helper makes room for the next one, unless that one is there already. */
    const gone = () => {
      if (running === helper) running = null;
    };
    const helper: HelperProcess = commands.keepRunning('powershell', powerShellArgs(script), {
      onLine(line) {
        if (line.trim() === 'READY' && running === helper) ready = true;
        onLine(line.trim());
      },
      onErrorText: text => diagLog(`${name} helper stderr:`, text.trim().slice(0, 300)),
      onExit(code) {
        diagLog(`${name} helper exited, code`, code);
        gone();
      },
      onStartError(error) {
        diagLog(`${name} helper spawn error:`, error.message);
        gone();
      },
    });
    return helper;
  }

  return {
    /** The running helper, started when there is none; null when it cannot start. */
    ensure(): HelperProcess | null {
      try {
        running ??= launch();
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
