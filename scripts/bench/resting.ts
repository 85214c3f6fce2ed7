// What all the hub's processes together cost while nobody uses it. The minimised hub is what a running game feels.
import { setTimeout as sleep } from 'node:timers/promises';
import { passTime } from '../../dashboard/settings/testing.ts';
import { madeUpLibrary } from '../../platform/standin/library.ts';
import { furnish } from '../../platform/standin/pc/furnished.ts';
import { type OpenedHub, openHub } from '../../tests/hub.ts';

/** Until the last of the start's background jobs is over. */
const START_MS = 20_000;
const CALM_DOWN_MS = 3000;
/** A page that is hidden or left has its memory collected, once. */
const TIDY_UP_MS = 40_000;
/** Two whole turns of the slowest regular job. */
const WATCH_MS = 20_000;

/** The host runs in this process, and so does the pretend PC: the figure errs on the high side. */
async function percentOfCore({ platform }: OpenedHub): Promise<string> {
  const session = await platform.browser().target().createCDPSession();
  async function secondsByProcess() {
    const { processInfo } = await session.send('SystemInfo.getProcessInfo');
    const { user, system } = process.cpuUsage();
    return new Map([
      [process.pid, (user + system) / 1e6],
      ...processInfo.map(({ id, cpuTime }) => [id, cpuTime] as const),
    ]);
  }
  await sleep(CALM_DOWN_MS);
  const before = await secondsByProcess();
  await sleep(WATCH_MS);
  const used = [...(await secondsByProcess())].reduce((sum, [id, seconds]) => sum + seconds - (before.get(id) ?? 0), 0);
  return `${((used / WATCH_MS) * 1e5).toFixed(1)} % of a core`;
}

export async function report(): Promise<[string, string][]> {
  const storage = { ...madeUpLibrary(), 'zolvarin-settings-v1': { idleSettle: true } };
  const hub = await openHub({ storage, prepare: ({ pc }) => furnish(pc) });
  const { page } = hub;
  try {
    await sleep(START_MS);
    const inFront = await percentOfCore(hub);

    await passTime(page, 90_000);
    await page.waitForSelector('html.idle-settled');
    const settled = await percentOfCore(hub);

    await page.mouse.move(2, 2);
    await page.evaluate('desktop.minimize()');
    await page.waitForFunction('document.hidden', { polling: 100 });
    await sleep(TIDY_UP_MS);
    const hidden = await percentOfCore(hub);

    await page.goto('about:blank');
    await sleep(TIDY_UP_MS);
    return [
      ['all processes, at rest in front', inFront],
      ['all processes, settled', settled],
      ['all processes, minimised or hidden behind a game', hidden],
      ['the same with an empty page in place of the dashboard', await percentOfCore(hub)],
    ];
  } finally {
    await hub.close();
  }
}
