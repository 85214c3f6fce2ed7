// Events that any feature may listen to. Announce what has happened; when you want something done, ask a feature.
import { diagErrText, playbackDiag } from './diag.ts';
import type { LibraryGame, ViewName } from './stores/model.ts';

interface PageEvents {
  // The stores announce these after they have saved; views listen and repaint.
  /** Games joined the library. */
  libraryChanged: undefined;
  /** A value of one or more games changed: installed, hours, a Customize choice. */
  gameChanged: undefined;
  ratingChanged: undefined;
  /** A game was pinned or unpinned. */
  pinsChanged: undefined;
  collectionsChanged: undefined;
  appsChanged: undefined;
  /** Storage had no room for a change of the user's, and it was taken back. */
  saveFailed: undefined;
  /** Nothing was stored, because the drive is full. */
  driveFull: undefined;
  /** What a store held could not be read, and was put aside. */
  storeDamaged: undefined;

  viewChanged: ViewName;
  /** Home's selection moved to another game. */
  gameSelected: LibraryGame;
  /** The host reported which games and apps run. */
  runningChanged: undefined;
  /** The shop browser went to another page: the only sign of the user that comes from inside it. */
  shopNavigated: undefined;
  /** There is a network again. What failed without one deserves another try. */
  networkBack: undefined;
  /** The user left this window: for another program, or by minimising it. */
  userAway: undefined;
  /** The user is at this window again. */
  userBack: undefined;
  /** The screensaver came up, or went. */
  screensaverChanged: boolean;
  /** The Settings window opened: its cards refresh their status lines. */
  settingsOpened: undefined;
  /** A tab of the Settings window shows, by a click or because the window opened on it. */
  settingsTabShown: string;
  /** The Settings controls were repainted from the settings record: other features' cards repaint their fields. */
  settingsSynced: undefined;
  /** "Show diagnostics live" was switched: status lines show or hide their detailed notes. */
  diagnosticsToggled: boolean;
  /** The page learned a status of the Steam sign-in. */
  steamStatusChanged: undefined;
  /** The user signed in to Steam, or the host restored a sign-in. */
  steamSignedIn: undefined;
  /** The user logged out of Steam, or another account signed in: what the page holds of the last one goes. */
  steamAccountLeft: undefined;
  /** The friends list changed, or a friend's pin, nickname, group or game-night pick. */
  friendsChanged: undefined;
  /** The moving background advanced. Its layers draw now: a frame of their own would repaint the window twice. */
  backgroundMoved: undefined;
}

type EventName = keyof PageEvents;
type Listener = (payload: never) => unknown;

const listeners = new Map<EventName, Set<Listener>>();

/** The calls that wait for the end of a batch; null outside one. */
let held: Map<Listener, () => void> | null = null;

export function on<Event extends EventName>(
  event: Event,
  listener: (payload: PageEvents[Event]) => unknown,
  { signal }: { signal?: AbortSignal } = {},
) {
  if (signal?.aborted) return;
  const ofEvent = listeners.get(event) ?? new Set();
  listeners.set(event, ofEvent.add(listener));
  signal?.addEventListener('abort', () => ofEvent.delete(listener));
}

function tell(listener: Listener, event: EventName, payload: unknown) {
  const logFailure = (error: unknown) => playbackDiag('app', `${event} listener failed: ${diagErrText(error)}`);
  try {
    const answer = listener(payload as never);
    if (answer instanceof Promise) answer.catch(logFailure);
  } catch (error) {
    logFailure(error);
  }
}

export function announce<Event extends EventName>(
  event: Event,
  ...[payload]: PageEvents[Event] extends undefined ? [payload?: undefined] : [payload: PageEvents[Event]]
) {
  for (const listener of [...(listeners.get(event) ?? [])]) {
    if (held) held.set(listener, () => tell(listener, event, payload));
    else tell(listener, event, payload);
  }
}

/** Runs many changes as one: each listener is called once, at the end, however many of its events were announced. */
export function inBatch<Result>(changes: () => Result): Result {
  if (held) return changes();
  const calls = new Map<Listener, () => void>();
  held = calls;
  try {
    return changes();
  } finally {
    held = null;
    for (const call of calls.values()) call();
  }
}
