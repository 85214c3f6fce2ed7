// How long the hub takes to show itself, and what it costs while nobody touches it.
import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { PRETEND_LOGIN } from '../../platform/standin/internet/services/steam-people/state.ts';
import { findChromium } from '../../platform/standin/shell/find-chromium.mjs';
import { openHub } from '../../tests/hub.ts';
import { type Installed, installProgram } from '../../tests/program.ts';

/**
 * An odd number, so medianOf returns a figure that was really measured: of seven sorted times, the
 * one at index 3.
 */
const ROUNDS = 7;
/** Ended at once, Chromium would keep nothing of what makes its next start quicker. */
const STAY_MS = 3000;
/** Until the last of the start's background jobs is over. */
const SETTLE_MS = 30_000;
/** Long enough that one collection of Node's memory does not decide the figure. */
const WATCH_MS = 90_000;
/**
 * The processor times in /proc/<pid>/stat are counted in clock ticks, so costOf divides by this to
 * get seconds.
 */
const TICKS_PER_SECOND = 100;
/**
 * /proc/<pid>/statm counts memory in pages: 25,000 of them make 102.4 MB.
 */
const PAGE_SIZE_MB = 4096 / 1e6;

/**
 * With buffered set, the observer also hears of a paint that came before it was registered, so the
 * message cannot be missed.
 */
const EMPTY_PAGE = `<!doctype html><p>.</p><script>
  new PerformanceObserver(() => fetch('/painted')).observe({ type: 'paint', buffered: true });
</script>`;

/** The same Chromium, on a profile it knows, with a page that only says when it is painted. */
async function emptyPageMs(profile: string): Promise<number> {
  let painted = () => {};
  // The executor runs at once, so painted is the real resolver before the server can get a
  // request. Later calls change nothing.
  const isPainted = new Promise<void>(resolve => {
    painted = resolve;
  });
  const server = createServer((request, response) => {
    if (request.url === '/painted') painted();
    response.setHeader('content-type', 'text/html').end(EMPTY_PAGE);
  });
  // Port 0 lets the system choose a free one, which can be read only once the server listens.
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  // Chromium refuses to start as root with its sandbox on. On Windows getuid does not exist, hence
  // the optional call.
  const asRoot = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
  const started = performance.now();
  const chromium = spawn(
    findChromium() ?? 'chromium',
    ['--headless=new', ...asRoot, '--window-size=1920,1080', `--user-data-dir=${profile}`, url],
    { stdio: 'ignore' },
  );
  // Listened for before the kill, so that the exit cannot slip by unheard.
  const ended = new Promise(resolve => chromium.on('exit', resolve));
  await isPainted;
  const took = performance.now() - started;
  await sleep(STAY_MS);
  chromium.kill();
  // The next round uses the same profile, which a Chromium that still runs would hold.
  await ended;
  // Connections kept alive would otherwise hold the server open after close.
  server.closeAllConnections();
  server.close();
  return took;
}

async function hubMs(installed: Installed): Promise<number> {
  const started = performance.now();
  const { hub, ended } = await installed.start(/the window shows its page/);
  // Taken before the stay, so neither STAY_MS nor the shutdown counts.
  const took = performance.now() - started;
  await sleep(STAY_MS);
  hub.kill('SIGINT');
  await ended;
  return took;
}

/** For good: the next starts find the sign-in in the data folder. */
async function signInToSteam({ pcFolder }: Installed) {
  const { page, close } = await openHub({ pcFolder });
  await page.evaluate(`desktop.steamLoginCredentials(${JSON.stringify(PRETEND_LOGIN)})`);
  await page.evaluate(`desktop.steamLoginGuard({ code: '${PRETEND_LOGIN.guardCode}' })`);
  // The sign-in goes on after the guard code is accepted; closing before the avatar is stored
  // would leave it half done.
  await page.waitForFunction('desktop.steamLoginStatus().then(({ status }) => status.cachedAvatarDataUrl)');
  await close({ keepPc: true });
}

/** Processor seconds so far and memory of the processes whose command line fits. */
function costOf(installed: Installed, kind: RegExp) {
  const pids = [...installed.processes()].filter(([, line]) => kind.test(line)).map(([pid]) => pid);
  const sum = (read: (pid: number) => number) => pids.reduce((total, pid) => total + read(pid), 0);
  return {
    seconds: sum(pid => {
      // The program's name stands in brackets and may hold spaces, so splitting starts behind it.
      // Index 0 is then the third field of the line, and 11 and 12 are the 14th and 15th: ticks in
      // user and in kernel mode.
      const fields = readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ')[1]?.split(' ') ?? [];
      return (Number(fields[11]) + Number(fields[12])) / TICKS_PER_SECOND;
    }),
    megabytes: sum(pid => Number(readFileSync(`/proc/${pid}/statm`, 'utf8').split(' ')[1]) * PAGE_SIZE_MB),
  };
}

/**
 * Tested against whole command lines. The lookahead takes each process type but the renderer.
 */
const KINDS = {
  'the host': /standin\.mjs/,
  'the page': /--type=renderer/,
  'the rest of Chromium': /--type=(?!renderer)|--app=/,
};

async function idleRows(installed: Installed): Promise<[string, string][]> {
  const { hub, ended } = await installed.start(/dashboard loaded from http/);
  await sleep(SETTLE_MS);
  const measure = () => Object.values(KINDS).map(kind => costOf(installed, kind));
  const before = measure();
  await sleep(WATCH_MS);
  const after = measure();
  hub.kill('SIGINT');
  await ended;
  return Object.keys(KINDS).map((name, index) => {
    const [first, last] = [before[index], after[index]];
    // Seconds over milliseconds, times 1e5, gives percent: 1.8 s of processor time in 90,000 ms is
    // 2 %. Memory comes from the second reading alone.
    const percent = (((last?.seconds ?? 0) - (first?.seconds ?? 0)) / WATCH_MS) * 1e5;
    return [`idle: ${name}`, `${percent.toFixed(1)} % of a core, ${(last?.megabytes ?? 0).toFixed(0)} MB`];
  });
}

/**
 * Sorts a copy, by number, since the default order is that of text. No figures give 0.
 */
const medianOf = (figures: number[]) => [...figures].sort((a, b) => a - b)[Math.floor(figures.length / 2)] ?? 0;

export async function report(): Promise<[string, string][]> {
  const [installed, signedIn] = [installProgram(), installProgram()];
  const profile = mkdtempSync(join(tmpdir(), 'empty-page-'));
  try {
    // The first start of each prepares its profile and does not count.
    await hubMs(installed);
    await hubMs(signedIn);
    await signInToSteam(signedIn);
    await emptyPageMs(profile);
    const [hub, signedInHub, empty]: [number[], number[], number[]] = [[], [], []];
    // The three take turns, so a slow spell of the machine touches them all and not just one side
    // of the ratio.
    for (let round = 0; round < ROUNDS; round++) {
      hub.push(await hubMs(installed));
      signedInHub.push(await hubMs(signedIn));
      empty.push(await emptyPageMs(profile));
    }
    const [hubTime, emptyTime] = [medianOf(hub), medianOf(empty)];
    return [
      ['from process start to the first paint: Home with its games', `${hubTime.toFixed(0)} ms`],
      ['the same for someone who is signed in to Steam', `${medianOf(signedInHub).toFixed(0)} ms`],
      ['the same for Chromium with an empty local page', `${emptyTime.toFixed(0)} ms`],
      ['ratio', (hubTime / emptyTime).toFixed(2)],
      ...(await idleRows(installed)),
    ];
  } finally {
    installed.remove();
    signedIn.remove();
    rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
  }
}
