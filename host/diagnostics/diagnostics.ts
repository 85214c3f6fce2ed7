// What the host knows about its own run: its log, its processes, and the installs before it.

import type { HostHandlers } from '../../bridge/desktop.ts';
import { createDiagLog } from '../../common/diag.ts';
import type { Platform } from '../../platform/platform.ts';
import { createCpuSampler } from './cpu.ts';
import { installOutcomeLine, loadInstallOutcomes, NO_OUTCOMES, outcomesWorthLogging } from './outcomes.ts';
import { createDiagnosticsExport } from './save.ts';

type DiagnosticsHandlers = Pick<HostHandlers, 'mainDiag' | 'cpuDiag' | 'saveDiagnostics'>;

export function createDiagnostics(platform: Platform) {
  const startedAt = new Date();
  const log = createDiagLog(line => console.info(line));
  const cpu = createCpuSampler(platform.app);
  let installOutcomes = NO_OUTCOMES;

  const handlers: DiagnosticsHandlers = {
    mainDiag: () => ({
      ok: true,
      lines: log.lines(),
      stats: log.stats(),
      sessionStart: startedAt.toLocaleString(),
      installOutcomes,
    }),
    cpuDiag: async () => ({ ok: true, ...(await cpu.read()) }),
    ...createDiagnosticsExport({ platform, mainDiag: log.record }),
  };

  return {
    mainDiag: log.record,
    handlers,
    /** Once, when the data folder is settled. Old records must never hold up a start. */
    loadInstallOutcomes() {
      try {
        installOutcomes = loadInstallOutcomes(platform);
        for (const record of outcomesWorthLogging(installOutcomes.history)) {
          log.record('setup', installOutcomeLine(record));
        }
      } catch {
        // the hub starts without them
      }
    },
  };
}
