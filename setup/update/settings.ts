// What this build follows for its updates, and what the updater last reported.
// Nothing is checked or downloaded before the dashboard asks.

import type { HostHandlers } from '../../bridge/desktop.ts';
import type { WriteDiag } from '../../common/diag.ts';
import { textOrNull } from '../../common/records.ts';
import { BUILD, SERVICES } from '../../common/services.ts';
import { diagReason, messageOf } from '../../common/words.ts';
import { joinPath } from '../../platform/paths.ts';
import type { Platform } from '../../platform/platform.ts';
import { readJson } from '../disk/json-files.ts';
import { UPDATER_CACHE_DIR_NAME } from '../names.ts';

const REPO_NAME = 'zolvarin';
const ALPHA_REPO_NAME = 'zolvarin-alpha';
const DETAIL_LIMIT = 300;

type Channel = 'alpha' | 'personal';

/** The channel file ships beside the host's code; it is never a user's setting. */
function readChannel({ appFiles }: Platform): Channel {
  try {
    return JSON.parse(appFiles.readText('channel.json'))?.channel === 'alpha' ? 'alpha' : 'personal';
  } catch {
    return 'personal';
  }
}

/**
 * The token for a private release repository, supplied when the application is packed.
 * It lies beside the application folder, because that folder is served over loopback.
 */
export function readBakedToken({ app, blockingFiles }: Platform): string {
  try {
    const { BAKED_GH_TOKEN } = JSON.parse(blockingFiles.readText(joinPath(app.resourcesDir, 'build-secrets.json')));
    return typeof BAKED_GH_TOKEN === 'string' ? BAKED_GH_TOKEN : '';
  } catch {
    return '';
  }
}

const feedConfig = (channel: Channel, updateRepo: string) =>
  [
    ...(channel === 'alpha'
      ? ['provider: generic', `url: ${BUILD.UPDATE_FEED_URL}`]
      : [
          'provider: github',
          `owner: ${BUILD.REPO_OWNER}`,
          `repo: ${updateRepo}`,
          'private: true',
          'releaseType: release',
        ]),
    `updaterCacheDirName: ${UPDATER_CACHE_DIR_NAME}`,
    '',
  ].join('\n');

type UpdateDoors = Pick<HostHandlers, 'openReleasePage' | 'openRepoPage' | 'getBuildInfo'>;

export interface UpdateParts {
  platform: Platform;
  mainDiag: WriteDiag;
  settings: ReturnType<typeof createUpdateSettings>;
}

export function createUpdateSettings({ platform, mainDiag }: { platform: Platform; mainDiag: WriteDiag }) {
  const { app, blockingFiles, system, updater } = platform;
  const channel = readChannel(platform);
  const updateRepo = channel === 'alpha' ? ALPHA_REPO_NAME : REPO_NAME;
  const repoUrl = `${SERVICES.github}/${BUILD.REPO_OWNER}/${updateRepo}`;
  /** Older versions wrote it; it is only read. */
  const tokenFilePath = () => joinPath(app.profileDir(), 'github-token.json');
  let lastUpdaterError = '';
  let lastDownloadedUpdateVersion: string | null = null;

  updater.on('error', error => {
    lastUpdaterError = messageOf(error);
    mainDiag('app', `updater error: ${diagReason(error)}`);
    console.error(`[brisvalegamehub] updater error: ${lastUpdaterError}`);
  });
  updater.on('downloaded', version => {
    lastDownloadedUpdateVersion = version || null;
  });

  /** The public channel neither reads nor sends one. Older versions kept theirs in a file. */
  function readGithubToken() {
    if (channel === 'alpha') return null;
    const stored = () => readJson(blockingFiles, tokenFilePath()) as { token?: unknown };
    return readBakedToken(platform) || textOrNull(stored()?.token);
  }

  const openPage = (url: string) => async () => {
    await system.openLink(url);
    return { ok: true as const };
  };
  const handlers: UpdateDoors = {
    getBuildInfo: () => ({ channel, updateRepo }),
    openRepoPage: openPage(repoUrl),
    openReleasePage: openPage(`${repoUrl}/releases/latest`),
  };

  return {
    channel,
    updateRepo,
    handlers,
    readGithubToken,
    lastDownloadedUpdateVersion: () => lastDownloadedUpdateVersion,
    /** The detail of a failed check or download: its own message, else the updater's last one. */
    updaterErrorDetail: (error: unknown) =>
      String((error as Error | undefined)?.message || lastUpdaterError).slice(0, DETAIL_LIMIT),

    /** The updater reads its download folder's name from this file; rewritten only when its text changes. */
    ensureUpdaterConfig() {
      const file = joinPath(app.profileDir(), 'app-update.yml');
      const text = feedConfig(channel, updateRepo);
      try {
        if (!blockingFiles.exists(file) || blockingFiles.readText(file) !== text) {
          blockingFiles.makeDir(app.profileDir());
          blockingFiles.write(file, text);
        }
        updater.setConfigFile(file);
      } catch (error) {
        console.warn(
          `[brisvalegamehub] could not prepare the updater config, downloads may fall back to the browser: ${messageOf(error)}`,
        );
      }
    },
  };
}
