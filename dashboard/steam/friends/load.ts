// Gets the friends list from the host: aloud when the user asks, quietly while the window stays open.
import type { Failure } from '../../../bridge/contract.ts';
import type { FriendsResult } from '../../../bridge/steam.ts';
import { messageOf } from '../../../common/words.ts';
import { askHost, desktop } from '../../core/desktop.ts';
import { playbackDiag } from '../../core/diag.ts';
import { announce } from '../../core/events.ts';
import { settings } from '../../core/stores/settings.ts';
import { byId } from '../../core/ui/dom.ts';
import { steamIdentity } from '../account/identity.ts';
import { hasSignIn, refreshSteamStatus, steamStatusCache } from '../account/status.ts';
import { awaitsNetwork } from '../api.ts';
import { seedFriendPinsFromSteam } from './extras.ts';
import { checkLaunchAlerts } from './notices.ts';
import { arePinsActive, isFriendsOpen, state } from './state.ts';
import { friendsStaleAgeText } from './texts.ts';

/**
 * How long the window waits after a failed load before it asks once more by itself.
 */
const RETRY_MS = 12_000;
const REFRESH_MS = 30_000;

const UNREACHED = 'Steam could not be reached just now';

/** Their sentences tell the user what to do; asking again would change nothing. */
const LASTING_FAILURES = ['session-expired', 'friends-private', 'friends-key'];

/**
 * The good answer alone: with the failures excluded, its fields can be read without looking at ok
 * again.
 */
type FriendsPayload = Exclude<FriendsResult, Failure>;

/**
 * Undefined until polling first starts, which clearInterval accepts.
 */
let friendsPollTimer: ReturnType<typeof setInterval> | undefined;

function say(text: string) {
  byId('friends-status').textContent = text;
}

/**
 * A stale list is told first, whatever else is missing from it. An empty text clears the loading
 * message.
 */
function noteOn({ friends, stale, staleAt, presenceLimited }: FriendsPayload) {
  if (stale) {
    return `${UNREACHED}, so this is your friends list from ${friendsStaleAgeText(staleAt)}. It will refresh on its own.`;
  }
  if (!presenceLimited) return '';
  // One name anywhere shows that names did arrive, so only the presence is missing.
  if (friends.some(({ name }) => name))
    return 'Who is online could not be loaded just now. It will try again on the next refresh.';
  return (
    'Names and who is online could not be loaded just now, so this list shows Steam IDs. Your friends list itself ' +
    'is loaded from your Steam sign-in, and it will try again on the next refresh.'
  );
}

/**
 * The state is filled before the announcement, because the list's redraw reads friendsData from
 * there. Pins are seeded before it as well.
 */
function applyFriendsPayload(payload: FriendsPayload) {
  state.friendsLoadError = '';
  state.friendsData = payload.friends;
  state.friendsSource = payload.source ?? '';
  if (arePinsActive()) seedFriendPinsFromSteam(payload.friends);
  say(noteOn(payload));
  announce('friendsChanged');
  // friendsLastSeen stays at the last complete list. If a limited list took its place, a friend
  // whose game was missing from it would seem to have just launched that game on the next complete
  // one.
  if (payload.presenceLimited) return;
  // The first complete list has nothing to be compared with, and everybody already playing would
  // count as a launch. The check has to run before friendsLastSeen is replaced, since it compares
  // the two lists.
  if (state.friendsLastSeen.length > 0) checkLaunchAlerts();
  state.friendsLastSeen = payload.friends;
}

function noteFailure(what: string, error: string) {
  state.friendsLoadError = error;
  playbackDiag('friends', `${what}: ${error}`);
}

/** A failure is logged, and kept for the diagnostics. Nothing comes back from a call that broke. */
async function askForFriends(purpose: 'load' | 'refresh'): Promise<FriendsResult | undefined> {
  const steamid = await steamIdentity();
  try {
    const answer = await desktop?.fetchFriends?.({ key: settings.steamKey, profile: settings.steamProfile, steamid });
    if (!answer || answer.ok) return answer;
    noteFailure(`${purpose} failed`, answer.error || 'unknown error');
    // Not waited for: the caller gets its answer while the sign-in status is brought up to date.
    if (answer.errorKind === 'session-expired') void refreshSteamStatus();
    return answer;
  } catch (error) {
    noteFailure(`${purpose} threw`, messageOf(error));
    return undefined;
  }
}

/**
 * A sign-in is enough. Without one, a key needs somebody to ask about as well: a known identity or
 * a profile from the settings.
 */
async function hasWayToFriends() {
  const session = await askHost('steamLoginStatus');
  if (session?.ok && hasSignIn(session.status)) return true;
  const identity = await steamIdentity();
  return Boolean(settings.steamKey && (identity || settings.steamProfile));
}

/**
 * Friends from an earlier load outrank the kind of failure, and no retry is set for them here.
 * With none loaded, a lasting failure shows its own sentence, and any other is tried again.
 */
function tellFailure(failure: Failure | undefined) {
  if (state.friendsData.length > 0) {
    return say(`${UNREACHED}, so this is your last loaded friends list. It will keep refreshing on its own.`);
  }
  if (LASTING_FAILURES.includes(failure?.errorKind ?? '')) return say(failure?.error || "Couldn't load friends.");
  say(`${UNREACHED}. Retrying in a few seconds…`);
  // The window may have been closed during the wait; then the chain of retries ends here. While it
  // is open, each failed attempt that gets this far sets the next.
  setTimeout(() => isFriendsOpen() && loadFriends(), RETRY_MS);
}

/** Rows that are on screen stay until an answer replaces them. */
export async function loadFriends(): Promise<void> {
  say('Loading friends…');
  if (!desktop?.fetchFriends) return say('Friends need the desktop app.');
  if (!(await hasWayToFriends())) {
    // While the status still waits for the network, a missing sign-in proves nothing, so the user
    // is not told to log in.
    if (awaitsNetwork(steamStatusCache)) return tellFailure(undefined);
    return say('Log in to Steam in Settings (Steam tab), or add your Steam API key, to see your friends.');
  }
  const answer = await askForFriends('load');
  if (!answer?.ok) return tellFailure(answer);
  if (answer.friends?.length) return applyFriendsPayload(answer);
  state.friendsLoadError = '';
  say('No friends found.');
}

/** Only a list with friends in it changes what is on screen. */
async function refreshFriendsQuiet() {
  // A failure is still logged by askForFriends, but the status line stays as it is.
  const answer = await askForFriends('refresh');
  if (answer?.ok && answer.friends?.length) applyFriendsPayload(answer);
}

export const stopFriendsPolling = () => clearInterval(friendsPollTimer);

export function startFriendsPolling() {
  // Starting twice must not leave two timers, of which only the later could be stopped.
  stopFriendsPolling();
  // The first refresh comes after a full interval, so the opening load is left to loadFriends.
  // Once the window is closed, the next tick ends the polling by itself.
  friendsPollTimer = setInterval(() => (isFriendsOpen() ? refreshFriendsQuiet() : stopFriendsPolling()), REFRESH_MS);
}
