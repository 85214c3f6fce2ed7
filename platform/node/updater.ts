// Finds and downloads new versions with `electron-updater`, for both sides of the door.
// The library takes a quarter of a second to load, so it comes with the first check.
import { EventEmitter } from 'node:events';
import type { UpdateFeed, Updater } from '../platform.ts';
import { type HttpExecutor, limitRequests } from './updater-requests.ts';

/** What we use of its `NsisUpdater`. Its own types would bring Electron's into every program that imports this. */
export interface UpdaterLibrary {
  updateConfigPath: string | null;
  /** Always there, though the library's own types leave it out. */
  httpExecutor?: HttpExecutor;
  setFeedURL(feed: { provider: 'generic'; url: string } | { provider: 'github'; owner: string; repo: string }): void;
  checkForUpdates(): Promise<{ updateInfo: { version: string } } | null>;
  downloadUpdate(): Promise<string[]>;
  quitAndInstall(isSilent: boolean, startsAfterwards: boolean): void;
  prependListener(event: 'error', listener: (error: Error) => void): unknown;
  on(event: 'update-downloaded', listener: (release: { version: string }) => void): unknown;
}

interface UpdaterOptions {
  /** A run from the sources never checks. */
  packaged: boolean;
  load(): Promise<UpdaterLibrary>;
}

const SETTINGS = {
  autoDownload: false,
  autoInstallOnAppQuit: false,
  logger: console,
  // The Setup is one whole file, without block map and without a package beside it.
  disableDifferentialDownload: true,
  disableWebInstaller: true,
};

function applyFeed(library: UpdaterLibrary, feed: UpdateFeed) {
  try {
    if (feed.kind === 'plain') return library.setFeedURL({ provider: 'generic', url: feed.url });
    const { kind: _, ...repository } = feed;
    // A token in the environment would go before this one.
    process.env.GH_TOKEN = feed.token;
    library.setFeedURL({ provider: 'github', ...repository });
  } finally {
    // Every program that Windows starts for us takes over our environment.
    delete process.env.GH_TOKEN;
  }
}

export function createUpdater({ packaged, load }: UpdaterOptions): Updater {
  const events = new EventEmitter().on('error', () => {});
  let loading: Promise<UpdaterLibrary> | undefined;
  let loaded: UpdaterLibrary | undefined;
  let feed: UpdateFeed | undefined;
  let configFile: string | undefined;

  /** Some of its errors quote the request they failed on. */
  function withoutToken(error: Error) {
    if (feed?.kind !== 'github') return error;
    return Object.assign(error, { message: error.message.replaceAll(feed.token, '…'), stack: undefined });
  }

  async function prepare() {
    loaded = Object.assign(await load(), SETTINGS);
    if (loaded.httpExecutor) limitRequests(loaded.httpExecutor);
    // Before the library's own listener, which prints the error.
    loaded.prependListener('error', error => events.emit('error', withoutToken(error)));
    loaded.on('update-downloaded', ({ version }) => events.emit('downloaded', version));
    if (configFile) loaded.updateConfigPath = configFile;
    return loaded;
  }

  async function withLibrary<Result>(work: (library: UpdaterLibrary) => Promise<Result>) {
    try {
      loading ??= prepare();
      return await work(await loading);
    } catch (error) {
      throw withoutToken(error as Error);
    }
  }

  async function check(library: UpdaterLibrary) {
    if (feed) applyFeed(library, feed);
    const found = await library.checkForUpdates();
    return found && { version: found.updateInfo.version };
  }

  return {
    setFeed(next) {
      feed = next;
    },
    setConfigFile(path) {
      configFile = path;
    },
    check: async () => (packaged ? withLibrary(check) : null),
    download: () => withLibrary(library => library.downloadUpdate()),
    installAndRestart: () => loaded?.quitAndInstall(false, true),
    on: (event: string, listener: (news: never) => void) => void events.on(event, listener as () => void),
  };
}
