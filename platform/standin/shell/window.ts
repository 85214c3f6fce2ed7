// One window of the stand-in: a Chromium window, its page, and its place on the pretend PC's screen.
import type { CDPSession, Target } from 'puppeteer-core';
import type { PageApiName } from '../../../bridge/page.ts';
import type { GuestViews, ShellWindow, WindowEvents, WindowOptions } from '../../platform.ts';
import { createEvents } from '../events.ts';
import type { PretendPc } from '../pc/index.ts';
import { type Bounds, createBounds, type Mode, type Order } from './bounds.ts';
import { watchGuestWindows } from './guest-windows.ts';
import { type Guest, type Guests, watchGuests } from './guests.ts';
import { createOwnPage } from './own-page.ts';
import type { BridgeEnd } from './page-bridge.ts';
import type { StorageWatch } from './storage-watch.ts';
import type { GuestWish, PageMessage, Point, ReadRequest } from './wire.ts';

/**
 * What a window borrows from its surroundings. All windows are given the same parts, except for
 * the target, which is each window's own.
 */
export interface WindowParts {
  pc: PretendPc;
  bridge: BridgeEnd;
  /** Where Chromium's page for this window is. */
  target: Promise<Target>;
  fileUrl(path: string): string;
  /** What pages from disk find in their storage when it is new. */
  oldStorage?: Record<string, unknown>;
  notePointer(at: Point): void;
  storage(): StorageWatch | undefined;
  /** Nobody waits any more for what this frame has asked for. */
  dropRequests(frameId: string): void;
}

export interface StandInWindow extends ShellWindow {
  readonly api: PageApiName | null;
  push(name: string, payload: unknown): void;
  guestOf(frameId: string): Guest | undefined;
  /** The answer to a waiting page; undefined unless the page proves that it is this window's own. */
  read(frameId: string, name: string, request: ReadRequest): unknown;
}

/**
 * Returns at once, while Chromium may still be making the page. Work that needs the page waits for
 * `opened`, either directly or through the queue in `order`; the pretend desktop and the events
 * are there from the start.
 */
export function openWindow(options: WindowOptions, parts: WindowParts): StandInWindow {
  const { pc, bridge } = parts;
  const { guestViews } = options;
  const api = options.pageApi ?? null;
  const isHidden = options.show === false;
  const events = createEvents<WindowEvents>();
  let guests: Guests | undefined;
  let closeGuestWindows = () => {};
  let modeBeforeMinimised: Mode = 'normal';
  let destroyed = false;

  // This callback runs after the function has returned, so it may use `page`, which is declared
  // further down and itself needs `opened`.
  const opened = parts.target.then(async target => {
    const session = await target.createCDPSession();
    // Also covers a page that ends without close() having been called.
    target.browser().on('targetdestroyed', ended => ended === target && gone());
    await page.watch(session);
    if (guestViews) {
      guests = await watchGuests(session, {
        onEvent: (...payload) => page.call('guest', ...payload),
        isGranted: (wish, pageUrl) => isGranted(guestViews, wish, pageUrl),
      });
      closeGuestWindows = await watchGuestWindows(session, {
        isGuest: frameId => guests?.of(frameId) !== undefined,
        onWindow: guestViews.onWindow,
      });
    }
    return session;
  });

  const page = createOwnPage(opened, {
    settings: { api, guestViews: guestViews !== undefined },
    hear,
    onLoaded(url) {
      if (destroyed) return;
      events.emit('loaded', url);
      // A page that nobody sees is never painted.
      if (isHidden) shown();
    },
    onPainted: shown,
    onGone(frameId) {
      parts.dropRequests(frameId);
      events.emit('pageGone');
    },
    onCrashed: () => events.emit('crashed'),
  });

  let isReadyToShow = false;
  function shown() {
    // Painting and, for hidden windows, loading can both happen again, but the host hears of
    // readiness once.
    if (!isReadyToShow) events.emit('readyToShow');
    isReadyToShow = true;
  }

  let last: Promise<unknown> = opened;
  // Queues work for Chromium so that it runs one after the other in the order asked. A failed step
  // is swallowed, or it would block all later ones, and steps whose turn comes after the window is
  // destroyed are skipped.
  const order: Order = work => {
    last = last
      .then(() => opened)
      .then(session => (destroyed ? undefined : work(session)))
      .catch(() => {}); // what a window cannot do, it leaves
  };
  // A hidden window has no place on the screen. Its mode calls therefore do nothing, and the
  // questions about its mode answer false.
  const bounds: Bounds | null = isHidden ? null : createBounds(options, order);

  const place = pc.desktop.open(
    {
      pid: process.pid,
      title: options.title,
      width: options.width,
      height: options.height,
      visible: !isHidden,
      minimised: false,
      neverInFront: options.focusable === false,
    },
    {
      raised: () => focusChanged(true),
      lowered: () => focusChanged(false),
      closeAsked: close,
    },
  );

  function focusChanged(focused: boolean) {
    page.call('focus', focused);
    events.emit(focused ? 'focus' : 'blur');
  }

  async function answer({ id, name, sent }: PageMessage & { kind: 'request' }) {
    try {
      // The id lets the page match the answer to its request; null in the error's place means
      // success.
      page.call('answer', id, null, await bridge.request(window, name, sent));
    } catch (error) {
      page.call('answer', id, (error as Error).message, undefined);
    }
  }

  const locatePicked = async () => page.call('locatePicked', (await page.pickedPaths()).map(pc.windowsPath));
  async function pickFolder() {
    const folder = await pc.system.pickFolder({ title: 'Select Folder', parent: window });
    // The pick is a path on the pretend PC, while Chromium needs the place on the real disk.
    // Without a pick the page gets no answer.
    if (folder) await page.answerFolderPick(pc.locate(folder));
  }
  // A failure ends as a warning here, so callers need not wait for the result or catch anything.
  const openLink = (url: string) => pc.system.openLink(url).catch((error: Error) => console.warn(error.message));

  // Decides on a guest page's wish, and acts on it too. A wish with `isClicked` is about starting
  // a program: without a click it is refused before the rules are asked, and once granted the link
  // is opened from here. Other wishes are about new windows.
  function isGranted(rules: GuestViews, wish: GuestWish, pageUrl: string): boolean {
    if ('isClicked' in wish) {
      const mayStart = wish.isClicked && rules.mayStartProgram(wish.url, pageUrl);
      if (mayStart) void openLink(wish.url);
      return mayStart;
    }
    const mayOpen = rules.mayOpenWindow({ ...wish, pageUrl });
    // A refused window that had a real address is passed on to the host; an empty or blank one has
    // nothing to show.
    if (!mayOpen && wish.url && wish.url !== 'about:blank') rules.onPopup(wish.url);
    return mayOpen;
  }

  function hear(message: PageMessage) {
    // Noted before the message is handled, so that whatever the message sets off finds the pointer
    // where the user has it.
    if (message.at) parts.notePointer(message.at);
    switch (message.kind) {
      case 'request':
        return void answer(message);
      case 'notice':
        return bridge.notice(window, message.name);
      case 'focused':
        return void pc.desktop.toFront(place.handle);
      case 'picked':
        return void locatePicked().catch(() => {}); // the page is gone
      case 'pickFolder':
        return void pickFolder().catch(() => {}); // the page is gone
      case 'escape':
        return void pc.pressKey('Escape');
      case 'resized':
        return bounds?.learn();
      case 'historyKey':
        return events.emit('historyKey', message.direction);
      case 'link':
        return void openLink(message.url);
    }
  }

  // Both ways to end, close() and the loss of the target, meet here, and the first one does the
  // work. The flag is set before anything is told, so a listener that calls close() again returns
  // at once.
  function gone() {
    if (destroyed) return;
    destroyed = true;
    page.gone();
    pc.desktop.close(place.handle);
    events.emit('closed');
  }

  // The mark is written by a script in the page's own storage, so it must come before the blank
  // page takes over. The page itself is closed after the wait for the disk, which ends at the
  // latest when the storage watch reaches its time limit. Hidden windows skip both storage steps.
  async function leave(session: CDPSession) {
    if (!isHidden) await parts.storage()?.mark(session);
    await session.send('Page.navigate', { url: 'about:blank' });
    await bounds?.putAway(session);
    if (!isHidden) await parts.storage()?.written();
    await session.send('Page.close');
  }

  function close() {
    if (destroyed) return;
    // Chained to `opened` and not queued with `order`, because queued work is dropped as soon as
    // gone() has set the flag. The host sees the window closed at once, while Chromium's part goes
    // on behind it.
    opened.then(leave).catch(() => {}); // Chromium has ended already
    gone();
  }

  async function load(url: string) {
    const closed = new Promise<never>((_, reject) => {
      events.on('closed', () => reject(new Error('The window was closed while its page was loading.')));
    });
    closed.catch(() => {}); // it may well close later
    try {
      // Closing the window makes the race reject, so a caller is not left waiting for a page that
      // will not arrive.
      await Promise.race([page.load(url), closed]);
    } catch (error) {
      events.emit('loadFailed', (error as Error).message);
      throw error;
    }
  }

  async function loadFile(path: string) {
    if (parts.oldStorage) {
      const source = `(${fillNewStorage})(${JSON.stringify(parts.oldStorage)})`;
      // Has to be registered before the navigation, since it takes effect in documents created
      // afterwards. The script itself leaves a storage alone that already holds something.
      await (await opened).send('Page.addScriptToEvaluateOnNewDocument', { source });
    }
    return load(parts.fileUrl(path));
  }

  function toFront() {
    pc.desktop.toFront(place.handle);
    order(session => session.send('Page.bringToFront'));
  }

  const window: StandInWindow = {
    api,
    loadUrl: load,
    loadFile,
    minimize() {
      // Minimising twice must not store 'minimized' as the mode to return to. From maximized, two
      // calls of minimize() and one restore() lead back to maximized.
      if (bounds && bounds.mode() !== 'minimized') modeBeforeMinimised = bounds.mode();
      bounds?.setMode('minimized');
      pc.desktop.change(place.handle, { minimised: true });
    },
    maximize: () => bounds?.setMode('maximized'),
    restore() {
      // Read before the mode changes, as it decides both the mode to return to and whether the
      // desktop must be told.
      const wasMinimised = bounds?.mode() === 'minimized';
      bounds?.setMode(wasMinimised ? modeBeforeMinimised : 'normal');
      if (wasMinimised) pc.desktop.change(place.handle, { minimised: false });
    },
    close,
    destroy: close,
    show: toFront,
    showUnfocused: () => pc.desktop.change(place.handle, { visible: true }),
    focus: toFront,
    isMinimized: () => bounds?.mode() === 'minimized',
    isMaximized: () => bounds?.mode() === 'maximized',
    isFullscreen: () => bounds?.mode() === 'fullscreen',
    isFocused: () => pc.desktop.front()?.handle === place.handle,
    isDestroyed: () => destroyed,
    setFullscreen: on => bounds?.setMode(on ? 'fullscreen' : 'normal'),
    // A hidden window answers with the size it was asked for, at 0, 0 unless the options name a
    // position.
    bounds: () => bounds?.current() ?? { x: 0, y: 0, ...options },
    setBounds: next => bounds?.place(next),
    // Waits for a promise that the script yields and brings its value over as a copy. What the
    // script throws becomes an Error on this side.
    async runScript(text) {
      const session = await opened;
      const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
        expression: text,
        awaitPromise: true,
        returnByValue: true,
      });
      if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
      return result.value;
    },
    nativeHandle() {
      // The handle as eight bytes, lowest first: 258 becomes 2, 1 and six zeros.
      const bytes = Buffer.alloc(8);
      bytes.writeBigInt64LE(BigInt(place.handle));
      return bytes;
    },
    stepFocusedHistory: direction => page.call('stepGuest', direction),
    closeGuestWindows: () => closeGuestWindows(),
    on: events.on,
    push: (name, payload) => page.call('push', name, payload),
    guestOf: frameId => guests?.of(frameId),
    read(frameId, name, request) {
      // The check comes first, so a frame without the right token neither moves the noted pointer
      // nor reaches the bridge.
      if (!page.isFrom(frameId, request.token)) return undefined;
      if (request.at) parts.notePointer(request.at);
      return bridge.read(window, name, request.sent);
    },
  };

  if (isHidden) {
    const { width, height } = options;
    const metrics = { width, height, deviceScaleFactor: 1, mobile: false };
    // Without bounds to set, the page gets its size by emulation, with one device pixel to each
    // CSS pixel.
    order(session => session.send('Emulation.setDeviceMetricsOverride', metrics));
  } else {
    if (options.fullscreen) bounds?.setMode('fullscreen');
    pc.desktop.toFront(place.handle);
  }
  return window;
}

/** Runs in the page, before its own scripts. */
const fillNewStorage = `entries => {
  if (location.protocol !== 'file:' || localStorage.length) return;
  for (const [key, value] of Object.entries(entries)) {
    localStorage.setItem(key, typeof value === 'string' ? value : JSON.stringify(value));
  }
}`;
