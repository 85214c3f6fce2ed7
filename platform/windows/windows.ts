// The hub's windows in Electron.
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { app, BrowserWindow, type Display, screen, type WebContents, webContents } from 'electron';
import type { PageApiName } from '../../bridge/page.ts';
import type { ShellWindow, WindowEvents, WindowOptions, Windows } from '../platform.ts';
import { guardGuests } from './guests.ts';
import { leadLinksOut, limitPermissions, openInSystem, openPlainWindow } from './outside-sites.ts';

/** Names a page whatever its query; Chromium writes the drive letter of a file in its own way. */
const addressOf = (url: string) => url.replace(/[?#].*$/, '').toLowerCase();

export interface ElectronWindows extends Windows {
  /** The window behind one of ours, for dialogs. */
  native(window: ShellWindow | null): BrowserWindow | undefined;
  /** The window and its page's object, only while it shows its own page. */
  ownPage(contents: WebContents, url: string): { window: ShellWindow; api: PageApiName } | null;
  push(window: ShellWindow | null, name: string, payload: unknown): void;
}

interface OpenWindow {
  window: ShellWindow;
  native: BrowserWindow;
  api: PageApiName | null;
  /** The address it was told to show. */
  home: string;
}

/** Windows holds a window to its least size even where the screen is smaller. */
const leastSize = ({ minWidth = 0, minHeight = 0 }: Partial<WindowOptions>, { workAreaSize }: Display) => ({
  minWidth: Math.min(minWidth, workAreaSize.width),
  minHeight: Math.min(minHeight, workAreaSize.height),
});

const createNative = (options: WindowOptions) =>
  new BrowserWindow({
    title: options.title,
    width: options.width,
    height: options.height,
    x: options.x,
    y: options.y,
    // In fullscreen there is none: the hub may come to another screen, or the screen to another scale.
    ...(!options.fullscreen && leastSize(options, screen.getPrimaryDisplay())),
    backgroundColor: options.backgroundColor ?? (options.transparent ? '#00000000' : undefined),
    icon: options.iconPath,
    fullscreen: options.fullscreen ?? false,
    show: options.show ?? true,
    frame: options.frame ?? true,
    transparent: options.transparent ?? false,
    // Any opacity, even 1, makes a layered window of it.
    ...(options.opacity !== undefined && { opacity: options.opacity }),
    resizable: options.resizable ?? true,
    focusable: options.focusable ?? true,
    skipTaskbar: options.skipTaskbar ?? false,
    autoHideMenuBar: true,
    webPreferences: {
      preload: options.pageApi && join(app.getAppPath(), 'preload.cjs'),
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      webviewTag: options.guestViews !== undefined,
      backgroundThrottling: !options.neverThrottled,
    },
  });

function listen(native: BrowserWindow, event: keyof WindowEvents, listener: WindowEvents[keyof WindowEvents]) {
  const contents = native.webContents;
  const tell = listener as (payload?: unknown) => void;
  const listeners: Record<keyof WindowEvents, () => void> = {
    loaded: () => contents.on('did-finish-load', () => tell(contents.getURL())),
    loadFailed: () =>
      contents.on('did-fail-load', (_event, _code, reason, _url, isMainFrame) => isMainFrame && tell(reason)),
    pageGone: () => {
      contents.on('render-process-gone', () => tell());
      // A launch link starts a navigation too, and leaves the page where it is.
      contents.on('did-navigate', () => tell());
    },
    crashed: () =>
      contents.on('render-process-gone', (_event, { reason }) => {
        // While Electron still clears up, the window can load nothing.
        if (reason !== 'clean-exit') setImmediate(() => native.isDestroyed() || tell());
      }),
    readyToShow: () => native.on('ready-to-show', () => tell()),
    focus: () => native.on('focus', () => tell()),
    blur: () => native.on('blur', () => tell()),
    closed: () => native.on('closed', () => tell()),
    historyKey: () =>
      native.on('app-command', (_, command) => {
        if (command === 'browser-backward') tell('back');
        if (command === 'browser-forward') tell('forward');
      }),
  };
  listeners[event]();
}

function stepFocusedHistory(direction: 'back' | 'forward') {
  const history = webContents.getFocusedWebContents()?.navigationHistory;
  if (direction === 'back' && history?.canGoBack()) history.goBack();
  if (direction === 'forward' && history?.canGoForward()) history.goForward();
}

export function createElectronWindows(): ElectronWindows {
  const open: OpenWindow[] = [];

  function ownPage(contents: WebContents, url: string) {
    const entry = open.find(({ native }) => native.webContents === contents);
    return entry?.api && entry.home === addressOf(url) ? { window: entry.window, api: entry.api } : null;
  }

  // Nobody could answer whether a page may be left.
  app.on('web-contents-created', (_, contents) => {
    contents.on('will-prevent-unload', event => event.preventDefault());
  });

  function openWindow(options: WindowOptions): ShellWindow {
    const native = createNative(options);
    native.removeMenu();
    const contents = native.webContents;
    // The video player in a frame is an outside site too: it neither leads our page away nor starts programs.
    contents.on('will-navigate', details => details.initiator?.parent && details.preventDefault());
    leadLinksOut(
      contents,
      url => openPlainWindow(native, url),
      (url, askedBy) => void (ownPage(contents, askedBy) && openInSystem(url)),
    );
    // A window without a frame has no way back. A reload is all that may replace its page.
    contents.on('will-navigate', details => addressOf(details.url) !== entry.home && details.preventDefault());
    // The frames of our page share its session.
    limitPermissions(contents, (asking, url) => ownPage(asking, url) !== null);
    const closeGuestWindows = options.guestViews && guardGuests(native, options.guestViews);

    const load = (url: string) => {
      entry.home = addressOf(url);
      return native.loadURL(url);
    };
    const window: ShellWindow = {
      loadUrl: load,
      loadFile: path => load(pathToFileURL(join(app.getAppPath(), path)).href),
      minimize: () => native.minimize(),
      maximize: () => native.maximize(),
      restore: () => (native.isMinimized() ? native.restore() : native.unmaximize()),
      close: () => native.close(),
      destroy: () => native.destroy(),
      show: () => native.show(),
      showUnfocused: () => native.showInactive(),
      focus: () => native.focus(),
      isMinimized: () => native.isMinimized(),
      isMaximized: () => native.isMaximized(),
      isFocused: () => !native.isDestroyed() && [native, ...native.getChildWindows()].some(one => one.isFocused()),
      isDestroyed: () => native.isDestroyed(),
      isFullscreen: () => native.isFullScreen(),
      setFullscreen(on) {
        const { minWidth, minHeight } = leastSize(on ? {} : options, screen.getDisplayMatching(native.getBounds()));
        native.setMinimumSize(minWidth, minHeight);
        native.setFullScreen(on);
      },
      bounds: () => native.getBounds(),
      setBounds: ({ x, y, ...size }) => native.setBounds({ x: Math.round(x), y: Math.round(y), ...size }),
      // The frame's own call does not wait until the page has stopped loading.
      runScript: text => native.webContents.mainFrame.executeJavaScript(text),
      nativeHandle: () => native.getNativeWindowHandle(),
      stepFocusedHistory,
      closeGuestWindows: () => closeGuestWindows?.(),
      on: (event, listener) => listen(native, event, listener),
    };
    const entry: OpenWindow = { window, native, api: options.pageApi ?? null, home: '' };
    open.push(entry);
    native.once('closed', () => open.splice(open.indexOf(entry), 1));
    return window;
  }

  const entryOf = (window: ShellWindow | null) => open.find(entry => entry.window === window);

  return {
    open: openWindow,
    all: () => open.map(({ window }) => window),
    focused: () => open.find(({ native }) => native.isFocused())?.window ?? null,
    native: window => entryOf(window)?.native,
    ownPage,
    push(window, name, payload) {
      const entry = entryOf(window);
      const contents = entry?.native.webContents;
      if (contents && !contents.isDestroyed() && addressOf(contents.getURL()) === entry.home) {
        contents.send('push', name, payload);
      }
    },
  };
}
