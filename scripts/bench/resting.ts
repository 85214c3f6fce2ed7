// What all the hub's processes together cost while nobody uses it, and how many other programs it starts meanwhile:
// on a real PC each of those costs as much as the hub in several seconds. The minimised hub is what a running game feels.
import { setTimeout as sleep } from 'node:timers/promises';
import { passTime } from '../../dashboard/settings/testing.ts';
import type { StandIn } from '../../platform/standin/index.ts';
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

const started: string[] = [];

function noteStarts({ commands }: StandIn) {
  const { run, runBlocking, start, keepRunning } = commands;
  const noting =
    <Rest extends unknown[], Result>(call: (program: string, ...rest: Rest) => Result) =>
    (program: string, ...rest: Rest) => {
      started.push(program);
      return call(program, ...rest);
    };
  Object.assign(commands, {
    run: noting(run),
    runBlocking: noting(runBlocking),
    start: noting(start),
    keepRunning: noting(keepRunning),
  });
}

/** The host runs in this process, and so does the pretend PC: the load errs on the high side. */
async function costOf({ platform }: OpenedHub) {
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
  started.length = 0;
  await sleep(WATCH_MS);
  const starts = `${started.length * (60_000 / WATCH_MS)} a minute`;
  const used = [...(await secondsByProcess())].reduce((sum, [id, seconds]) => sum + seconds - (before.get(id) ?? 0), 0);
  return { load: `${((used / WATCH_MS) * 1e5).toFixed(1)} % of a core`, starts };
}

export async function report(): Promise<[string, string][]> {
  const storage = { ...madeUpLibrary(), 'zolvarin-settings-v1': { idleSettle: true } };
  const prepare = (platform: StandIn) => {
    furnish(platform.pc);
    noteStarts(platform);
  };
  const hub = await openHub({ storage, prepare });
  const { page } = hub;
  try {
    await sleep(START_MS);
    const inFront = await costOf(hub);

    await passTime(page, 90_000);
    await page.waitForSelector('html.idle-settled');
    const settled = await costOf(hub);

    await page.mouse.move(2, 2);
    await page.evaluate('desktop.minimize()');
    await page.waitForFunction('document.hidden', { polling: 100 });
    await sleep(TIDY_UP_MS);
    const hidden = await costOf(hub);

    await page.goto('about:blank');
    await sleep(TIDY_UP_MS);
    const empty = await costOf(hub);
    return [
      ['all processes, at rest in front', inFront.load],
      ['all processes, settled', settled.load],
      ['all processes, minimised or hidden behind a game', hidden.load],
      ['the same with an empty page in place of the dashboard', empty.load],
      ['programs that the hub starts, at rest on Home', inFront.starts],
      ['programs that it starts behind a game', hidden.starts],
    ];
  } finally {
    await hub.close();
  }
}
