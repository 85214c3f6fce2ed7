// Selecting a game: the strip marks it, and everything on Home that speaks of a game follows.
import { clamp } from '../../common/clamp.ts';
import { playbackDiag } from '../core/diag.ts';
import { announce } from '../core/events.ts';
import { moveInFront } from '../core/motion/ambient.ts';
import { sndMove } from '../core/sound/sounds.ts';
import type { LibraryGame } from '../core/stores/model.ts';
import { news } from '../news/api.ts';
import { players } from '../players/api.ts';
import { preloadAdjacentHeroes, setBackground } from './backdrop/backdrop.ts';
import { refreshFocus } from './focus-marks.ts';
import { refreshHub } from './hub/hub.ts';
import { state } from './state.ts';
import { centerStrip } from './strip/camera.ts';
import { makeRoom } from './strip/make-room.ts';

/** How long the covers take to make room. */
const SPRING_MS = 500;

/** The game that Home last turned to. */
let lastGameKey: string | null = null;

/** With no game on the strip, Home falls silent; the next game starts anew, even when it is the same one. */
export function forgetSelection() {
  lastGameKey = null;
}

function turnTo(game: LibraryGame, withSound: boolean) {
  lastGameKey = game.key;
  moveInFront(SPRING_MS);
  playbackDiag('hub', `selection: ${game.title} (key ${game.key})`);
  setBackground(game);
  refreshHub(game);
  players.ask.scheduleTrailer(game);
  preloadAdjacentHeroes();
  news.ask.renderNews(game);
  players.ask.followHome(game);
  if (withSound) sndMove();
  announce('gameSelected', game);
}

/** Selecting the same tile again, as every rebuild does, never moves the camera. */
export function select(index: number, fromMouse = false) {
  const at = clamp(index, 0, state.visible.length - 1);
  const before = state.sel;
  const moved = at !== before;
  const game = state.visible[at];
  if (!game) return;
  state.sel = at;
  state.hubGame = game;
  if (moved || game.key !== lastGameKey) turnTo(game, moved || !fromMouse);
  refreshFocus();
  if (!moved) return;
  centerStrip();
  makeRoom(before, at);
}
