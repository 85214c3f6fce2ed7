// The whole hub on a PC of its own: the real host, the real page, in a Chromium that nobody sees.

import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import { LOCAL_SERVER_PORTS } from '../host/page/server.ts';
import { startHost } from '../host/start/start.ts';
import { joinPath } from '../platform/paths.ts';
import { createStandIn, type StandIn } from '../platform/standin/index.ts';
import { type Internet, startInternet } from '../platform/standin/internet/index.ts';
import { placeProgram } from '../platform/standin/pc/own-program.ts';
import { realDataDir } from '../setup/data/folder.ts';
import { application, WIZARD_DONE } from './page.ts';
import { untilLoaded } from './until.ts';
import { collectFaults, watch } from './watch.ts';

export interface HubOptions {
  /** Goes on with the PC of an earlier hub. */
  pcFolder?: string;
  /** What the page finds in its storage. */
  storage?: Record<string, unknown>;
  /** Lets the wizard open over an empty `storage`; otherwise it counts as done there. */
  firstRun?: boolean;
  /** Runs as the installed program, which looks for updates and can uninstall itself. */
  installed?: boolean;
  screen?: { width: number; height: number };
  /** Every answer of the host comes this much later, as on a slow PC. */
  answersLateByMs?: number;
  /** Before the host starts. */
  prepare?(platform: StandIn, internet: Internet): void;
}

export interface OpenedHub {
  page: Page;
  /** The host's own log, oldest line first. */
  log(): Promise<string[]>;
  platform: StandIn;
  internet: Internet;
  pcFolder: string;
  /** Faults that the page has logged; any that is left fails the test. */
  faults: string[];
  /** A test need not call it. */
  close(options?: { keepPc: boolean }): Promise<void>;
}

const portsByPc = new Map<string, number>();

/** Page storage belongs to the port, and other hubs run on this machine: each PC keeps one for itself. */
async function usePortOf(pcFolder: string) {
  const server = createServer();
  await new Promise<void>(listening => server.listen(portsByPc.get(pcFolder) ?? 0, '127.0.0.1', listening));
  const { port } = server.address() as AddressInfo;
  await new Promise(closed => server.close(closed));
  portsByPc.set(pcFolder, port);
  LOCAL_SERVER_PORTS.splice(0, LOCAL_SERVER_PORTS.length, port);
}

/** Runs before the page's own scripts. */
function fillStorage(entries: Record<string, unknown>) {
  if (top !== window || location.protocol !== 'http:') return;
  localStorage.clear();
  for (const [key, value] of Object.entries(entries)) {
    localStorage.setItem(key, typeof value === 'string' ? value : JSON.stringify(value));
  }
}

/** Nobody has used an older version on a new PC, so the host need not look for what it stored. */
function skipOldStorage({ app, blockingFiles }: StandIn) {
  const profileDir = app.packaged ? realDataDir({ app }) : app.profileDir();
  blockingFiles.makeDir(profileDir);
  blockingFiles.write(joinPath(profileDir, 'localstorage-migrated-v023.txt'), '');
}

function answeringLate({ bridge }: StandIn, byMs: number): StandIn['bridge'] {
  return {
    ...bridge,
    answer: (name, handler) =>
      bridge.answer(name, async (...request) => {
        const answer = await handler(...request);
        await sleep(byMs);
        return answer;
      }),
  };
}

export async function openHub(options: HubOptions = {}) {
  const { pcFolder = mkdtempSync(join(tmpdir(), 'zolvarin-pc-')), storage, screen, prepare } = options;
  await usePortOf(pcFolder);
  let hasEnded = () => {};
  const ended = new Promise<void>(resolve => {
    hasEnded = resolve;
  });
  const internet = await startInternet();
  const platform = createStandIn({
    appDir: application,
    pcFolder,
    internet,
    program: options.installed ? placeProgram : undefined,
    unseen: true,
    screen,
    exit: hasEnded,
  });
  if (!options.pcFolder) skipOldStorage(platform);
  prepare?.(platform, internet);

  // The host is told that all is ready once the test has its hands on the page.
  const pageReady = new Promise<void>(ready => platform.app.on('ready', ready)).then(async () => {
    const [first] = (await platform.browser().pages()) as [Page];
    const entries = { ...(!options.firstRun && WIZARD_DONE), ...storage };
    const filling = storage && (await first.evaluateOnNewDocument(fillStorage, entries));
    return { page: first, filling, faults: collectFaults(first) };
  });
  const on: StandIn['app']['on'] = (event, listener) => {
    if (event === 'ready') void pageReady.then(() => (listener as () => void)());
    else platform.app.on(event, listener);
  };
  const bridge = options.answersLateByMs ? answeringLate(platform, options.answersLateByMs) : platform.bridge;
  startHost({ ...platform, bridge, app: { ...platform.app, on } });
  const { page, filling, faults } = await pageReady;

  async function quit(keepPc: boolean) {
    platform.app.quit();
    await ended;
    internet.close();
    if (!keepPc) rmSync(pcFolder, { recursive: true, force: true });
  }

  let closing: Promise<void> | undefined;
  const hub: OpenedHub = {
    page,
    log: () => page.evaluate('desktop.mainDiag().then(({ lines }) => lines)') as Promise<string[]>,
    platform,
    internet,
    pcFolder,
    faults,
    close: ({ keepPc } = { keepPc: false }) => (closing ??= quit(keepPc)),
  };
  watch(hub);

  await untilLoaded(page);
  if (filling) await page.removeScriptToEvaluateOnNewDocument(filling.identifier);
  return hub;
}

/** A PC on which a version that loaded its page from disk has stored something. */
export async function leaveOldStorage(stored: Record<string, string>) {
  const pcFolder = mkdtempSync(join(tmpdir(), 'zolvarin-pc-'));
  let hasEnded = () => {};
  const ended = new Promise<void>(resolve => {
    hasEnded = resolve;
  });
  const platform = createStandIn({ appDir: application, pcFolder, unseen: true, exit: hasEnded });
  await new Promise<void>(ready => platform.app.on('ready', ready));
  try {
    const window = platform.windows.open({ title: 'old', width: 800, height: 600 });
    await window.loadFile('app/dashboard.html');
    await window.runScript(`Object.assign(localStorage, ${JSON.stringify(stored)})`);
  } finally {
    platform.app.quit();
    await ended;
  }
  return pcFolder;
}
