// What the hub's processes cost: the host itself, and Chromium's.
import { readFileSync } from 'node:fs';
import type { CDPSession } from 'puppeteer-core';
import type { ProcessMetric } from '../../platform.ts';

const PAGE_SIZE_KB = 4;
const TYPES: Record<string, string> = { browser: 'Shell', renderer: 'Tab', GPU: 'GPU' };

function memoryKB(pid: number): number {
  try {
    return Number(readFileSync(`/proc/${pid}/statm`, 'utf8').split(' ')[1]) * PAGE_SIZE_KB;
  } catch {
    return 0; // ended meanwhile, or a machine that does not tell
  }
}

export function createMetrics() {
  let before = { at: 0, seconds: new Map<number, number>() };

  return async (session: CDPSession | undefined): Promise<ProcessMetric[]> => {
    const { processInfo } = session ? await session.send('SystemInfo.getProcessInfo') : { processInfo: [] };
    const { user, system } = process.cpuUsage();
    const now = performance.now();
    const rows = [
      { pid: process.pid, type: 'Browser', seconds: (user + system) / 1e6 },
      ...processInfo.map(({ id, type, cpuTime }) => ({ pid: id, type: TYPES[type] ?? 'Utility', seconds: cpuTime })),
    ];
    const passed = (now - before.at) / 1000;
    const percent = (pid: number, seconds: number) => {
      const earlier = before.seconds.get(pid);
      return earlier === undefined ? 0 : Math.max(0, ((seconds - earlier) / passed) * 100);
    };
    const metrics = rows.map(({ pid, type, seconds }) => ({
      pid,
      type,
      cpu: percent(pid, seconds),
      memoryKB: memoryKB(pid),
    }));
    before = { at: now, seconds: new Map(rows.map(({ pid, seconds }) => [pid, seconds])) };
    return metrics;
  };
}
