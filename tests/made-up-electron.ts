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
      setPermissionRequestHandler() {},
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
    openWindow = (_: { url: string; referrer: { url: string } }) => {};
    getURL = () => this.url;
    setWindowOpenHandler(handler: Contents['openWindow']) {
      this.openWindow = handler;
    }
    mainFrame = { executeJavaScript: async () => ({}) };
  }
  const windows: BrowserWindow[] = [];
  class BrowserWindow extends EventEmitter {
    webContents = new Contents();
    constructor(
      readonly options: { opacity?: number; webPreferences?: { preload?: string; partition?: string } } = {},
    ) {
      super();
      if (options.webPreferences?.partition) this.webContents.session = makeUpSession();
      windows.push(this);
      app.emit('browser-window-created', {}, this);
    }
    removeMenu() {}
    isDestroyed = () => !windows.includes(this);
    isFocused = () => true;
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

  const switches: string[] = [];
  const app = Object.assign(new EventEmitter(), {
    commandLine: { appendSwitch: (name: string) => void switches.push(name) },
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
    windows,
    led,
    schemes,
    requests,
    switches,
    session,
    mayUse: (...asked: Parameters<Permission>) => session.mayUse(...asked),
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
