// The page's one copy of the Steam sign-in status, and what a fresh sign-in sets going.
import type { SteamStatus } from '../../../bridge/steam.ts';
import { askHost, desktop, desktopCall } from '../../core/desktop.ts';
import { announce, on } from '../../core/events.ts';
import { missedNetwork } from '../../core/network.ts';
import { intake } from '../../intake/api.ts';
import { news } from '../../news/api.ts';
import { awaitsNetwork } from '../api.ts';

export const NEEDS_DESKTOP = 'Steam login needs the desktop app.';

/** Null until the host has reported one. */
export let steamStatusCache: SteamStatus | null = null;

/** False at first, so a sign-in that the host restores counts as a fresh one. */
let steamWasLoggedIn = false;

/** Whose friends and achievements the page may hold. An expired sign-in keeps its account. */
let accountId = '';

/** Also while a stored sign-in comes back: the host's answers wait for it. */
export const hasSignIn = (status: SteamStatus | null | undefined) =>
  Boolean(status?.loggedIn || status?.state === 'logging-in');

export const hasSteamSessionApi = () => Boolean(desktop?.steamLoginStatus);

/** Every status comes through here: pushed, asked for or polled. */
function applySteamStatus(status: SteamStatus | undefined) {
  if (!status) return;
  const hasSignedIn = status.loggedIn && !steamWasLoggedIn;
  const hasLeft = accountId && status.steamId !== accountId;
  steamStatusCache = status;
  steamWasLoggedIn = status.loggedIn;
  if (status.loggedIn || hasLeft) accountId = status.loggedIn ? status.steamId : '';
  announce('steamStatusChanged');
  if (awaitsNetwork(status)) missedNetwork();
  if (hasLeft) announce('steamAccountLeft');
  if (!hasSignedIn) return;
  intake.ask.autoImportSteamLibrary('signin');
  news.ask.invalidateDealsVerdict();
  announce('steamSignedIn');
}

/** Null when the host could not be asked. Never rejects. `retry`: a stored sign-in that failed is tried again now. */
export async function refreshSteamStatus(retry = false): Promise<SteamStatus | null> {
  const answer = await askHost('steamLoginStatus', retry);
  if (!answer) return null;
  if (answer.ok) applySteamStatus(answer.status);
  return steamStatusCache;
}

export function watchSteamStatus() {
  if (!hasSteamSessionApi()) return;
  desktopCall('onSteamStatus', applySteamStatus);
  on('networkBack', () => refreshSteamStatus(true));
  void refreshSteamStatus();
}
