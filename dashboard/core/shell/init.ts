// The page's last step of starting: paints Home, and spreads the background work over the first seconds.
import { art } from '../../art/api.ts';
import { home } from '../../home/api.ts';
import { intake } from '../../intake/api.ts';
import { library } from '../../library/api.ts';
import { news } from '../../news/api.ts';
import { pad } from '../../pad/api.ts';
import { players } from '../../players/api.ts';
import { settingsPanel } from '../../settings/api.ts';
import { desktop, desktopCall } from '../desktop.ts';
import { on } from '../events.ts';
import { watchNetwork } from '../network.ts';
import { GAMES, stampFirstSeen } from '../stores/library.ts';
import { settings } from '../stores/settings.ts';
import { copyStorage, damagedStores, readText, whatIsFull } from '../stores/storage.ts';
import { toast, WHOLE_RUN_MS } from '../ui/toast.ts';
import { watchDrive } from './full-drive.ts';

/** Holds a text once the first-run wizard was finished or skipped. */
export const SETUP_WIZ_KEY = 'zolvarin-setup-done-v1';

const UPDATE_POLL_MS = 5 * 60_000;

/** Background work by its delay in ms, spread out so that the first seconds belong to the user. */
const LATER: [delayMs: number, job: () => unknown][] = [
  [60, () => home.ask.centerStrip()],
  [1500, copyStorage],
  [2500, () => intake.ask.refreshSteamInstalled(true)],
  [2500, () => news.ask.wnPrefetch()],
  [3000, () => library.ask.syncPlaytimeFromSteam()],
  [5000, () => settingsPanel.ask.pollForUpdates()],
  [8000, () => art.ask.resolveSteamArt()],
  [10_000, () => art.ask.repairMissingArt()],
  [12_000, () => news.ask.loadDeals()],
  [15_000, () => library.ask.findOwedArt()],
];

function onReturnToWindow() {
  library.ask.syncPlaytimeIfStale();
  players.ask.resumeMusicAfterHide();
}

/** Page storage belongs to the port: on another one the library looks empty, and what is saved is not found again. */
function warnAboutPort() {
  const { port, byHub } = desktopCall('takenPort') ?? { port: 0, byHub: false };
  const wayOut = byHub
    ? 'Your library cannot open while another Zolvarin is open on this PC, for example in another Windows account. Close it there, then restart it here.'
    : `Your library cannot open because port ${port} of this PC is taken. Close the program that uses it or restart the PC, then open Zolvarin again.`;
  const warning = `${wayOut} Until then, nothing you change is kept.`;
  settingsPanel.ask.showUpdateStatus(warning);
  toast(warning, WHOLE_RUN_MS);
}

const tellStoreDamaged = () =>
  toast('Some saved data was damaged and could not be read. It was put aside, and the rest is untouched.', 20_000);

/** A moment later, so that it also replaces the notice of a caller that took the save for granted. */
const tellSaveFailed = () => queueMicrotask(() => toast(`This could not be saved: ${whatIsFull()}.`));

/** The Library does not show at start; building it at once would only hold up the first paint. */
function buildLibraryWhenIdle() {
  const build = () => library.ask.renderLibrary();
  if ('requestIdleCallback' in globalThis) requestIdleCallback(build, { timeout: 2000 });
  else setTimeout(build);
}

export function initPage() {
  on('saveFailed', tellSaveFailed);
  on('storeDamaged', tellStoreDamaged);
  if (damagedStores.length) tellStoreDamaged();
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
  on('userBack', onReturnToWindow);
  watchNetwork();
  home.ask.findAppPaths();
  if (desktop?.checkForUpdate) setInterval(() => settingsPanel.ask.pollForUpdates(), UPDATE_POLL_MS);
  const isOnUsualPort = desktopCall('serverFixedPort') !== false;
  if (isOnUsualPort) watchDrive();
  else warnAboutPort();

  art.ask.artInit();
  art.ask.artSyncGames();
  news.ask.wnHydrateFeed();
  stampFirstSeen();

  const isFirstRun = readText(SETUP_WIZ_KEY) === null && GAMES.length === 0 && !settings.steamKey;
  if (isFirstRun && isOnUsualPort) setTimeout(() => intake.ask.openWizard(), 600);

  pad.ask.startWatching();
}
