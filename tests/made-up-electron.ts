// An Electron made of plain objects, enough to start the built hub as it runs on Windows.
import { EventEmitter } from 'node:events';
import * as fs from 'node:fs';
import Module, { createRequire } from 'node:module';
import { join } from 'node:path';
import { runInNewContext } from 'node:vm';

interface Frame {
  url: string;
  parent: object | null;
}

interface WindowOptions {
  width?: number;
  height?: number;
  minWidth?: number;
  minHeight?: number;
  fullscreen?: boolean;
  parent?: object;
  opacity?: number;
  webPreferences?: { preload?: string; partition?: string };
}

interface WindowAnswer {
  action: string;
  overrideBrowserWindowOptions?: WindowOptions;
}

type PermissionRequest = (
  contents: object,
  name: string,
  decide: (isGranted: boolean) => void,
  details: { externalURL: string; requestingUrl: string },
) => void;

type Permission = (
  contents: object | null,
  name: string,
  origin: string,
  details: { requestingUrl?: string },
) => boolean;

export function makeUpElectron(folder: string, appDir: string) {
  const paths: Record<string, string> = { exe: join(folder, 'Zolvarin.exe') };
  for (const name of ['appData', 'temp']) paths[name] = join(folder, name);
  /** What was handed to the system or to a plain window. */
  const led: string[] = [];
  function makeUpSession() {
    const made = {
      mayUse: (() => true) as Permission,
      ask: (() => {}) as PermissionRequest,
      setPermissionRequestHandler(handler: PermissionRequest) {
        made.ask = handler;
      },
      setPermissionCheckHandler(check: Permission) {
        made.mayUse = check;
      },
      webRequest: { onBeforeRequest() {}, onBeforeSendHeaders() {} },
      checksSpelling: true,
      setSpellCheckerEnabled(isOn: boolean) {
        made.checksSpelling = isOn;
      },
      flushes: 0,
      flushStorageData() {
        made.flushes++;
      },
    };
    return made;
  }
  const session = makeUpSession();

  class Contents extends EventEmitter {
    session = session;
    url = '';
    openWindow = (_: { url: string; [detail: string]: unknown }): WindowAnswer | undefined => undefined;
    getURL = () => this.url;
    setWindowOpenHandler(handler: Contents['openWindow']) {
      this.openWindow = handler;
    }
    isDestroyed = () => false;
    /** What the host has told the page. */
    pushes: unknown[][] = [];
    send = (_channel: string, ...push: unknown[]) => void this.pushes.push(push);
    mainFrame = { executeJavaScript: async (_text: string): Promise<unknown> => ({}) };
  }
  /** A handheld PC whose screen is scaled to 150 %. */
  const display = { size: { width: 853, height: 533 }, workAreaSize: { width: 853, height: 493 } };
  const windows: BrowserWindow[] = [];
  class BrowserWindow extends EventEmitter {
    webContents = new Contents();
    least: { width: number; height: number };
    isFull: boolean;
    constructor(readonly options: WindowOptions = {}) {
      super();
      this.least = { width: options.minWidth ?? 0, height: options.minHeight ?? 0 };
      this.isFull = options.fullscreen ?? false;
      if (options.webPreferences?.partition) this.webContents.session = makeUpSession();
      windows.push(this);
      app.emit('browser-window-created', {}, this);
    }
    removeMenu() {}
    setMinimumSize = (width: number, height: number) => void Object.assign(this.least, { width, height });
    setFullScreen = (isFull: boolean) => void Object.assign(this, { isFull });
    isFullScreen = () => this.isFull;
    /** Windows holds every window to its least size, in fullscreen too. */
    getBounds() {
      const { width = 800, height = 600 } = this.isFull ? display.size : this.options;
      return { x: 0, y: 0, width: Math.max(width, this.least.width), height: Math.max(height, this.least.height) };
    }
    isDestroyed = () => !windows.includes(this);
    isFocused = () => true;
    focus() {}
    getChildWindows = () => windows.filter(({ options }) => options.parent === this);
    close = () => this.destroy();
    async loadURL(url: string) {
      this.webContents.url = url;
      if (!this.options.webPreferences?.preload) led.push(url);
      setImmediate(() => this.webContents.emit('did-finish-load'));
    }
    destroy() {
      windows.splice(windows.indexOf(this), 1);
      this.emit('closed');
    }
  }

  Object.defineProperty(process.versions, 'chrome', { value: '170.0.1.2' });
  const switches: string[] = [];
  const app = Object.assign(new EventEmitter(), {
    commandLine: { appendSwitch: (...parts: string[]) => void switches.push(parts.join('=')) },
    isPackaged: false,
    userAgentFallback: '',
    getVersion: () => '0.6.1-alpha.2',
    getAppPath: () => appDir,
    /** This user's desktop is redirected to a place that is gone. */
    getPath(name: string) {
      if (!paths[name]) throw new Error(`Failed to get '${name}' path`);
      return paths[name];
    },
    setPath: (name: string, path: string) => void Object.assign(paths, { [name]: path }),
    requestSingleInstanceLock: () => true,
    setAppUserModelId() {},
    isReady: () => true,
    whenReady: async () => void app.emit('session-created', session),
    getAppMetrics: () => [],
    quit() {},
  });
  const ipcMain = Object.assign(new EventEmitter(), {
    answer: async (..._: unknown[]): Promise<unknown> => undefined,
    handle(_channel: string, handler: typeof ipcMain.answer) {
      ipcMain.answer = handler;
    },
  });
  const schemes = new Map<string, (request: Request) => Promise<Response>>();
  /** What went to the engine's network stack; a test answers by emitting on it. */
  const requests: NetRequest[] = [];
  class NetRequest extends EventEmitter {
    headers: Record<string, string> = {};
    isAborted = false;
    constructor(readonly options: { url: string }) {
      super();
    }
    setHeader = (name: string, value: string) => Object.assign(this.headers, { [name]: value });
    abort = () => Object.assign(this, { isAborted: true });
    end = () => requests.push(this);
  }
  const electron = {
    net: { request: (options: { url: string }) => new NetRequest(options) },
    app,
    BrowserWindow,
    ipcMain,
    Menu: { setApplicationMenu() {} },
    protocol: { registerSchemesAsPrivileged() {}, handle: schemes.set.bind(schemes) },
    screen: { getPrimaryDisplay: () => display, getDisplayMatching: () => display },
    session: { defaultSession: session, fromPartition: () => session },
    shell: { openExternal: async (url: string) => void led.push(url) },
  };

  const loader = Module as unknown as { _load(name: string, ...rest: unknown[]): unknown };
  const load = loader._load;
  function run(file: string, shell: object) {
    loader._load = (name, ...rest) => {
      if (name === 'electron') return shell;
      return name === 'original-fs' ? fs : load.call(loader, name, ...rest);
    };
    const require = createRequire(join(appDir, 'package.json'));
    delete require.cache[join(appDir, file)];
    require(join(appDir, file));
    loader._load = load;
  }

  return {
    electron,
    app,
    display,
    windows,
    led,
    schemes,
    requests,
    switches,
    session,
    mayUse: (...asked: Parameters<Permission>) => session.mayUse(...asked),
    /** A guest view in this page. */
    attachGuest(contents: Contents) {
      const guest = Object.assign(new Contents(), { session: makeUpSession() });
      contents.emit('did-attach-webview', {}, guest);
      return Object.assign(guest, {
        /** As the guest's page does it; null when the window is refused. */
        open(url: string, details: object = {}) {
          const answer = guest.openWindow({ url, disposition: 'foreground-tab', features: '', ...details });
          if (answer?.action !== 'allow') return null;
          const window = new BrowserWindow(answer.overrideBrowserWindowOptions);
          guest.emit('did-create-window', window);
          return window;
        },
        /** Whether the program behind a link may start. */
        follow: (externalURL: string, requestingUrl = guest.url) =>
          new Promise(decide => guest.session.ask(guest, 'openExternal', decide, { externalURL, requestingUrl })),
      });
    },
    startHub() {
      Object.assign(process, { resourcesPath: join(folder, 'resources') });
      run('main.cjs', electron);
    },
    /** The objects that a page in this frame of the window finds before its first script. */
    openPage(
      sender: Contents,
      senderFrame: Frame,
      document: object = { hasFocus: () => true },
    ): Record<string, Record<string, CallableFunction>> {
      const globals = {};
      const sendSync = (channel: string, ...sent: unknown[]) => {
        const event = { sender, senderFrame, returnValue: undefined };
        ipcMain.emit(channel, event, ...sent);
        return event.returnValue;
      };
      run('preload.cjs', {
        contextBridge: {
          exposeInMainWorld: (name: string, api: object) => Object.assign(globals, { [name]: api }),
          executeInMainWorld: ({ func, args }: { func: CallableFunction; args: unknown[] }) =>
            runInNewContext(`(${func})`, { File: class {}, document })(...args),
        },
        ipcRenderer: {
          on() {},
          send: sendSync,
          sendSync,
          invoke: (_channel: string, ...sent: unknown[]) => ipcMain.answer({ sender, senderFrame }, ...sent),
        },
        webUtils: {},
      });
      return globals;
    },
  };
}
