// Opens the built dashboard in the system's Chromium without a host behind it.
// A test brings its own stored data and, where it needs one, a made-up `desktop` object.

import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join } from 'node:path';
import { build } from 'esbuild';
import { type Browser, launch, type Page } from 'puppeteer-core';
import { findChromium, UNSEEN_FEATURES } from '../platform/standin/shell/find-chromium.mjs';
import { afterLastTest, collectFaults, watch } from './watch.ts';

/** Where `npm test` has built the application. */
export const application = join(process.cwd(), '.cache/tests-app');

export const WIZARD_DONE = { 'zolvarin-setup-done-v1': '1' };

const TYPES: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
};

export interface PageOptions {
  /** Page storage before the first script runs. */
  storage?: Record<string, unknown>;
  /** Runs in the page before its scripts and answers the `desktop` object. */
  desktop?: () => object;
  width?: number;
  height?: number;
  reducedMotion?: boolean;
  /** Lets the wizard open over an empty library; otherwise it counts as done. */
  firstRun?: boolean;
  /** Runs in an empty page in place of the dashboard; imports are counted from the repository's root. */
  code?: string;
}

export interface OpenedPage {
  page: Page;
  /** Uncaught errors of the page so far. */
  errors: string[];
  /** Faults that the page has logged; any that is left fails the test. */
  faults: string[];
  /** A test need not call it. */
  close(): Promise<void>;
}

let browser: Promise<Browser> | null = null;

const launchBrowser = () =>
  launch({
    executablePath: findChromium() ?? 'chromium',
    headless: true,
    pipe: true,
    args: [
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
      `--disable-features=${UNSEEN_FEATURES}`,
      '--autoplay-policy=no-user-gesture-required',
      '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE 127.0.0.1',
    ],
  });

async function bundleCode(contents: string) {
  const result = await build({
    stdin: { contents, resolveDir: process.cwd(), loader: 'ts' },
    bundle: true,
    write: false,
    format: 'iife',
  });
  return result.outputFiles[0]?.text ?? '';
}

async function serveApplication() {
  const server = createServer(async (request, response) => {
    const path = decodeURIComponent(new URL(request.url ?? '/', 'http://127.0.0.1').pathname);
    if (path === '/blank') return response.setHeader('content-type', 'text/html').end('<!doctype html>');
    try {
      const file = join(application, path === '/' ? 'app/dashboard.html' : path);
      response.setHeader('content-type', TYPES[extname(file)] ?? 'application/octet-stream').end(await readFile(file));
    } catch {
      response.writeHead(404).end();
    }
  });
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
  server.unref();
  return { server, url: `http://127.0.0.1:${(server.address() as AddressInfo).port}` };
}

/** What a test may do to its tab that would outlast the page in it. */
const LASTING = [
  'evaluateOnNewDocument',
  'exposeFunction',
  'setRequestInterception',
  'setOfflineMode',
  'emulateTimezone',
  'emulateCPUThrottling',
  'emulateNetworkConditions',
  'setUserAgent',
  'setDefaultTimeout',
  'createCDPSession',
  'browserContext',
] as const;

/** Opening a tab costs as much as loading the page, so an unchanged one serves the next test. */
const idleTabs: Page[] = [];
const changedTabs = new WeakSet<Page>();

async function takeTab() {
  browser ??= launchBrowser();
  const page = idleTabs.pop() ?? (await newTab(await browser));
  page.removeAllListeners('pageerror').removeAllListeners('console');
  return page;
}

async function newTab(running: Browser) {
  const page = await (await running.createBrowserContext()).newPage();
  for (const name of LASTING) {
    const method = page[name].bind(page) as (...args: unknown[]) => unknown;
    Object.assign(page, { [name]: (...args: unknown[]) => changedTabs.add(page) && method(...args) });
  }
  return page;
}

export async function openPage(options: PageOptions = {}): Promise<OpenedPage> {
  const [page, { server, url }] = await Promise.all([takeTab(), serveApplication()]);
  const errors: string[] = [];
  page.on('pageerror', error => errors.push(String(error)));
  await page.setViewport({ width: options.width ?? 1920, height: options.height ?? 1080 });
  const motion = options.reducedMotion ? 'reduce' : 'no-preference';
  await page.emulateMediaFeatures([{ name: 'prefers-reduced-motion', value: motion }]);

  await page.goto(`${url}/blank`);
  await page.evaluate(
    entries => {
      localStorage.clear();
      for (const [key, value] of Object.entries(entries)) {
        localStorage.setItem(key, typeof value === 'string' ? value : JSON.stringify(value));
      }
    },
    { ...(options.firstRun || options.code ? {} : WIZARD_DONE), ...options.storage },
  );
  const host = options.desktop && (await page.evaluateOnNewDocument(`window.desktop = (${options.desktop})();`));
  changedTabs.delete(page);

  async function giveBack() {
    if (changedTabs.has(page) || page.isClosed()) await page.browserContext().close();
    else {
      if (host) await page.removeScriptToEvaluateOnNewDocument(host.identifier);
      await page.goto(`${url}/blank`);
      await page.mouse.reset();
      idleTabs.push(page);
    }
    server.closeAllConnections();
    server.close();
  }

  let closing: Promise<void> | undefined;
  const opened = { page, errors, faults: collectFaults(page), close: () => (closing ??= giveBack()) };
  watch(opened);
  if (options.code) await page.addScriptTag({ content: await bundleCode(options.code) });
  else await page.goto(`${url}/`);
  return opened;
}

/** For the page to run: another program has the focus, or the hub has it again. */
export const focusScript = (isHere: boolean) =>
  `document.hasFocus = () => ${isHere}; document.dispatchEvent(new Event('visibilitychange'))`;

/** Outside a test, after the last page. */
export async function closeBrowser() {
  const running = await browser;
  browser = null;
  idleTabs.length = 0;
  await running?.close();
}

afterLastTest(closeBrowser);
