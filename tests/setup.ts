// A downloaded Setup on a pretend PC: the real host and the real page, in a Chromium that nobody sees.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { startHost } from '../host/start/start.ts';
import { createStandIn, type StandIn } from '../platform/standin/index.ts';
import { downloadSetup } from '../platform/standin/pc/own-program.ts';
import { application } from './page.ts';
import { until } from './until.ts';

/** The switch that opens each face. */
export const FACES = {
  install: '--brisvale-install',
  update: '--updated',
  uninstall: '--brisvale-uninstall',
  uninstalled: '--brisvale-uninstall-helper',
};

interface SetupOptions {
  face: keyof typeof FACES;
  /** Before the host starts. */
  prepare?(platform: StandIn): void;
}

export async function openSetup({ face, prepare }: SetupOptions) {
  const pcFolder = mkdtempSync(join(tmpdir(), 'zolvarin-pc-'));
  let hasEnded = false;
  const platform = createStandIn({
    appDir: application,
    pcFolder,
    args: [FACES[face]],
    program: downloadSetup,
    unseen: true,
    exit() {
      hasEnded = true;
    },
  });
  prepare?.(platform);
  startHost(platform);

  await until(() => platform.windows.all().length, 60_000);
  const [page] = (await platform.browser().pages()) as [Page];
  await until(() => page.url().startsWith('file:'));
  await page.waitForFunction(() => document.readyState === 'complete');
  // A Chromium without a display counts a frame into the window's size.
  await page.setViewport({ width: 520, height: face === 'uninstalled' ? 640 : 700 });

  const ended = () => until(() => hasEnded);
  return {
    page,
    platform,
    ended,
    async close() {
      platform.app.quit();
      await ended();
      rmSync(pcFolder, { recursive: true, force: true });
    },
  };
}
