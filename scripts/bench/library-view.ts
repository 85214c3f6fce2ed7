// How the Library behaves with thousands of games, next to a page that only lays out as many plain boxes.
// The times are processor time of the page's main thread, so that a busy machine changes them little.
import type { CDPSession, Page } from 'puppeteer-core';
import { libraryOf } from '../../tests/library.ts';
import { openPage } from '../../tests/page.ts';

const GAMES = 3000;
const FEW_GAMES = 48;
const SWITCHES = 100;

/** The same grid with nothing in it but boxes. */
const PLAIN_BOXES = `
  document.body.innerHTML = \`<style>
    main { display: grid; grid-template-columns: repeat(auto-fill, minmax(210px, 1fr)); gap: 16px }
    i { aspect-ratio: 2 / 3; background: #333 }
  </style><main></main>\`;
  const boxes = () => Array.from({ length: ${GAMES} }, () => document.createElement('i'));
  Object.assign(window, { fill: () => document.querySelector('main').replaceChildren(...boxes()) });
`;

export async function measuredPage(options: Parameters<typeof openPage>[0]) {
  const { page, close } = await openPage({ reducedMotion: true, ...options });
  const session = await page.createCDPSession();
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  return { page, close, session };
}

async function metric(session: CDPSession, name: string) {
  const { metrics } = await session.send('Performance.getMetrics');
  return metrics.find(found => found.name === name)?.value ?? Number.NaN;
}

/** What it costs until the change that `act` makes is on the screen, in ms. */
export async function costOf(page: Page, session: CDPSession, act: string) {
  const before = await metric(session, 'TaskDuration');
  await page.evaluate(`(async () => {
    ${act};
    await new Promise(painted => requestAnimationFrame(() => setTimeout(painted)));
  })()`);
  return ((await metric(session, 'TaskDuration')) - before) * 1000;
}

/** Until three frames pass in which the grid does not grow. */
const allTilesIn = (page: Page) =>
  page.evaluate(async () => {
    const grid = document.getElementById('lib-grid');
    for (let before = -1; before !== grid?.childElementCount; ) {
      before = grid?.childElementCount ?? 0;
      for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    }
  });

/** Letter by letter there and back; the dearest counts. */
async function typingCost(page: Page, session: CDPSession) {
  const costs: number[] = [];
  for (const text of ['o', 'or', 'orb', 'orbi', 'orb', 'or', 'o', '']) {
    const type = `const field = document.getElementById('lib-search');
      field.value = '${text}';
      field.dispatchEvent(new Event('input'))`;
    costs.push(await costOf(page, session, type));
    await allTilesIn(page);
  }
  return Math.max(...costs);
}

async function memoryOf(session: CDPSession) {
  for (let round = 0; round < 3; round++) await session.send('HeapProfiler.collectGarbage');
  const megabytes = (await metric(session, 'JSHeapUsedSize')) / 1e6;
  return `${megabytes.toFixed(1)} MB, ${await metric(session, 'Nodes')} nodes`;
}

const switchViews = (page: Page, times: number) =>
  page.evaluate(async count => {
    for (let turn = 0; turn < count; turn++) {
      document.getElementById(turn % 2 ? 'tab-library' : 'tab-collections')?.click();
      for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    }
  }, times);

const aMoment = () => new Promise(rested => setTimeout(rested, 1000));

const show = (ms: number) => `${ms.toFixed(0)} ms`;

async function openLibrary(games: number) {
  const { page, close, session } = await measuredPage({ storage: libraryOf(games) });
  await page.waitForSelector('.lib-tile');
  await allTilesIn(page);
  // The first press starts the sound output, and the start's own work goes on for a moment.
  await page.$eval('#tab-home', tab => (tab as HTMLElement).click());
  await aMoment();
  const opening = await costOf(page, session, `document.getElementById('tab-library').click()`);
  return { page, close, session, opening };
}

/** What the view costs whatever the library's size: its controls and a window full of real tiles. */
async function smallRow(): Promise<[string, string]> {
  const { close, opening } = await openLibrary(FEW_GAMES);
  await close();
  return [`open a Library of ${FEW_GAMES} games`, show(opening)];
}

async function libraryRows(): Promise<[string, string][]> {
  const { page, close, session, opening } = await openLibrary(GAMES);
  const shownAt = await metric(session, 'TaskDuration');
  await allTilesIn(page);
  const rest = ((await metric(session, 'TaskDuration')) - shownAt) * 1000;
  // Pictures still arrive or fail; that belongs to no letter.
  await aMoment();
  const typing = await typingCost(page, session);
  await switchViews(page, 10);
  const before = await memoryOf(session);
  await switchViews(page, SWITCHES);
  const after = await memoryOf(session);
  await close();
  return [
    [`open the Library of ${GAMES} games`, show(opening)],
    ['the tiles further down, in slices over the next frames', show(rest)],
    ['type a letter into its search, at worst', show(typing)],
    ['memory of the page', before],
    [`the same after ${SWITCHES} changes of view`, after],
  ];
}

async function plainRows(): Promise<[string, string][]> {
  const { page, close, session } = await measuredPage({ code: PLAIN_BOXES });
  const filling = await costOf(page, session, 'fill()');
  const memory = await memoryOf(session);
  await close();
  return [
    [`a page that only lays out ${GAMES} plain boxes`, show(filling)],
    ['its memory', memory],
  ];
}

export const report = async () => [await smallRow(), ...(await libraryRows()), ...(await plainRows())];
