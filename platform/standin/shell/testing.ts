// A stand-in with a fresh PC, one small page and a few outside addresses, for the tests of the window shell itself.

import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { untilLoaded } from '../../../tests/until.ts';
import type { WindowOptions } from '../../platform.ts';
import { createStandIn, type StandIn } from '../index.ts';
import { type Internet, startInternet } from '../internet/index.ts';

interface ShellTest {
  /** The page's markup. */
  html?: string;
  /** What lies at an outside address: a page, or what to make of a visit. */
  sites?: Record<string, Parameters<Internet['serve']>[1]>;
  /** Registers the host's handlers, before any page exists. */
  prepare?(platform: StandIn): void;
  window?: Partial<WindowOptions>;
  /** Goes on with the PC of an earlier shell, and with its page's address. */
  folder?: string;
  port?: number;
}

const WINDOW: WindowOptions = { title: 'Test', width: 1280, height: 800, pageApi: 'desktop' };

async function serve(port: number, answer: RequestListener) {
  const server = createServer(answer);
  await new Promise<void>(listening => server.listen(port, '127.0.0.1', listening));
  return {
    port: (server.address() as AddressInfo).port,
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    close() {
      server.closeAllConnections();
      server.close();
    },
  };
}

export async function openShell({ html = '', sites = {}, prepare, port = 0, ...more }: ShellTest = {}) {
  const folder = more.folder ?? mkdtempSync(join(tmpdir(), 'shell-'));
  writeFileSync(join(folder, 'package.json'), '{"version":"1.2.3"}');
  const [server, internet] = await Promise.all([
    serve(port, (_, response) => response.setHeader('content-type', 'text/html').end(html)),
    startInternet(),
  ]);
  for (const [url, site] of Object.entries(sites)) internet.serve(url, site);

  let hasEnded = () => {};
  const ended = new Promise<void>(resolve => {
    hasEnded = resolve;
  });
  const platform = createStandIn({
    appDir: folder,
    pcFolder: join(folder, 'pc'),
    internet,
    unseen: !process.env.DISPLAY,
    exit: hasEnded,
  });
  prepare?.(platform);
  await new Promise<void>(ready => platform.app.on('ready', ready));
  // Asked for early: the library loses its way among frames that are there before it looks.
  const [page] = (await platform.browser().pages()) as [Page];
  const window = platform.windows.open({ ...WINDOW, ...more.window });
  await window.loadUrl(server.url);
  await untilLoaded(page);
  return {
    platform,
    internet,
    window,
    page,
    home: server.url,
    port: server.port,
    folder,
    async close({ keep = false } = {}) {
      platform.app.quit();
      await ended;
      server.close();
      internet.close();
      if (!keep) rmSync(folder, { recursive: true, force: true });
    },
  };
}
