// A large Steam library gets its art from nothing, through the whole hub: what that asks of the network, how Home
// moves meanwhile, what typing into the Library's search costs, and what the next start downloads.
import { setTimeout as sleep } from 'node:timers/promises';
import type { ArtDiag } from '../../bridge/media.ts';
import { GAMES, type MadeUpGame } from '../../platform/standin/catalog.ts';
import type { Visit } from '../../platform/standin/internet/index.ts';
import { frameTime } from '../../tests/frames.ts';
import { type OpenedHub, openHub } from '../../tests/hub.ts';
import { until } from '../../tests/until.ts';

const COUNT = 3000;
const PINS = 12;
const LONG_MS = 600_000;
/** Longer than the page waits before any pass of its own. */
const QUIET_MS = 12_000;

/** The pretend Steam learns of them; they borrow the made-up games' pictures in turn. */
function largeLibrary() {
  const games = Array.from({ length: COUNT }, (_, index) => ({
    ...(GAMES[index % GAMES.length] as MadeUpGame),
    appid: 7_000_000 + index * 10,
    name: `Game number ${index + 1}`,
  }));
  (GAMES as MadeUpGame[]).push(...games);
  // The least played are pinned: nothing else puts them first.
  const added = games.map(({ name, appid }, index) => ({ title: name, appid, hours: `${COUNT - index} hrs` }));
  const pins = games.slice(-PINS).map(({ appid }) => String(appid));
  return { pins, storage: { 'zolvarin-steam-sync-v1': { added }, 'zolvarin-pins-v1': pins } };
}

const isPicture = ({ method, url }: Visit) => method === 'GET' && /\.(jpg|png)$/.test(url.pathname);

async function passesOf({ page }: OpenedHub) {
  const { log } = (await page.evaluate('desktop.artDiag().then(({ diag }) => diag)')) as ArtDiag;
  return log.filter(line => line.includes(`queue: ${COUNT} games`)).length;
}

async function untilQuiet({ internet }: OpenedHub) {
  for (let before = -1; before !== internet.visits.length; await sleep(QUIET_MS)) before = internet.visits.length;
}

async function stepAlongStrip({ page }: OpenedHub, isDone: () => Promise<boolean>) {
  for (let step = 0; !(await isDone()); step++) {
    await page.keyboard.press(step % 16 < 8 ? 'ArrowRight' : 'ArrowLeft');
    await sleep(250);
  }
}

const seconds = (sinceMs: number) => `${((performance.now() - sinceMs) / 1000).toFixed(1)} s`;

async function coldStart(hub: OpenedHub, pins: string[]): Promise<[string, string][]> {
  const { page, internet } = hub;
  const startedAt = performance.now();
  const pinsSettled = page
    .evaluate(`Promise.all(${JSON.stringify(pins)}.map(__artTest.waitSettled))`)
    .then(() => seconds(startedAt));
  const busy = await frameTime(page, () => stepAlongStrip(hub, async () => (await passesOf(hub)) > 0));
  const allSettled = seconds(startedAt);
  const firstPass = internet.visits.length;
  await untilQuiet(hub);
  const [passes, requests] = [await passesOf(hub), internet.visits.length];
  const restUntil = performance.now() + 5000;
  const atRest = await frameTime(page, () => stepAlongStrip(hub, async () => performance.now() > restUntil));
  return [
    [`art for ${COUNT} games from cold: the ${PINS} pinned ones are settled after`, await pinsSettled],
    ['the first pass over all of them ends after', allSettled],
    ['games without art then', String(await page.evaluate('__artTest.missing().length'))],
    ['requests of that pass', String(firstPass)],
    [`requests of the whole start, in ${passes} passes`, String(requests)],
    ['frame time along the strip meanwhile', `${busy.toFixed(1)} ms`],
    ['the same when all is settled', `${atRest.toFixed(1)} ms`],
  ];
}

async function passesOfTyping(hub: OpenedHub) {
  await hub.page.click('#tab-library');
  await untilQuiet(hub);
  const before = await passesOf(hub);
  await hub.page.type('#lib-search', 'number 123', { delay: 300 });
  await untilQuiet(hub);
  return (await passesOf(hub)) - before;
}

async function picturesOfWarmStart(pcFolder: string) {
  const hub = await openHub({ pcFolder });
  await hub.page.click('#tab-library');
  await until(async () => (await passesOf(hub)) > 0, LONG_MS);
  await hub.close();
  return hub.internet.visits.filter(isPicture).length;
}

export async function report(): Promise<[string, string][]> {
  const { pins, storage } = largeLibrary();
  const hub = await openHub({ storage });
  const rows = await coldStart(hub, pins);
  rows.push(["passes for ten letters typed into the Library's search", String(await passesOfTyping(hub))]);
  await hub.close({ keepPc: true });
  rows.push(['pictures that the next start downloads', String(await picturesOfWarmStart(hub.pcFolder))]);
  return rows;
}
