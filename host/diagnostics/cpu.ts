// Keeps the latest CPU and memory figures of our own processes.
// The system counts since the previous question, so only a steady rhythm gives comparable figures.
import type { CpuDiag } from '../../bridge/host.ts';
import type { App } from '../../platform/platform.ts';

const CPU_SAMPLE_MS = 2000;

export function createCpuSampler(app: App) {
  let latest: CpuDiag['metrics'] | null = null;
  let samples = 0;

  async function sampleCpu() {
    try {
      const processes = await app.processMetrics();
      latest = processes.map(({ type, cpu, memoryKB }) => ({
        type,
        cpu: Math.round((cpu || 0) * 10) / 10,
        memoryKB: memoryKB || 0,
      }));
      samples += 1;
    } catch {
      // the shell is not up yet: the next tick asks again
    }
  }

  void sampleCpu();
  setInterval(sampleCpu, CPU_SAMPLE_MS).unref();

  return {
    async read(): Promise<CpuDiag> {
      if (!latest) await sampleCpu();
      const method = 'persistent sampler, 2s cadence';
      return { metrics: latest ?? [], sampler: { intervalMs: CPU_SAMPLE_MS, samples, method } };
    },
  };
}
