// Asks the channel's feed whether a newer version is out.
import type { HostHandlers } from '../../bridge/desktop.ts';
import { BUILD } from '../../common/services.ts';
import type { UpdateFeed } from '../../platform/platform.ts';
import type { UpdateParts } from './settings.ts';
import { compareVersions } from './versions.ts';

/**
 * Each answer starts from these values and overrides what differs, so callers find the same fields
 * whatever happened.
 */
const NOTHING_NEW = { available: false, version: null, error: null, needsToken: false };

export function createUpdateCheck({ platform, mainDiag, settings }: UpdateParts): HostHandlers['checkForUpdate'] {
  const { app, updater } = platform;

  /** Null while the private repository has no token. */
  function channelFeed(): UpdateFeed | null {
    // Decided before any token is read, so this channel works without one.
    if (settings.channel === 'alpha') return { kind: 'plain', url: BUILD.UPDATE_FEED_URL };
    const token = settings.readGithubToken();
    return token ? { kind: 'github', owner: BUILD.REPO_OWNER, repo: settings.updateRepo, token, private: true } : null;
  }

  async function check(feed: UpdateFeed) {
    updater.setFeed(feed);
    // The updater may resolve to nothing, which counts as no news and not as a failure.
    const version = (await updater.check())?.version;
    if (!version) {
      mainDiag('app', 'update check: no release information returned');
      return NOTHING_NEW;
    }
    // Strictly greater: when 0.7.0 runs and the feed has 0.7.0 or 0.6.9, nothing is offered,
    // though the feed's version is still reported.
    const available = compareVersions(version, app.version) > 0;
    mainDiag('app', `update check: latest is ${version}, ${available ? 'an update is available' : 'already current'}`);
    return { ...NOTHING_NEW, available, version };
  }

  function failed(error: unknown) {
    const detail = settings.updaterErrorDetail(error);
    mainDiag('app', `update check failed: ${detail}`);
    console.error('[brisvalegamehub] update check failed:', error);
    return { ...NOTHING_NEW, error: 'The update check failed — check the connection and try again.', detail };
  }

  return () => {
    // The feed is worked out anew on each call, so a token stored since the last check is picked
    // up.
    const feed = channelFeed();
    // Since check is async, an error thrown while setting the feed also ends up in failed, and the
    // caller gets an answer instead of a rejection.
    if (feed) return check(feed).catch(failed);
    mainDiag('app', 'update check skipped: no updater token available');
    return { ...NOTHING_NEW, needsToken: true };
  };
}
