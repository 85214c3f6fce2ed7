// The whole hub on a PC of its own: the real host, the real page, in a Chromium that nobody sees.
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { LOCAL_SERVER_PORTS } from '../host/page/server.ts';
import { startHost } from '../host/start/start.ts';
import { createStandIn, type StandIn } from '../platform/standin/index.ts';
import { type Internet, startInternet } from '../platform/standin/internet/index.ts';
import { application } from './page.ts';
import { until } from './until.ts';

export interface HubOptions {
  /** Goes on with the PC of an earlier hub. */
  pcFolder?: string;
  /** Before the host starts. */
  prepare?(platform: StandIn): void;
}

export interface OpenedHub {
  page: Page;
  platform: StandIn;
  internet: Internet;
  pcFolder: string;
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

export async function openHub({ pcFolder = mkdtempSync(join(tmpdir(), 'zolvarin-pc-')), prepare }: HubOptions = {}) {
  await usePortOf(pcFolder);
  let hasEnded = () => {};
  const ended = new Promise<void>(resolve => {
    hasEnded = resolve;
  });
  const internet = await startInternet();
  const platform = createStandIn({ appDir: application, pcFolder, internet, unseen: true, exit: hasEnded });
  prepare?.(platform);
  startHost(platform);
  await new Promise<void>(ready => platform.app.on('ready', ready));

  const servedPage = async () => (await platform.browser().pages()).find(page => page.url().startsWith('http:'));
  await until(servedPage, 30_000);
  const page = (await servedPage()) as Page;
  await page.waitForFunction(() => document.readyState === 'complete');

  const hub: OpenedHub = {
    page,
    platform,
    internet,
    pcFolder,
    async close({ keepPc } = { keepPc: false }) {
      platform.app.quit();
      await ended;
      internet.close();
      if (!keepPc) rmSync(pcFolder, { recursive: true, force: true });
    },
  };
  return hub;
}

/** A PC on which a version that loaded its page from disk has stored something. */
export async function leaveOldStorage(stored: Record<string, string>) {
  const pcFolder = mkdtempSync(join(tmpdir(), 'zolvarin-pc-'));
  await new Promise<void>(exit => {
    const platform = createStandIn({ appDir: application, pcFolder, unseen: true, exit: () => exit() });
    platform.app.on('ready', async () => {
      const window = platform.windows.open({ title: 'old', width: 800, height: 600 });
      await window.loadFile('app/dashboard.html');
      await window.runScript(`Object.assign(localStorage, ${JSON.stringify(stored)})`);
      platform.app.quit();
    });
  });
  return pcFolder;
}
