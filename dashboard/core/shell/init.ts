// The last step of the page's start: paints the first screen and schedules the features' background work.
import { art } from '../../art/api.ts';
import { home } from '../../home/api.ts';
import { intake } from '../../intake/api.ts';
import { library } from '../../library/api.ts';
import { news } from '../../news/api.ts';
import { pad } from '../../pad/api.ts';
import { players } from '../../players/api.ts';
import { settingsPanel } from '../../settings/api.ts';
import { desktop, desktopCall } from '../desktop.ts';
import { APPS, GAMES, saveApps, stampFirstSeen } from '../stores/library.ts';
import type { AppEntry } from '../stores/model.ts';
import { settings } from '../stores/settings.ts';
import { readText } from '../stores/storage.ts';

/** Holds a text once the first-run wizard was finished or skipped. */
export const SETUP_WIZ_KEY = 'zolvarin-setup-done-v1';

const MINUTE_MS = 60_000;

/** The least time between two playtime syncs that returning to the window starts. */
export const PLAYTIME_SYNC_MIN_MS = 5 * MINUTE_MS;

const UPDATE_POLL_MS = 5 * MINUTE_MS;

/** Background work by its delay in ms, spread out so that the first seconds belong to the user. */
const LATER: [delayMs: number, job: () => unknown][] = [
  [60, () => home.ask.centerStrip()],
  [2500, () => intake.ask.refreshSteamInstalled(true)],
  [2500, () => news.ask.wnPrefetch()],
  [3000, () => library.ask.syncPlaytimeFromSteam()],
  [5000, () => pollForUpdates()],
  [8000, () => art.ask.resolveSteamArt()],
  [10_000, () => art.ask.repairMissingArt()],
  [12_000, () => news.ask.loadDeals()],
];

/** Silent unless there is an update. */
export async function pollForUpdates() {
  const answer = await desktopCall('checkForUpdate')?.catch(() => null);
  if (answer?.available === true) settingsPanel.ask.markUpdateAvailable(answer.version ?? '');
}

function onReturnToWindow() {
  const sinceSyncMs = Date.now() - (library.ask.lastPlaytimeSync() ?? 0);
  if (sinceSyncMs >= PLAYTIME_SYNC_MIN_MS) library.ask.syncPlaytimeFromSteam();
  players.ask.resumeMusicAfterHide();
}

/** Gives apps the place where the host found them. An app that opens a link keeps its link. */
export function takeAppPaths(apps: AppEntry[], paths: Record<string, string>): boolean {
  const found = apps.filter(app => !app.exe && !app.url && Object.hasOwn(paths, app.title) && paths[app.title]);
  for (const app of found) app.exe = paths[app.title];
  return found.length > 0;
}

async function findAppPaths() {
  const answer = await desktopCall('detectAppPaths')?.catch(() => null);
  if (!answer?.ok || !answer.paths || !takeAppPaths(APPS, answer.paths)) return;
  saveApps();
  home.ask.buildApps();
}

/** A page from a chance port has its storage under an address that the next start will not have. */
function warnAboutPort() {
  if (desktopCall('serverFixedPort') !== false) return;
  settingsPanel.ask.showUpdateStatus(
    "Warning: the app couldn't use its usual local port, so settings may not save on this run. Restart the app to fix it.",
  );
}

/** The Library does not show at start; building it at once would only hold up the first paint. */
function buildLibraryWhenIdle() {
  const build = () => library.ask.renderLibrary();
  if ('requestIdleCallback' in globalThis) requestIdleCallback(build, { timeout: 2000 });
  else setTimeout(build);
}

export function initPage() {
  addEventListener('resize', () => home.ask.clampStrip());

  home.ask.buildApps();
  library.ask.applyProfile();
  home.ask.applyFilters();
  buildLibraryWhenIdle();
  home.ask.refreshFocus();
  settingsPanel.ask.syncSettingsUI();
  intake.ask.updateSteamStatus();

  for (const [delayMs, job] of LATER) setTimeout(job, delayMs);
  intake.ask.startSteamSyncSchedule();
  addEventListener('focus', onReturnToWindow);
  findAppPaths();
  if (desktop?.checkForUpdate) setInterval(pollForUpdates, UPDATE_POLL_MS);
  warnAboutPort();

  art.ask.artInit();
  art.ask.artSyncGames(true);
  if (settings.sgdbKey) art.ask.fetchSgdbArt();
  news.ask.wnHydrateFeed();
  stampFirstSeen();

  const isFirstRun = readText(SETUP_WIZ_KEY) === null && GAMES.length === 0 && !settings.steamKey;
  if (isFirstRun) setTimeout(() => intake.ask.openWizard(), 600);

  pad.ask.startWatching();
}
