// Hours played, as Steam counts them: they also know the sessions that were not started here.
// Quiet by design. A failure changes nothing, and the next return to the window asks again.

import type { OwnedGame } from '../../bridge/steam.ts';
import { isRecent } from '../../common/units.ts';
import { askHost } from '../core/desktop.ts';
import { announce } from '../core/events.ts';
import { fmtHoursFromMinutes, GAMES } from '../core/stores/library.ts';
import { settings } from '../core/stores/settings.ts';
import { steam } from '../steam/api.ts';

/** By Steam app id. */
const SYNCED_MINUTES = new Map<number, number>();

/** The least time between two syncs that returning to the window starts. */
const PLAYTIME_SYNC_MIN_MS = 5 * 60_000;

/** When Steam last answered, in ms; 0 for never. */
let lastPlaytimeSync = 0;

/** Through the saved Web API key, else through the signed-in session. */
async function askSteam() {
  const key = settings.steamKey.trim();
  if (key) {
    const steamid = (await steam.ask.steamIdentity()) ?? '';
    return askHost('fetchSteamLibrary', { key, profile: settings.steamProfile.trim(), steamid });
  }
  return steam.ask.status()?.loggedIn ? askHost('steamSessionLibrary', {}) : null;
}

function takeMinutes(owned: OwnedGame[]) {
  for (const { appid, playtime_forever } of owned) {
    // Steam also says 0 for hours that the profile hides.
    if (appid && playtime_forever) SYNCED_MINUTES.set(Number(appid), playtime_forever);
  }
}

function applySyncedHours() {
  let hasChanged = false;
  for (const game of GAMES) {
    const minutes = game.appid ? SYNCED_MINUTES.get(game.appid) : undefined;
    if (minutes === undefined) continue;
    const hours = fmtHoursFromMinutes(minutes);
    hasChanged ||= hours !== game.hours;
    game.hours = hours;
  }
  if (hasChanged) announce('gameChanged');
}

/** Answers whether hours were read. */
export async function syncPlaytimeFromSteam(): Promise<boolean> {
  const answer = await askSteam();
  if (!answer?.ok || !Array.isArray(answer.games)) return false;
  takeMinutes(answer.games);
  lastPlaytimeSync = Date.now();
  applySyncedHours();
  return true;
}

export function syncPlaytimeIfStale() {
  if (!isRecent(lastPlaytimeSync, PLAYTIME_SYNC_MIN_MS)) void syncPlaytimeFromSteam();
}
