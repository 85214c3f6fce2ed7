// A game that runs: its Play buttons read "Playing", and Play brings it to the front.
import { askHost } from '../../core/desktop.ts';
import { on } from '../../core/events.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { effExe, effLaunchUrl, effPlatform } from '../../core/stores/values.ts';
import { byId } from '../../core/ui/dom.ts';
import { library } from '../../library/api.ts';
import { state } from '../state.ts';
import { gameRunningEntry, type RunningEntry } from './running.ts';

export function playLabelFor(game: LibraryGame): string {
  if (gameRunningEntry(game)) return 'Playing';
  return effPlatform(game) === 'epic' && !effLaunchUrl(game) ? 'Play in Epic' : 'Play Game';
}

export function syncPlayState() {
  const { hubGame } = state;
  if (hubGame) {
    byId('play-btn').classList.toggle('playing', gameRunningEntry(hubGame) !== null);
    byId('play-label').textContent = playLabelFor(hubGame);
  }
  library.ask.syncDetailPlay();
}

/** Whether the game is in front now. */
export async function focusRunningGame(game: LibraryGame, { pid }: RunningEntry) {
  const target = { pid, exe: effExe(game), dir: game.installDir ?? '', title: game.title, isGame: true };
  return (await askHost('focusRunning', target))?.ok ?? false;
}

export const startPlayState = () => on('runningChanged', syncPlayState);
