// What taking in a very large library costs the page. The times are processor time of its main thread.
import type { Page } from 'puppeteer-core';
import { libraryOf } from '../../tests/library.ts';
import { openPage } from '../../tests/page.ts';

const LIBRARY = 3000;

/** A Steam account with 5,000 games, and a PC on which 2,000 are found; half of these are in the library. */
const host = () => {
  // This helper sits inside host because the function runs in the page, where the constants and
  // functions of this module cannot be reached.
  const many = <Item>(length: number, make: (index: number) => Item) => Array.from({ length }, (_, at) => make(at));
  const owned = many(5000, index => ({ appid: 1000 + index, name: `Owned ${index}`, playtime_forever: index * 7 }));
  // The ids are the even numbers from 2000 to 5998, so they skip every second game of a run of
  // consecutive ids.
  const found = many(2000, index => ({ launcher: 'steam', appid: 2000 + 2 * index, name: `Found ${index}` }));
  return {
    fetchSteamLibrary: async () => ({ ok: true, games: owned }),
    scanGames: async () => ({ ok: true, games: found, sources: {}, errors: [] }),
  };
};

interface TraceEvent {
  name: string;
  /** Processor time in microseconds. */
  tdur?: number;
  pid: number;
  /**
   * Thread ids are matched together with the process id, since a thread id alone need not tell
   * threads of different processes apart.
   */
  tid: number;
  /**
   * Metadata events carry the thread's name here, which is how costOf finds the main threads.
   */
  args?: { name?: string };
}

/** The longest single task, which is how long the page cannot answer, and all of them together. */
async function costOf(page: Page, script: string, isDone: string) {
  // Everything is switched off except the top-level tasks and the metadata that names the threads,
  // which keeps the trace small and disturbs the page less.
  await page.tracing.start({ categories: ['-*', 'toplevel', '__metadata'] });
  await page.evaluate(script);
  await page.waitForFunction(isDone, { timeout: 120_000 });
  // The condition can hold before the change is drawn. Waiting for a frame and then a timer keeps
  // that drawing inside the trace.
  await page.evaluate(() => new Promise(painted => requestAnimationFrame(() => setTimeout(painted))));
  const events: TraceEvent[] = JSON.parse(new TextDecoder().decode(await page.tracing.stop())).traceEvents;
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`;
  const mainThreads = new Set(events.filter(({ args }) => args?.name === 'CrRendererMain').map(threadOf));
  const tasks = events.filter(event => event.name.endsWith('::RunTask') && mainThreads.has(threadOf(event)));
  const times = tasks.map(({ tdur = 0 }) => tdur / 1000);
  // Tasks of 180, 15 and 5 ms give "180 of 200 ms".
  return `${Math.max(...times).toFixed(0)} of ${times.reduce((sum, ms) => sum + ms, 0).toFixed(0)} ms`;
}

const click = (id: string) => `document.getElementById('${id}').click()`;
const says = (id: string, start: string) => `document.getElementById('${id}').textContent.startsWith('${start}')`;

/**
 * Waits for the library's count before opening the tab, and hands over the page with the tab
 * already chosen, so neither the start nor opening Settings falls into a later trace.
 */
async function openSettings(tab: string, games: number) {
  const opened = await openPage({ reducedMotion: true, desktop: host, storage: libraryOf(games) });
  await opened.page.waitForFunction(says('lib-count', `${games} games shown`));
  await opened.page.evaluate(`${click('btn-settings')}; document.querySelector('[data-set-tab="${tab}"]').click()`);
  return opened;
}

async function merging(games: number) {
  const { page, close } = await openSettings('steam', games);
  // Any text will do as the key, since the host above answers without looking at it.
  const sync = `document.getElementById('steam-key').value = 'key'; ${click('steam-save')}`;
  const cost = await costOf(page, sync, says('steam-status', 'Imported'));
  await close();
  return cost;
}

export async function report(): Promise<[string, string][]> {
  // Listing must come before importing on the same page, because the import takes the rows that
  // the scan has listed. The page is closed before the merges open theirs, so no two pages compete
  // for the processor.
  const { page, close } = await openSettings('import', LIBRARY);
  const listing = await costOf(page, click('btn-import-scan'), `document.querySelectorAll('.imp-row').length === 2000`);
  const importing = await costOf(page, click('btn-import-add'), says('import-status', 'Imported'));
  await close();
  return [
    ['merge 5000 Steam games into an empty library, longest task', await merging(0)],
    [`the same into a library of ${LIBRARY}`, await merging(LIBRARY)],
    [`list 2000 found games against a library of ${LIBRARY}`, listing],
    ['import the 1000 new ones', importing],
  ];
}
