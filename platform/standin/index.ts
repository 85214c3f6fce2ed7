// The whole platform on any machine with Chromium: its windows, and a pretend Windows PC on a pretend internet.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Browser, CDPSession } from 'puppeteer-core';
import { sleep } from '../../common/sleep.ts';
import { createSteamSignIn } from '../node/steam-sign-in.ts';
import { joinPath } from '../paths.ts';
import type { App, AppFiles, Fetch, Platform } from '../platform.ts';
import { DEFAULT_PROFILE } from '../profile.ts';
import { type Internet, startInternet } from './internet/index.ts';
import { createPretendPc, type PretendPc } from './pc/index.ts';
import { runAs } from './pc/own-program.ts';
import { createSecrets } from './secrets.ts';
import { type Chromium, startChromium } from './shell/chromium.ts';
import { createImageDecoder } from './shell/images.ts';
import { takeLock } from './shell/instance-lock.ts';
import { createLifetime } from './shell/lifetime.ts';
import { createMetrics } from './shell/metrics.ts';
import { createBridgeEnd } from './shell/page-bridge.ts';
import { createRequests } from './shell/requests.ts';
import { createWindows } from './shell/windows.ts';
import type { Point } from './shell/wire.ts';
import { createPretendUpdater } from './updater.ts';

/**
 * Two options choose more than they seem to. Leaving out exit makes this a program of its own,
 * which handles signals, reports on the console and gives the PC a command for starting the hub.
 * Setting program makes the app count as packaged, with the version and path of that program.
 */
interface StandInOptions {
  /** The built application. */
  appDir: string;
  /** The folder that is the PC; made when missing. */
  pcFolder: string;
  /** One with answers of the caller's own; a fresh one when left out. */
  internet?: Internet;
  /** What stands after the program on the command line. */
  args?: readonly string[];
  /** The one of Zolvarin's programs on the PC that was started; without it this is a run from the sources. */
  program?: (pc: PretendPc, version: string) => string;
  /** What an older version, whose page came from disk, has stored on this PC. */
  oldStorage?: Record<string, unknown>;
  /** Shows no window even where there is a display. */
  unseen?: boolean;
  screen?: { width: number; height: number };
  /** The last step of the hub's life; ends this process unless told otherwise. */
  exit?(code: number): void;
}

export interface StandIn extends Platform {
  pc: PretendPc;
  /** Chromium as the tests' own library sees it, once it is up. */
  browser(): Browser;
}

/**
 * macOS sets neither variable although it has a screen, so it is named outright. Elsewhere one of
 * the two must be set and not empty, or the windows stay unseen by default.
 */
const hasDisplay = () => process.platform === 'darwin' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);

/**
 * Builds all parts and links them, but leaves Chromium to the start step of the lifetime. Until
 * then the chromium and root variables are undefined, and what reads them has to allow for that.
 */
export function createStandIn(options: StandInOptions): StandIn {
  const { appDir, pcFolder, args = [], unseen = !hasDisplay(), screen = { width: 1920, height: 1080 } } = options;
  const isProgram = !options.exit;
  const hubCommand = isProgram ? [process.execPath, join(appDir, 'standin.mjs')] : [];
  const pc = createPretendPc({ folder: pcFolder, hubCommand });
  const built: string = JSON.parse(readFileSync(join(appDir, 'package.json'), 'utf8')).version;
  const running = options.program && runAs(pc, options.program(pc, built));
  // Begins at once without being awaited, so the function itself stays synchronous. Those who need
  // the internet await this promise, whether it was passed in or started here.
  const online = options.internet ? Promise.resolve(options.internet) : startInternet();
  const appData = pc.env.APPDATA ?? '';

  let chromium: Chromium | undefined;
  let root: CDPSession | undefined;
  // Read when Chromium starts and when the lock is taken, so setProfileDir has to come before
  // both. A later change does not move a Chromium that is already running.
  let profileDir = joinPath(appData, DEFAULT_PROFILE);
  let pointer: Point = { x: 0, y: 0 };
  let releaseLock: (() => void) | null = null;

  const lifetime = createLifetime({
    async start() {
      // This uses requests and windows, which are constants declared further down, so it must not
      // run before createStandIn has reached them. The order within matters too: Chromium needs
      // the empty page that requests supplies, and requests are watched before the windows begin.
      requests.connect((await online).url);
      chromium = await startChromium({
        profileDir: pc.locate(profileDir),
        unseen,
        screen,
        emptyPage: await requests.emptyPage(),
      });
      // Not awaited, since this promise is about the end of Chromium and would hold up the start.
      void chromium.ended.then(chromiumEnded);
      root = await chromium.browser.target().createCDPSession();
      await requests.watch(root);
      await windows.begin(chromium.browser, root);
    },
    async end() {
      // Chromium may never have started, hence the question mark. It is closed first and the lock
      // released last, so a second hub cannot take the profile while this one is still using it.
      await chromium?.close();
      requests.close();
      pc.shutDown();
      running?.tidyUp();
      // An internet that was passed in belongs to the caller, who may go on using it, so it stays
      // open.
      if (!options.internet) (await online).close();
      releaseLock?.();
    },
    exit: options.exit ?? (code => process.exit(code)),
  });

  function chromiumEnded() {
    // Closing Chromium in the end step leads here as well; that is the expected case and needs no
    // message.
    if (lifetime.isEnding()) return;
    console.error('Chromium, which shows the window of the hub here, has ended unexpectedly. Start the hub again.');
    // Quitting with code 1 comes before the windows are reported gone, so the failure is already
    // under way when listeners hear of it.
    lifetime.quit(1);
    windows.allGone();
  }

  const requests = createRequests({
    guestOf: frameId =>
      windows
        .all()
        .map(window => window.guestOf(frameId))
        .find(Boolean),
    // Compares with undefined, unlike guestOf above, so that null, false, 0 or an empty text from
    // a window counts as an answer.
    answerRead: (frameId, name, request) =>
      windows
        .all()
        .map(window => window.read(frameId, name, request))
        .find(value => value !== undefined),
  });
  const bridge = createBridgeEnd();
  // Requests and windows need each other. The requests come first and reach the windows through
  // functions that run later, while requests.drop is handed over here directly, so the two cannot
  // change places.
  const windows = createWindows({
    pc,
    bridge,
    oldStorage: options.oldStorage,
    fileUrl: path => pathToFileURL(join(appDir, path)).href,
    notePointer(at) {
      pointer = at;
    },
    // A function, because there is no storage to hand over until Chromium has started.
    storage: () => chromium?.storage,
    dropRequests: requests.drop,
    onShown() {
      // The clock of performance.now begins with the process, so the figure includes loading the
      // code.
      if (isProgram)
        console.log(`[standin] the window shows its page ${Math.round(performance.now())} ms after the start`);
    },
    onAllClosed: () => lifetime.emit('allWindowsClosed'),
  });

  if (isProgram) {
    if (unseen) {
      lifetime.on('ready', () =>
        console.log('There is no display here, so the hub runs unseen. "npm run look" takes pictures of it.'),
      );
    }
    // A listener replaces Node's default of ending at once, which gives the end step time to run.
    // With an exit of the caller's own, the signals are left to the caller.
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => lifetime.quit());
  }

  const fetch: Fetch = async (url, init) => (await online).fetch(url, init);
  const appFiles: AppFiles = {
    exists: path => pc.blockingFiles.exists(join(appDir, path)),
    readText: path => readFileSync(join(appDir, path), 'utf8'),
    readBytes: path => readFileSync(join(appDir, path)),
  };
  const metrics = createMetrics();

  const app: App = {
    version: running?.version ?? built,
    packaged: Boolean(running),
    args,
    exePath: running?.exePath ?? process.execPath,
    resourcesDir: join(appDir, '../resources'),
    appDir,
    pid: process.pid,
    parentPid: process.ppid,
    folders: { appData, desktop: joinPath(pc.env.USERPROFILE ?? '', 'Desktop'), temp: pc.env.TEMP ?? '' },
    profileDir: () => profileDir,
    setProfileDir(path) {
      profileDir = path;
    },
    takeInstanceLock() {
      // The path is worked out at the time of the call, from the profile folder then in force.
      const file = pc.locate(joinPath(profileDir, 'instance.lock'));
      releaseLock = takeLock(file, () => lifetime.emit('secondInstance'));
      // No release function means that the lock was not obtained; otherwise it is kept for the end
      // step.
      return releaseLock !== null;
    },
    setIdentity() {},
    removeDefaultMenu() {},
    on: lifetime.on,
    quit: () => lifetime.quit(),
    processMetrics: () => metrics(root),
  };

  return {
    os: pc.os,
    env: { ...pc.env, ...running?.env },
    files: pc.files,
    blockingFiles: pc.blockingFiles,
    commands: pc.commands,
    appFiles,
    bridge,
    windows,
    app,
    web: {
      fetch,
      // The same fetch as above, except that its headers first go through requests.outgoing; a
      // call without headers passes an empty set.
      engineFetch: (url, init = {}) => fetch(url, { ...init, headers: requests.outgoing(url, init.headers ?? {}) }),
      declareScheme() {},
      handleScheme: requests.handleScheme,
      filterRequests: requests.filterRequests,
      rewriteHeaders: requests.rewriteHeaders,
    },
    system: { ...pc.system, cursor: () => pointer },
    secrets: createSecrets(join(pcFolder, 'user.key')),
    decodeImage: createImageDecoder(windows.openHiddenPage),
    updater: createPretendUpdater({ app, pc, online }),
    steam: createSteamSignIn({ connect: async () => (await online).connect() }),
    clock: { now: Date.now, sleep },

    pc,
    // Throws until the start step has Chromium running, so a test has to wait for that first.
    browser() {
      if (!chromium) throw new Error('The window shell is not up yet.');
      return chromium.browser;
    },
  };
}
