// Whether the hub keeps what it no longer needs: its memory after each of several walks through every view and window.
import { setTimeout as sleep } from 'node:timers/promises';
import { getHeapStatistics, setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import type { CDPSession } from 'puppeteer-core';
import { type OpenedHub, openHub } from '../../tests/hub.ts';
import { goTo, livedInLibrary, prepareTour, TOUR } from '../../tests/tour.ts';

const ROUNDS = 8;
/** Until what was closed last has faded and let go. */
const REST_MS = 3000;

const megabytes = (bytes: number) => `${(bytes / 1e6).toFixed(1)} MB`;

/** The host runs in this process, beside the pretend PC and internet. */
function hostMemory({ internet }: OpenedHub) {
  internet.visits.length = 0;
  setFlagsFromString('--expose-gc');
  runInNewContext('gc')();
  return megabytes(getHeapStatistics().used_heap_size);
}

async function pageMemory({ page }: OpenedHub, session: CDPSession) {
  for (let round = 0; round < 3; round++) await session.send('HeapProfiler.collectGarbage');
  const { JSHeapUsedSize = 0, Nodes, JSEventListeners } = await page.metrics();
  return `${megabytes(JSHeapUsedSize)}, ${Nodes} nodes, ${JSEventListeners} listeners`;
}

export async function report(): Promise<[string, string][]> {
  const hub = await openHub({ storage: livedInLibrary(), prepare: prepareTour });
  const session = await hub.page.createCDPSession();
  const rows: [string, string][] = [];
  try {
    for (let round = 1; round <= ROUNDS; round++) {
      for (const stop of TOUR) await goTo(hub.page, stop);
      await sleep(REST_MS);
      rows.push([`after tour ${round}`, `page ${await pageMemory(hub, session)}; host ${hostMemory(hub)}`]);
    }
  } finally {
    await hub.close();
  }
  return rows;
}
