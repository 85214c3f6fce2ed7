// A large Steam library gets its art from nothing, through the whole hub: what that asks of the network, how Home
// moves meanwhile, what typing into the Library's search costs, and what the next start downloads.
import { setTimeout as sleep } from 'node:timers/promises';
import { GAMES, type MadeUpGame } from '../../platform/standin/catalog.ts';
import type { StandIn } from '../../platform/standin/index.ts';
import type { Internet, Visit } from '../../platform/standin/internet/index.ts';
import { frameTime } from '../../tests/frames.ts';
import { type OpenedHub, openHub } from '../../tests/hub.ts';

const COUNT = 3000;
const FIRST_APPID = 7_000_000;
const PINS = 12;
const LATENCY_MS = 40;
/** Longer than the page waits before any pass of its own. */
const QUIET_MS = 12_000;

/** The pretend Steam learns of them; they borrow the made-up games' pictures in turn. */
function largeLibrary() {
  const games = Array.from({ length: COUNT }, (_, index) => ({
    ...(GAMES[index % GAMES.length] as MadeUpGame),
    appid: FIRST_APPID + index * 10,
    name: `Game number ${index + 1}`,
  }));
  (GAMES as MadeUpGame[]).push(...games);
  // The least played are pinned: nothing else puts them first.
  const added = games.map(({ name, appid }, index) => ({ title: name, appid, hours: `${COUNT - index} hrs` }));
  const pins = games.slice(-PINS).map(({ appid }) => String(appid));
  return { pins, storage: { 'zolvarin-steam-sync-v1': { added }, 'zolvarin-pins-v1': pins } };
}

const isPicture = ({ method, url }: Visit) => method === 'GET' && /\.(jpg|png)$/.test(url.pathname);

/** Each pass begins by asking the store for the first game's assets. */
const passesOf = ({ internet }: OpenedHub) =>
  internet.visits.filter(({ url }) => url.search.includes(`${FIRST_APPID}`) && url.search.includes('include_assets'))
    .length;

/** After the pinned games a pass goes from the most played to the least. */
const hasReachedLast = ({ internet }: OpenedHub) =>
  internet.visits.some(
    ({ method, url }) => method === 'HEAD' && url.pathname.includes(`/${FIRST_APPID + (COUNT - PINS - 1) * 10}/`),
  );

const artRequests = ({ internet }: OpenedHub) =>
  internet.visits.filter(({ url }) => /GetItems|appdetails|\/apps\//.test(url.pathname));

async function untilQuiet(hub: OpenedHub) {
  for (let before = -1; before !== artRequests(hub).length; await sleep(QUIET_MS)) before = artRequests(hub).length;
}

/** The stand-in decodes in a hidden page, far slower than the real shell: each different logo goes there once. */
function decodeEachOnce(platform: StandIn) {
  const { decodeImage } = platform;
  if (!decodeImage) return;
  const decoded = new Map<number, ReturnType<typeof decodeImage>>();
  platform.decodeImage = bytes => {
    const picture = decoded.get(bytes.length) ?? decodeImage(bytes);
    decoded.set(bytes.length, picture);
    return picture;
  };
}

function prepare(platform: StandIn, internet: Internet) {
  decodeEachOnce(platform);
  internet.latencyMs = LATENCY_MS;
}

async function stepAlongStrip({ page }: OpenedHub, isDone: () => boolean) {
  for (let step = 0; !isDone(); step++) {
    await page.keyboard.press(step % 16 < 8 ? 'ArrowRight' : 'ArrowLeft');
    await sleep(250);
  }
}

const seconds = (sinceMs: number) => `${((performance.now() - sinceMs) / 1000).toFixed(1)} s`;

async function coldStart(hub: OpenedHub, pins: string[]): Promise<[string, string][]> {
  const { page } = hub;
  const startedAt = performance.now();
  // A logo that Steam lacks stays open without a SteamGridDB key, so covers and wide art count.
  const areSettled = `${JSON.stringify(pins)}.map(__artTest.state).every(of => of.grid?.settled && of.hero?.settled)`;
  const pinsSettled = page.waitForFunction(areSettled, { polling: 200, timeout: 0 }).then(() => seconds(startedAt));
  const busy = await frameTime(page, () => stepAlongStrip(hub, () => hasReachedLast(hub)));
  const allSettled = seconds(startedAt);
  const firstPass = artRequests(hub).length;
  await untilQuiet(hub);
  const [passes, requests] = [passesOf(hub), artRequests(hub).length];
  const restUntil = performance.now() + 5000;
  const atRest = await frameTime(page, () => stepAlongStrip(hub, () => performance.now() > restUntil));
  return [
    [`art for ${COUNT} games from cold: the ${PINS} pinned ones are settled after`, await pinsSettled],
    ['the first pass over all of them ends after', allSettled],
    ['games that lack a picture in the end', String(await page.evaluate('__artTest.missing().length'))],
    ['requests of that pass', String(firstPass)],
    [`requests of the whole start, passes: ${passes}`, String(requests)],
    ['frame time along the strip meanwhile', `${busy.toFixed(1)} ms`],
    ['the same when all is settled', `${atRest.toFixed(1)} ms`],
  ];
}

async function passesOfTyping(hub: OpenedHub) {
  await hub.page.click('#tab-library');
  await untilQuiet(hub);
  const before = passesOf(hub);
  await hub.page.type('#lib-search', 'number 123', { delay: 300 });
  await untilQuiet(hub);
  return passesOf(hub) - before;
}

async function warmStart(pcFolder: string): Promise<[string, string][]> {
  const hub = await openHub({ pcFolder, prepare });
  await hub.page.click('#tab-library');
  await untilQuiet(hub);
  const lacking = (await hub.page.evaluate('__artTest.missing()')) as string[];
  await hub.close();
  const pictures = artRequests(hub).filter(isPicture);
  const missingLogos = pictures.filter(({ url }) => lacking.some(key => url.pathname.endsWith(`/${key}/logo.png`)));
  return [
    ['requests of the next start and a look into the Library', String(artRequests(hub).length)],
    ['pictures that the next start downloads', String(pictures.length - missingLogos.length)],
    ['its requests for logos that Steam does not have', String(missingLogos.length)],
  ];
}

export async function report(): Promise<[string, string][]> {
  const { pins, storage } = largeLibrary();
  const hub = await openHub({ storage, prepare });
  const rows = await coldStart(hub, pins);
  rows.push(["passes for ten letters typed into the Library's search", String(await passesOfTyping(hub))]);
  await hub.close({ keepPc: true });
  return [...rows, ...(await warmStart(hub.pcFolder))];
}
