// One window of the stand-in: a Chromium window, and its place on the pretend PC's screen.

import pageScript from 'page-script:./page/start.ts';
import { randomUUID } from 'node:crypto';
import type { CDPSession, Protocol, Target } from 'puppeteer-core';
import type { PageApiName } from '../../bridge/page.ts';
import type { ShellWindow, WindowEvents, WindowOptions } from '../platform.ts';
import { createEvents } from './events.ts';
import { type Guest, type Guests, watchGuests } from './guests.ts';
import type { BridgeEnd } from './page-bridge.ts';
import { BINDING, type PageDoor, type PageMessage, type PageSettings, type Point, type ReadRequest } from './wire.ts';

/** The pretend PC's screen, on which one window is in front. */
export interface Screen {
  open(
    window: {
      pid: number;
      title: string;
      width: number;
      height: number;
      visible: boolean;
      minimised: boolean;
      neverInFront?: boolean;
    },
    events: { raised(): void; lowered(): void; closeAsked(): void },
  ): { handle: number };
  change(handle: number, news: { minimised?: boolean; visible?: boolean }): void;
  toFront(handle: number): boolean;
  front(): { handle: number } | undefined;
  close(handle: number): void;
}

export interface WindowParts {
  screen: Screen;
  bridge: BridgeEnd;
  /** Where Chromium's page for this window is. */
  target: Promise<Target>;
  unseen: boolean;
  fileUrl(path: string): string;
  /** Where a file of the machine lies on the pretend PC. */
  windowsPath(real: string): string;
  notePointer(at: Point): void;
  openLink(url: string): void;
  pressEscape(): void;
  /** Settles once what the closed page has stored is on the disk. */
  storageWritten(): Promise<void>;
  /** The page's document is gone, with all it asked for. */
  onPageGone(frameId: string): void;
}

export interface StandInWindow extends ShellWindow {
  readonly api: PageApiName | null;
  push(name: string, news: unknown): void;
  guestOf(frameId: string): Guest | undefined;
  /** The answer to a waiting page; undefined unless the page proves that it is this window's own. */
  read(frameId: string, name: string, request: ReadRequest): unknown;
}

type Mode = NonNullable<Protocol.Browser.Bounds['windowState']>;

export function openWindow(options: WindowOptions, parts: WindowParts): StandInWindow {
  const { screen, bridge } = parts;
  const api = options.pageApi ?? null;
  const isHidden = options.show === false;
  const events = createEvents<WindowEvents>();
  const popupHandlers: ((url: string) => void)[] = [];
  const agents = new Map<string, string>();

  let destroyed = false;
  let isReadyToShow = false;
  let mode: Mode = 'normal';
  let modeBeforeMinimised: Mode = 'normal';
  let place: Point = { x: options.x ?? 0, y: options.y ?? 0 };
  const size = { width: options.width, height: options.height };
  let guests: Guests | undefined;
  /** What the window was told to show; no other page in it is ever answered. */
  let ownPage = { token: randomUUID(), script: '' };
  /** The document shown now; `context` is known once it has proved to be the window's own. */
  let shown = { frameId: '', url: '', context: 0 };

  const onScreen = screen.open(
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
      closeAsked: () => window.close(),
    },
  );

  // ------------------------------------------------------------- the Chromium side

  const opened = parts.target.then(async target => {
    const session = await target.createCDPSession();
    target.browser().on('targetdestroyed', ended => ended === target && gone());
    session.on('Runtime.bindingCalled', event => {
      if (event.name === BINDING) hear(JSON.parse(event.payload), event.executionContextId);
    });
    session.on('Page.frameNavigated', ({ frame }) => frame.parentId ?? pageChanged(frame));
    session.on('Page.loadEventFired', pageLoaded);
    session.on('Page.lifecycleEvent', ({ name, frameId }) => {
      if (name === 'firstPaint' && frameId === shown.frameId) pageShown();
    });
    session.on('Inspector.targetCrashed', pageGone);
    await Promise.all([
      session.send('Page.enable'),
      session.send('Page.setLifecycleEventsEnabled', { enabled: true }),
      session.send('Runtime.enable'),
      session.send('Runtime.addBinding', { name: BINDING }),
    ]);
    if (options.guestViews) {
      guests = await watchGuests(session, {
        userAgentOf: frameName => agents.get(frameName),
        onNews: (...news) => callDoor('guest', ...news),
        onPopup(url) {
          for (const handler of popupHandlers) if (url !== 'about:blank') handler(url);
        },
      });
    }
    return session;
  });

  /** Window changes happen in the order they were asked for; a closed window no longer cares. */
  let last: Promise<unknown> = opened;
  const later = (work: (session: CDPSession) => Promise<unknown>) => {
    last = last
      .then(() => opened)
      .then(session => (destroyed ? undefined : work(session)))
      .catch(() => {});
  };

  let windowId: Promise<number> | undefined;
  function findWindow(session: CDPSession) {
    windowId ??= session.send('Browser.getWindowForTarget').then(found => found.windowId);
    return windowId;
  }

  let changes = 0;
  const setBounds = (bounds: Protocol.Browser.Bounds) => {
    changes += 1;
    later(async session => {
      if (isHidden) return;
      await session.send('Browser.setWindowBounds', { windowId: await findWindow(session), bounds });
    });
  };

  function setMode(next: Mode) {
    if (next === mode) return;
    // Chromium changes directly only from and to an ordinary window.
    const isDirect = mode === 'normal' || next === 'normal' || (mode === 'maximized' && next === 'fullscreen');
    if (!isDirect) setBounds({ windowState: 'normal' });
    if (next === 'fullscreen') coverScreen();
    setBounds({ windowState: next });
    if (mode === 'fullscreen' && next === 'normal') setBounds({ left: place.x, top: place.y, ...size });
    mode = next;
  }

  /** A display without a window manager knows no fullscreen. */
  function coverScreen() {
    later(async session => {
      const expression = '({ width: screen.width, height: screen.height })';
      const { result } = await session.send('Runtime.evaluate', { expression, returnByValue: true });
      const bounds = { left: 0, top: 0, ...result.value };
      await session.send('Browser.setWindowBounds', { windowId: await findWindow(session), bounds });
    });
  }

  // ------------------------------------------------------------------ the page side

  function callDoor<Name extends keyof PageDoor>(name: Name, ...args: Parameters<PageDoor[Name]>) {
    const { context } = shown;
    if (!context) return;
    const call = `function (name, ...args) { this[Symbol.for(${JSON.stringify(BINDING)})][name](...args); }`;
    const values = [name, ...args].map(value => ({ value }));
    opened
      .then(session =>
        session.send('Runtime.callFunctionOn', {
          executionContextId: context,
          functionDeclaration: call,
          arguments: values,
          silent: true,
        }),
      )
      .catch(() => {}); // the page reloads or is gone
  }

  async function answer({ id, name, sent }: PageMessage & { kind: 'request' }) {
    try {
      callDoor('answer', id, null, await bridge.request(window, name, sent));
    } catch (error) {
      callDoor('answer', id, (error as Error).message, undefined);
    }
  }

  function hear(message: PageMessage, context: number) {
    if (message.token !== ownPage.token) return;
    if (message.at) parts.notePointer(message.at);
    switch (message.kind) {
      case 'hello':
        shown.context = context;
        return;
      case 'request':
        void answer(message);
        return;
      case 'notice':
        return bridge.notice(window, message.name);
      case 'focused':
        return void screen.toFront(onScreen.handle);
      case 'picked':
        return void locatePicked(context).catch(() => {}); // the page is gone
      case 'escape':
        return parts.pressEscape();
      case 'resized':
        return learnBounds();
      case 'historyKey':
        return events.emit('historyKey', message.direction);
      case 'guestView':
        return void agents.set(message.frameName, message.userAgent);
      case 'link':
        return parts.openLink(message.url);
    }
  }

  /** Only DevTools know where a picked file lies. */
  async function locatePicked(context: number) {
    const session = await opened;
    const { result } = await session.send('Runtime.evaluate', {
      contextId: context,
      expression: `window[Symbol.for(${JSON.stringify(BINDING)})].pickedFiles()`,
    });
    const { result: files } = await session.send('Runtime.getProperties', {
      objectId: result.objectId ?? '',
      ownProperties: true,
    });
    const found = files
      .filter(({ name }) => /^\d+$/.test(name))
      .map(({ value }) => session.send('DOM.getFileInfo', { objectId: value?.objectId ?? '' }));
    callDoor(
      'locatePicked',
      (await Promise.all(found)).map(({ path }) => parts.windowsPath(path)),
    );
    await session.send('Runtime.releaseObject', { objectId: result.objectId ?? '' });
  }

  /** The user may have moved or maximized the window by the system's own means. */
  function learnBounds() {
    const known = changes;
    later(async session => {
      const { bounds } = await session.send('Browser.getWindowForTarget');
      if (known !== changes) return; // something newer has been ordered
      mode = bounds.windowState ?? 'normal';
      if (mode === 'normal') place = { x: bounds.left ?? place.x, y: bounds.top ?? place.y };
    });
  }

  function focusChanged(focused: boolean) {
    callDoor('focus', focused);
    events.emit(focused ? 'focus' : 'blur');
  }

  function pageGone() {
    if (!shown.context) return;
    shown.context = 0;
    parts.onPageGone(shown.frameId);
    events.emit('pageGone');
  }

  function pageChanged(frame: Protocol.Page.Frame) {
    pageGone();
    shown = { frameId: frame.id, url: frame.url, context: 0 };
  }

  function pageLoaded() {
    if (!ownPage.script || destroyed || shown.url === 'about:blank') return;
    events.emit('loaded', shown.url);
    // A page that nobody sees is never painted.
    if (isHidden) pageShown();
  }

  function pageShown() {
    if (!isReadyToShow && shown.context) events.emit('readyToShow');
    isReadyToShow ||= shown.context !== 0;
  }

  function gone() {
    if (destroyed) return;
    destroyed = true;
    parts.onPageGone(shown.frameId);
    screen.close(onScreen.handle);
    events.emit('closed');
  }

  async function load(url: string) {
    const session = await opened;
    if (ownPage.script) {
      await session.send('Page.removeScriptToEvaluateOnNewDocument', { identifier: ownPage.script });
    }
    const token = randomUUID();
    const home = url.replace(/[?#].*$/, '');
    const settings: PageSettings = { home, api, guestViews: options.guestViews ?? false, token };
    const source = `(settings => {${pageScript}})(${JSON.stringify(settings)})`;
    const { identifier } = await session.send('Page.addScriptToEvaluateOnNewDocument', { source });
    ownPage = { token, script: identifier };

    const loaded = new Promise<void>((resolve, reject) => {
      session.once('Page.loadEventFired', () => resolve());
      events.on('closed', () => reject(new Error('The window was closed while its page was loading.')));
    });
    loaded.catch(() => {});
    const { errorText } = await session.send('Page.navigate', { url });
    if (errorText) {
      events.emit('loadFailed', errorText);
      throw new Error(`The page could not be loaded (${errorText}).`);
    }
    await loaded;
  }

  async function leave(session: CDPSession) {
    await session.send('Page.navigate', { url: 'about:blank' });
    if (!isHidden) {
      const windowId = await findWindow(session);
      for (const windowState of ['normal', 'minimized'] as const) {
        await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
      }
      await parts.storageWritten();
    }
    await session.send('Page.close');
  }

  function close() {
    if (destroyed) return;
    opened.then(leave).catch(() => {}); // Chromium has ended already
    gone();
  }

  function toFront() {
    screen.toFront(onScreen.handle);
    later(session => session.send('Page.bringToFront'));
  }

  const window: StandInWindow = {
    api,
    loadUrl: load,
    loadFile: path => load(parts.fileUrl(path)),
    minimize() {
      if (mode !== 'minimized') modeBeforeMinimised = mode;
      setMode('minimized');
      screen.change(onScreen.handle, { minimised: true });
    },
    maximize: () => setMode('maximized'),
    restore() {
      const wasMinimised = mode === 'minimized';
      setMode(wasMinimised ? modeBeforeMinimised : 'normal');
      if (wasMinimised) screen.change(onScreen.handle, { minimised: false });
    },
    close,
    destroy: close,
    show: toFront,
    showUnfocused: () => screen.change(onScreen.handle, { visible: true }),
    focus: toFront,
    isMinimized: () => mode === 'minimized',
    isMaximized: () => mode === 'maximized',
    isFullscreen: () => mode === 'fullscreen',
    isFocused: () => !destroyed && screen.front()?.handle === onScreen.handle,
    isDestroyed: () => destroyed,
    setFullscreen: on => setMode(on ? 'fullscreen' : 'normal'),
    position: () => place,
    moveTo(x, y) {
      place = { x, y };
      setBounds({ left: Math.round(x), top: Math.round(y) });
    },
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
      const bytes = Buffer.alloc(8);
      bytes.writeBigInt64LE(BigInt(onScreen.handle));
      return bytes;
    },
    stepFocusedHistory: direction => callDoor('stepGuest', direction),
    onGuestPopup: handler => void popupHandlers.push(handler),
    on: events.on,
    push: (name, news) => callDoor('push', name, news),
    guestOf: frameId => guests?.of(frameId),
    read(frameId, name, request) {
      if (frameId !== shown.frameId || request.token !== ownPage.token) return undefined;
      if (request.at) parts.notePointer(request.at);
      return bridge.read(window, name, request.sent);
    },
  };

  if (isHidden) {
    const { width, height } = options;
    const metrics = { width, height, deviceScaleFactor: 1, mobile: false };
    later(session => session.send('Emulation.setDeviceMetricsOverride', metrics));
  } else {
    setBounds(size);
    if (options.fullscreen) setMode('fullscreen');
    screen.toFront(onScreen.handle);
  }
  return window;
}
