// All windows of the stand-in. Chromium starts with one frameless window; the first visible one of the hub moves in.
import type { Browser, CDPSession, Target } from 'puppeteer-core';
import type { Windows } from '../../platform.ts';
import { openWindow, type StandInWindow, type WindowParts } from './window.ts';

interface StandInWindows extends Windows {
  all(): StandInWindow[];
  /** Chromium is up: its session, and the window it began with. */
  begin(browser: Browser, root: CDPSession): Promise<void>;
  /** A page that belongs to no window. */
  openHiddenPage(): Promise<CDPSession>;
  /** Chromium has ended, and every window with it. */
  allGone(): void;
}

export function createWindows(
  parts: Omit<WindowParts, 'target'> & { onShown(): void; onAllClosed(): void },
): StandInWindows {
  const open: StandInWindow[] = [];
  let shell: { browser: Browser; root: CDPSession } | undefined;
  let firstTarget: Target | undefined;

  async function newTarget(isHidden: boolean, size: { width: number; height: number }): Promise<Target> {
    if (!shell) throw new Error('The window shell is not up yet.');
    const { browser, root } = shell;
    const place = isHidden ? { hidden: true } : { newWindow: true, ...size };
    const { targetId } = await root.send('Target.createTarget', { url: 'about:blank', ...place });
    return browser.waitForTarget(target => idOf(target) === targetId);
  }

  function takeFirst(): Promise<Target> | undefined {
    const target = firstTarget;
    firstTarget = undefined;
    return target && Promise.resolve(target);
  }

  return {
    open(options) {
      const isHidden = options.show === false;
      const { width, height } = options;
      const target = (isHidden ? undefined : takeFirst()) ?? newTarget(isHidden, { width, height });
      const window = openWindow(options, { ...parts, target });
      open.push(window);
      if (!isHidden) window.on('readyToShow', parts.onShown);
      window.on('closed', () => {
        open.splice(open.indexOf(window), 1);
        if (!open.length) parts.onAllClosed();
      });
      return window;
    },
    all: () => [...open],
    focused: () => open.find(window => window.isFocused()) ?? null,
    async begin(browser, root) {
      shell = { browser, root };
      firstTarget = await browser.waitForTarget(target => target.type() === 'page');
    },
    openHiddenPage: async () => (await newTarget(true, { width: 1, height: 1 })).createCDPSession(),
    allGone() {
      for (const window of [...open]) window.destroy();
    },
  };
}

/** The library keeps the id to itself. */
const idOf = (target: Target) => (target as unknown as { _targetId: string })._targetId;
