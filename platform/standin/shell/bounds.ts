// Where a Chromium window stands and how large it is. The host knows at once what it has ordered;
// Chromium follows, one order after the other.
import type { CDPSession, Protocol } from 'puppeteer-core';
import type { WindowBounds, WindowOptions } from '../../platform.ts';

export type Mode = NonNullable<Protocol.Browser.Bounds['windowState']>;

/** Does the work once all earlier orders are done. */
export type Order = (work: (session: CDPSession) => Promise<unknown>) => void;

export type Bounds = ReturnType<typeof createBounds>;

export function createBounds({ width, height, x = 0, y = 0 }: WindowOptions, order: Order) {
  let current: WindowBounds = { x, y, width, height };
  let mode: Mode = 'normal';
  let windowId: number | undefined;
  let changes = 0;

  async function send(session: CDPSession, bounds: Protocol.Browser.Bounds) {
    windowId ??= (await session.send('Browser.getWindowForTarget')).windowId;
    await session.send('Browser.setWindowBounds', { windowId, bounds });
  }

  function set(bounds: Protocol.Browser.Bounds) {
    changes += 1;
    order(session => send(session, bounds));
  }

  /** A display without a window manager knows no fullscreen. */
  const coverScreen = () =>
    order(async session => {
      const expression = '({ width: screen.width, height: screen.height })';
      const { result } = await session.send('Runtime.evaluate', { expression, returnByValue: true });
      await send(session, { left: 0, top: 0, ...result.value });
    });

  const setCurrent = () => {
    const { x, y, ...size } = current;
    set({ left: Math.round(x), top: Math.round(y), ...size });
  };

  set({ width, height });
  return {
    mode: () => mode,
    current: () => current,
    setMode(next: Mode) {
      if (next === mode) return;
      // Chromium changes directly only from and to an ordinary window.
      const isDirect = mode === 'normal' || next === 'normal' || (mode === 'maximized' && next === 'fullscreen');
      if (!isDirect) set({ windowState: 'normal' });
      if (next === 'fullscreen') coverScreen();
      set({ windowState: next });
      if (mode === 'fullscreen' && next === 'normal') setCurrent();
      mode = next;
    },
    place(next: WindowBounds) {
      current = next;
      setCurrent();
    },
    /** The user may have moved or maximized the window by the system's own means. */
    learn() {
      const known = changes;
      order(async session => {
        const { bounds } = await session.send('Browser.getWindowForTarget');
        if (known !== changes) return; // something newer has been ordered
        mode = bounds.windowState ?? 'normal';
        const { left = current.x, top = current.y, width = current.width, height = current.height } = bounds;
        if (mode === 'normal') current = { x: left, y: top, width, height };
      });
    },
    /** Out of the user's sight at once, while the window still has work to do. */
    async putAway(session: CDPSession) {
      for (const windowState of ['normal', 'minimized'] as const) await send(session, { windowState });
    },
  };
}
