// A stand-in with a fresh PC, one small page and a few outside addresses, for the tests of the window shell itself.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingMessage, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import type { WindowOptions } from '../platform.ts';
import { createStandIn, type StandIn } from './index.ts';

export interface ShellTest {
  /** The page's markup. */
  html?: string;
  /** What lies at an outside address; everything else is not found. */
  sites?: Record<string, string | ((request: IncomingMessage) => string)>;
  /** Registers the host's handlers, before any page exists. */
  prepare?(platform: StandIn): void;
  window?: Partial<WindowOptions>;
  /** Goes on with the PC of an earlier shell, and with its page's address. */
  folder?: string;
  port?: number;
}

const WINDOW: WindowOptions = { title: 'Test', width: 1280, height: 800, pageApi: 'desktop', guestViews: true };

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

const serveSites = (sites: NonNullable<ShellTest['sites']>) =>
  serve(0, (request, response) => {
    const url = new URL(request.url ?? '/', 'http://127.0.0.1').searchParams.get('u') ?? '';
    const site = sites[url];
    response.writeHead(site === undefined ? 404 : 200, {
      'content-type': 'text/html',
      'access-control-allow-origin': '*',
    });
    response.end(typeof site === 'function' ? site(request) : site);
  });

export async function openShell({ html = '', sites = {}, prepare, port = 0, ...more }: ShellTest = {}) {
  const folder = more.folder ?? mkdtempSync(join(tmpdir(), 'shell-'));
  writeFileSync(join(folder, 'package.json'), '{"version":"1.2.3"}');
  const [server, internet] = await Promise.all([
    serve(port, (_, response) => response.setHeader('content-type', 'text/html').end(html)),
    serveSites(sites),
  ]);

  let hasEnded = () => {};
  const ended = new Promise<void>(resolve => {
    hasEnded = resolve;
  });
  const platform = createStandIn({
    appDir: folder,
    pcFolder: join(folder, 'pc'),
    internet: internet.url,
    unseen: !process.env.DISPLAY,
    exit: hasEnded,
  });
  prepare?.(platform);
  await new Promise<void>(ready => platform.app.on('ready', ready));
  // Asked for early: the library loses its way among frames that are there before it looks.
  const [page] = (await platform.browser().pages()) as [Page];
  const window = platform.windows.open({ ...WINDOW, ...more.window });
  await window.loadUrl(server.url);
  return {
    platform,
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
