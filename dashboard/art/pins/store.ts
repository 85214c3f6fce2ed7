// The page's side of the store that keeps pinned games' media on this PC: sends what is wanted, mirrors what is held.
import type { PinStoreEntry, PinStoreState } from '../../../bridge/media.ts';
import { coalesced } from '../../core/coalesced.ts';
import { askHost, desktop, desktopCall } from '../../core/desktop.ts';
import { playbackDiag } from '../../core/diag.ts';
import { on } from '../../core/events.ts';
import type { LibraryGame, MusicTrack } from '../../core/stores/model.ts';
import { pinnedGames } from '../../core/stores/pins.ts';
import { artScheduleRefresh } from '../repaint.ts';
import { lastPlayedPreview, pinDescriptorFor } from './descriptor.ts';

/** By game key. */
export let pinMap = new Map<string, PinStoreEntry>();

let endWait = () => {};
let wait: Promise<void> | null = !desktop?.pinStoreGetState
  ? null
  : new Promise(resolve => {
      endWait = resolve;
    });

/** Until the store has told what it holds; null from then on. What Home loads earlier would come from the network. */
export const pinStoreWait = () => wait;

function endPinStoreWait() {
  wait = null;
  endWait();
}

export const pinEntry = ({ key }: Pick<LibraryGame, 'key'>) => pinMap.get(key);

/** Answers whether anything changed. */
export function pinApplyState(state: Partial<PinStoreState> | undefined): boolean {
  if (!state?.games) return false;
  endPinStoreWait();
  const before = pinMap;
  pinMap = new Map(Object.entries(state.games));
  const differs = ([key, entry]: [string, PinStoreEntry]) => JSON.stringify(entry) !== JSON.stringify(before.get(key));
  return pinMap.size !== before.size || [...pinMap].some(differs);
}

let lastSent = '';

function send(retry: boolean) {
  if (!desktop?.pinStoreSync) return;
  const games = pinnedGames().map(pinDescriptorFor);
  const text = JSON.stringify(games);
  if (text !== lastSent || retry) void askHost('pinStoreSync', { games, retry });
  lastSent = text;
}

/** Always the whole list, in pin order: the store deletes what is not on it and fills its room from the front. */
export const pinStoreSync = () => send(false);

export const pinStoreSyncDebounced = coalesced(pinStoreSync, 300);

/** Ends when the mirror holds what the store had at the start. */
export async function pinStoreInit() {
  on('networkBack', () => send(true));
  desktopCall('onPinStoreUpdated', state => {
    if (!pinApplyState(state)) return;
    artScheduleRefresh();
    pinStoreSyncDebounced();
  });
  const answer = await askHost('pinStoreGetState');
  if (answer?.ok && pinApplyState(answer.state)) artScheduleRefresh();
  endPinStoreWait();
}

export function notePlayedPreview({ key }: LibraryGame, track: MusicTrack) {
  lastPlayedPreview.set(key, track);
  pinStoreSyncDebounced();
}

export function pinStoreReportSuspect({ key, title }: LibraryGame) {
  playbackDiag('pinstore', `stored trailer for ${title} failed to play locally; marking it suspect for re-capture`);
  void askHost('pinStoreSuspect', { key });
}
