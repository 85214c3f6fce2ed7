// Finds, loads and installs new versions.
import { autoUpdater } from 'electron-updater';
import type { Updater } from '../platform.ts';

export function createUpdater(): Updater {
  Object.assign(autoUpdater, { autoDownload: false, autoInstallOnAppQuit: false, logger: console });
  let token = '';
  /** Some of its errors quote the request they failed on. */
  const withoutToken = (error: Error) =>
    token ? Object.assign(error, { message: error.message.replaceAll(token, '…'), stack: undefined }) : error;
  const guarded = async <Result>(work: () => Promise<Result>): Promise<Result> => {
    try {
      return await work();
    } catch (error) {
      throw withoutToken(error as Error);
    }
  };

  return {
    setFeed(feed) {
      if (feed.kind === 'plain') autoUpdater.setFeedURL({ provider: 'generic', url: feed.url });
      else {
        const { kind: _, ...repository } = feed;
        token = feed.token;
        // A token in the environment would go before this one.
        process.env.GH_TOKEN = token;
        autoUpdater.setFeedURL({ provider: 'github', ...repository });
      }
      // Every program that Windows starts for us takes over our environment.
      delete process.env.GH_TOKEN;
    },
    setConfigFile(path) {
      autoUpdater.updateConfigPath = path;
    },
    check: () =>
      guarded(async () => {
        const found = await autoUpdater.checkForUpdates();
        return found?.isUpdateAvailable ? { version: found.updateInfo.version } : null;
      }),
    download: () => guarded(() => autoUpdater.downloadUpdate()),
    installAndRestart: () => autoUpdater.quitAndInstall(false, true),
    on(event: 'error' | 'downloaded', listener: (news: never) => void) {
      const tell = listener as (news: unknown) => void;
      if (event === 'error') autoUpdater.on('error', error => tell(withoutToken(error)));
      else autoUpdater.on('update-downloaded', ({ version }) => tell(version));
    },
  };
}
