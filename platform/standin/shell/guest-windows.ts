// The windows that the guest views of one window open above it.
import guestScript from 'page-script:./page/guest-page.ts';
import type { CDPSession } from 'puppeteer-core';
import { placeGuestWindow } from '../../guest-windows.ts';

interface GuestWindowListeners {
  isGuest(frameId: string): boolean;
  onWindow(isOpen: boolean): void;
}

/** Answers how to close them. */
export async function watchGuestWindows(below: CDPSession, { isGuest, onWindow }: GuestWindowListeners) {
  const windows = new Set<string>();

  async function prepare(targetId: string) {
    const { sessionId } = await below.send('Target.attachToTarget', { targetId, flatten: true });
    const session = below.connection()?.session(sessionId);
    if (!session) return;
    await session.send('Page.enable');
    await session.send('Page.addScriptToEvaluateOnNewDocument', { source: guestScript, runImmediately: true });
    const { left = 0, top = 0, width = 0, height = 0 } = (await below.send('Browser.getWindowForTarget')).bounds;
    const place = placeGuestWindow({ x: left, y: top, width, height });
    const { windowId } = await session.send('Browser.getWindowForTarget');
    const bounds = { left: place.x, top: place.y, width: place.width, height: place.height };
    await session.send('Browser.setWindowBounds', { windowId, bounds });
  }

  below.on('Target.targetCreated', ({ targetInfo: { targetId, openerFrameId = '' } }) => {
    if (!isGuest(openerFrameId)) return;
    windows.add(targetId);
    onWindow(true);
    prepare(targetId).catch(() => {}); // it has been closed already
  });
  below.on('Target.targetDestroyed', ({ targetId }) => {
    if (windows.delete(targetId)) onWindow(windows.size > 0);
  });
  await below.send('Target.setDiscoverTargets', { discover: true, filter: [{ type: 'page' }] });

  return () => {
    for (const targetId of windows) below.send('Target.closeTarget', { targetId }).catch(() => {}); // it is gone
  };
}
