// The hub's windows in Electron.
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { app, BrowserWindow, shell, type WebContents, webContents } from 'electron';
import type { PageApiName } from '../../bridge/page.ts';
import type { ShellWindow, WindowEvents, WindowOptions, Windows } from '../platform.ts';

/** What an outside site may do without asking; the rest, links to other programs included, it may not do at all. */
const SITE_PERMISSIONS = ['clipboard-sanitized-write', 'fullscreen'];

const withoutQuery = (url: string) => url.replace(/[?#].*$/, '');
const isWebLink = (url: string) => /^https?:/i.test(url);

export interface ElectronWindows extends Windows {
  /** The window behind one of ours, for dialogs. */
  native(window: ShellWindow | null): BrowserWindow | undefined;
  /** The window and its page's object, only while it shows its own page. */
  ownPage(contents: WebContents, url: string): { window: ShellWindow; api: PageApiName } | null;
  push(window: ShellWindow | null, name: string, news: unknown): void;
}

interface OpenWindow {
  window: ShellWindow;
  native: BrowserWindow;
  api: PageApiName | null;
  /** The address it was told to show. */
  home: string;
}

const openInSystem = (url: string) => void shell.openExternal(url).catch(error => console.warn(error.message));

/** Web links get a plain window; the page stays where it is. What becomes of all others depends on whose page it is. */
function leadLinksOut(contents: WebContents, openPlain: (url: string) => void, openOther: (url: string) => void) {
  const openLink = (url: string) => (isWebLink(url) ? openPlain(url) : openOther(url));
  contents.setWindowOpenHandler(({ url }) => {
    openLink(url);
    return { action: 'deny' };
  });
  contents.on('will-navigate', details => {
    if (isWebLink(details.url) || details.url.startsWith('file:')) return;
    details.preventDefault();
    openLink(details.url);
  });
}

function openPlainWindow(owner: BrowserWindow, url: string) {
  const plain = new BrowserWindow({ autoHideMenuBar: true });
  const open = (link: string) => openPlainWindow(owner, link);
  // An outside site starts no programs.
  leadLinksOut(plain.webContents, open, () => {});
  const close = () => plain.destroy();
  owner.once('closed', close);
  plain.once('closed', () => owner.off('closed', close));
  plain.loadURL(url).catch(error => console.warn(error.message));
}

/** No window for a guest view, and none of the host's powers. */
function guardGuests(contents: WebContents, onPopup: (url: string) => void) {
  contents.on('will-attach-webview', (_, preferences) => {
    delete preferences.preload;
    Object.assign(preferences, { nodeIntegration: false, contextIsolation: true, sandbox: true });
  });
  contents.on('did-attach-webview', (_, guest) => {
    guest.setWindowOpenHandler(({ url }) => {
      if (url && url !== 'about:blank') onPopup(url);
      return { action: 'deny' };
    });
    guest.session.setPermissionRequestHandler((_contents, permission, decide) =>
      decide(SITE_PERMISSIONS.includes(permission)),
    );
  });
}

const createNative = (options: WindowOptions) =>
  new BrowserWindow({
    title: options.title,
    width: options.width,
    height: options.height,
    x: options.x,
    y: options.y,
    minWidth: options.minWidth,
    minHeight: options.minHeight,
    backgroundColor: options.backgroundColor ?? (options.transparent ? '#00000000' : undefined),
    icon: options.iconPath,
    fullscreen: options.fullscreen ?? false,
    show: options.show ?? true,
    frame: options.frame ?? true,
    transparent: options.transparent ?? false,
    opacity: options.opacity ?? 1,
    resizable: options.resizable ?? true,
    focusable: options.focusable ?? true,
    skipTaskbar: options.skipTaskbar ?? false,
    autoHideMenuBar: true,
    webPreferences: {
      preload: options.pageApi && join(app.getAppPath(), 'preload.cjs'),
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      webviewTag: options.guestViews ?? false,
      backgroundThrottling: !options.neverThrottled,
    },
  });

function listen(native: BrowserWindow, event: keyof WindowEvents, listener: WindowEvents[keyof WindowEvents]) {
  const contents = native.webContents;
  const tell = listener as (news?: unknown) => void;
  const listeners: Record<keyof WindowEvents, () => void> = {
    loaded: () => contents.on('did-finish-load', () => tell(contents.getURL())),
    loadFailed: () =>
      contents.on('did-fail-load', (_event, _code, reason, _url, isMainFrame) => isMainFrame && tell(reason)),
    pageGone: () => {
      contents.on('render-process-gone', () => tell());
      // A launch link starts a navigation too, and leaves the page where it is.
      contents.on('did-navigate', () => tell());
    },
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
  const isOurs = (contents: WebContents | null) => open.some(({ native }) => native.webContents === contents);

  function openWindow(options: WindowOptions): ShellWindow {
    const native = createNative(options);
    native.removeMenu();
    const popupHandlers: ((url: string) => void)[] = [];
    leadLinksOut(native.webContents, url => openPlainWindow(native, url), openInSystem);
    // Plain windows and the frames of our page share its session.
    native.webContents.session.setPermissionRequestHandler((contents, permission, decide) =>
      decide(SITE_PERMISSIONS.includes(permission) || (isOurs(contents) && permission !== 'openExternal')),
    );
    guardGuests(native.webContents, url => {
      for (const handler of popupHandlers) handler(url);
    });

    const load = (url: string) => {
      entry.home = withoutQuery(url);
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
      isFocused: () => !native.isDestroyed() && native.isFocused(),
      isDestroyed: () => native.isDestroyed(),
      isFullscreen: () => native.isFullScreen(),
      setFullscreen: on => native.setFullScreen(on),
      position() {
        const [x = 0, y = 0] = native.getPosition();
        return { x, y };
      },
      moveTo: (x, y) => native.setPosition(Math.round(x), Math.round(y)),
      runScript: text => native.webContents.executeJavaScript(text),
      nativeHandle: () => native.getNativeWindowHandle(),
      stepFocusedHistory,
      onGuestPopup: handler => void popupHandlers.push(handler),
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
    ownPage(contents, url) {
      const entry = open.find(({ native }) => native.webContents === contents);
      return entry?.api && entry.home === withoutQuery(url) ? { window: entry.window, api: entry.api } : null;
    },
    push(window, name, news) {
      const entry = entryOf(window);
      const contents = entry?.native.webContents;
      if (contents && !contents.isDestroyed() && withoutQuery(contents.getURL()) === entry.home) {
        contents.send('push', name, news);
      }
    },
  };
}
