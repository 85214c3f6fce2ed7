// News that any feature may listen to. Announce what has happened; when you want something done, ask a feature.
import { diagErrText, playbackDiag } from './diag.ts';
import type { LibraryGame, ViewName } from './stores/model.ts';

export interface PageEvents {
  viewChanged: ViewName;
  /** Home's selection moved to another game. */
  gameSelected: LibraryGame;
  /** The host told anew which games and apps run. */
  runningChanged: undefined;
  /** Focus-only audio silenced the page or let it sound again. */
  audioFocusMuted: boolean;
  /** Whoever draws a part of the moving background does so now: in a frame of its own it would cost the whole window twice. */
  backgroundMoved: undefined;
  /** The Settings window opened: its cards refresh their status lines. */
  settingsOpened: undefined;
  /** A tab of the Settings window shows, by a click or because the window opened on it. */
  settingsTabShown: string;
  /** The Settings controls were repainted from the settings record: other features' cards repaint their fields. */
  settingsSynced: undefined;
  /** "Show diagnostics live" was switched: status lines show or hide their detailed notes. */
  diagnosticsToggled: boolean;
}

type Listener = (news: never) => void;

const listeners = new Map<keyof PageEvents, Set<Listener>>();

export function on<Event extends keyof PageEvents>(
  event: Event,
  listener: (news: PageEvents[Event]) => void,
  { signal }: { signal?: AbortSignal } = {},
) {
  if (signal?.aborted) return;
  const ofEvent = listeners.get(event) ?? new Set();
  listeners.set(event, ofEvent.add(listener));
  signal?.addEventListener('abort', () => ofEvent.delete(listener));
}

export function announce<Event extends keyof PageEvents>(event: Event, news: PageEvents[Event]) {
  for (const listener of [...(listeners.get(event) ?? [])]) {
    try {
      listener(news as never);
    } catch (error) {
      playbackDiag('app', `${event} listener failed: ${diagErrText(error)}`);
    }
  }
}
