// The real updater library without Electron: on the pretend internet, with its downloads on the pretend PC.
import { type IncomingMessage, type RequestOptions, request } from 'node:http';
import { createRequire } from 'node:module';
import { createUpdater, type UpdaterLibrary } from '../node/updater.ts';
import type { App, Updater } from '../platform.ts';
import type { Internet } from './internet/index.ts';
import type { PretendPc } from './pc/index.ts';

interface UpdaterParts {
  app: Pick<App, 'version' | 'packaged' | 'profileDir' | 'quit'>;
  pc: PretendPc;
  online: Promise<Internet>;
}

async function loadLibrary({ app, pc, online }: UpdaterParts): Promise<UpdaterLibrary> {
  const require = createRequire(import.meta.url);
  const { NsisUpdater } = require('electron-updater/out/NsisUpdater.js');
  const { ElectronHttpExecutor } = require('electron-updater/out/electronHttpExecutor.js');
  const internet = await online;
  const library = new NsisUpdater(null, {
    version: app.version,
    name: 'Zolvarin',
    isPackaged: app.packaged,
    appUpdateConfigPath: '',
    userDataPath: pc.locate(app.profileDir()),
    baseCachePath: pc.locate(pc.env.LOCALAPPDATA ?? ''),
    whenReady: async () => {},
    relaunch() {},
    quit: app.quit,
    onQuit() {},
  });
  function createRequest(options: RequestOptions, onAnswer: (answer: IncomingMessage) => void) {
    const { protocol, hostname, path, method, headers } = options;
    return request(
      `${internet.url}?u=${encodeURIComponent(`${protocol}//${hostname}${path}`)}`,
      { method, headers },
      onAnswer,
    );
  }
  return Object.assign(library, {
    httpExecutor: Object.assign(new ElectronHttpExecutor(), { createRequest }),
    // It would ask the feed for this machine's kind of release.
    _testOnlyOptions: { platform: 'win32' },
  });
}

export function createPretendUpdater(parts: UpdaterParts): Updater {
  const { app, pc } = parts;
  const updater = createUpdater({ packaged: app.packaged, load: () => loadLibrary(parts) });
  let downloaded: string[] = [];
  return {
    ...updater,
    setConfigFile: path => updater.setConfigFile(pc.locate(path)),
    async download() {
      downloaded = (await updater.download()).map(file => pc.windowsPath(file));
      return downloaded;
    },
    installAndRestart() {
      pc.processes.start(downloaded[0] ?? '', { args: ['--updated', '--force-run'] });
      app.quit();
    },
  };
}
