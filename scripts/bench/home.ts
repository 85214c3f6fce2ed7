// How evenly Home moves: frame times while one selects through sixty pinned games, while the row glides and while a
// game starts, on both performance tiers, beside an empty page in the same browser.
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import { SERVICES } from '../../common/services.ts';
import { GAMES } from '../../platform/standin/catalog.ts';
import { programFile } from '../../platform/standin/pc/programs.ts';
import { frameTime } from '../../tests/frames.ts';
import { openHub } from '../../tests/hub.ts';

const PINS = 60;
const STEPS = 30;
/**
 * Thirty steps at this pace keep the selection moving for about 3.9 seconds.
 */
const STEP_MS = 130;
const SETTLE_MS = 3000;
const SLOW_GAME = 'C:\\Slow.exe';

/** Games with the made-up ones' pictures, in turn, all pinned. */
function pinned(count: number): Record<string, unknown> {
  // The index wraps around the made-up games, so any count of pins gets pictures, and games
  // further along share them.
  const pictureOf = (index: number, file: string) =>
    `${SERVICES.steamClassicImages}/steam/apps/${GAMES[index % GAMES.length]?.appid}/${file}`;
  const games = Array.from({ length: count }, (_, index) => ({
    id: `g${index}`,
    name: `Game ${index + 1}`,
    coverUrl: pictureOf(index, 'library_600x900.jpg'),
    heroUrl: pictureOf(index, 'library_hero.jpg'),
    logoUrl: pictureOf(index, 'logo.png'),
    exe: SLOW_GAME,
  }));
  // Each pin is the game's id with the prefix custom-, so g0 is pinned as custom-g0. Both lists
  // come from the same games, which keeps every pin tied to an entry.
  return {
    'zolvarin-setup-done-v1': '1',
    'zolvarin-custom-games-v1': games,
    'zolvarin-pins-v1': games.map(game => `custom-${game.id}`),
  };
}

async function selectThrough(page: Page) {
  for (let step = 0; step < STEPS; step++) {
    await page.keyboard.press('ArrowRight');
    await sleep(STEP_MS);
  }
}

async function glide(page: Page) {
  // The targets lie far apart and alternate in direction, so each click sends the row a long way.
  // An index without an icon is passed over silently, so the row needs at least 41 games.
  for (const index of [40, 1, 30, 5]) {
    await page.evaluate(at => document.querySelectorAll<HTMLElement>('.gicon')[at]?.click(), index);
    await sleep(900);
  }
}

/** The gold flies in, stands as the logo, and the game is still loading. */
async function launch(page: Page) {
  await page.click('#play-btn');
  // Much shorter than the 60 seconds of loading that withHome gives the program, so the
  // measurement ends while the game is still loading.
  await sleep(5000);
}

/**
 * Opens a fresh hub for each call, lets it settle so that its start stays out of the figures, and
 * closes it even when the measurement throws. The program file is written in prepare, because
 * every pinned game points to that one path.
 */
async function withHome<Result>(count: number, tier: string, measure: (page: Page) => Promise<Result>) {
  const hub = await openHub({
    storage: { ...pinned(count), 'zolvarin-perf-tier': tier },
    screen: { width: 1920, height: 1080 },
    prepare: ({ pc }) => pc.blockingFiles.write(SLOW_GAME, programFile({ loadingMs: 60_000 })),
  });
  try {
    await sleep(SETTLE_MS);
    return await measure(hub.page);
  } finally {
    await hub.close();
  }
}

/** What the browser spends on styles and layout for one selection, in ms. */
const layoutTime = (count: number) =>
  withHome(count, 'weak', async page => {
    // The browser reports running totals in seconds, so only the difference between two readings,
    // times 1000, tells what the steps cost in ms.
    const spent = async () => {
      const { LayoutDuration = 0, RecalcStyleDuration = 0 } = await page.metrics();
      return 1000 * (LayoutDuration + RecalcStyleDuration);
    };
    const before = await spent();
    for (let step = 0; step < STEPS; step++) {
      // Four steps right, then four left: the selection strays at most four places from where it
      // began, so a row of 8 games gets the same movement as one of 60.
      await page.keyboard.press(step % 8 < 4 ? 'ArrowRight' : 'ArrowLeft');
      await sleep(STEP_MS);
    }
    return ((await spent()) - before) / STEPS;
  });

export async function report(): Promise<[string, string][]> {
  const rows: [string, string][] = [];
  const add = (what: string, ms: number) => rows.push([what, `${ms.toFixed(1)} ms`]);
  for (const tier of ['weak', 'strong']) {
    // The order matters: the launch comes last on Home because it leaves a game loading, and the
    // empty page comes after it because going there discards Home.
    await withHome(PINS, tier, async page => {
      add(
        `frame time on a ${tier} machine: selecting through ${PINS} games`,
        await frameTime(page, () => selectThrough(page)),
      );
      add(`frame time on a ${tier} machine: gliding along them`, await frameTime(page, () => glide(page)));
      add(`frame time on a ${tier} machine: starting one of them`, await frameTime(page, () => launch(page)));
      await page.goto('about:blank');
      add('frame time of an empty page in the same browser', await frameTime(page, () => sleep(SETTLE_MS)));
    });
  }
  // The same steps on a short and a long row show how far the cost of one selection grows with the
  // number of pins.
  for (const count of [8, PINS])
    add(`styles and layout of one selection, ${count} games pinned`, await layoutTime(count));
  return rows;
}
