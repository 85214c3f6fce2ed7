// Finds, loads and installs new versions.
import { autoUpdater } from 'electron-updater';
import type { Updater } from '../platform.ts';

export function createUpdater(): Updater {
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
      Object.assign(autoUpdater, { autoDownload: false, autoInstallOnAppQuit: false, logger: console });
      if (feed.kind === 'plain') {
        delete process.env.GH_TOKEN;
        autoUpdater.setFeedURL({ provider: 'generic', url: feed.url });
        return;
      }
      const { kind: _, ...repository } = feed;
      token = feed.token;
      process.env.GH_TOKEN = token;
      autoUpdater.setFeedURL({ provider: 'github', ...repository });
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
