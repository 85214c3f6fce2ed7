// Two dice pick a random game from the whole library.

import { anyOf } from '../../../common/random.ts';
import { initialOf } from '../../../common/words.ts';
import { art } from '../../art/api.ts';
import { reducedMotion } from '../../core/motion/motion.ts';
import { ensureAudio, sndFocus } from '../../core/sound/sounds.ts';
import { GAMES } from '../../core/stores/library.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { effHours, effPlatform, fmtHours, platformName } from '../../core/stores/values.ts';
import { byId } from '../../core/ui/dom.ts';
import { dismissOnScrim } from '../../core/ui/scrim.ts';
import { hideWindow, showWindow } from '../../core/ui/windows.ts';
import { home } from '../../home/api.ts';

/** The dice come to rest after 1.05 s, or at once where little may move. */
const ROLL_MS = 1080;
const FAST_ROLL_MS = 160;

/**
 * Kept when the window closes, so that the next opening does not begin with the same game either.
 */
let diceGame: LibraryGame | null = null;
let diceRollTimer: ReturnType<typeof setTimeout> | undefined;

const diceModal = () => byId('dice-modal');
const panel = () => diceModal().querySelector('.dice-panel') as HTMLElement;

/**
 * Decides only how long the timer waits; the roll takes the same steps either way.
 */
const diceSettleFast = () => reducedMotion() || document.body.classList.contains('bg-still');

/** Never the same game twice in a row while there is another. */
function draw(): LibraryGame | undefined {
  // With A, B and C and B picked last, the draw is between A and C. With B alone nothing is left,
  // so the whole library is used. An empty library gives undefined, which rollDice checks for.
  const others = GAMES.filter(game => game !== diceGame);
  const from = others.length > 0 ? others : GAMES;
  return anyOf(from);
}

function paintCover(game: LibraryGame) {
  const [picture, standIn] = [byId<HTMLImageElement>('dice-cover'), byId('dice-cover-grad')];
  // A copy, because each failure takes the first address off the list.
  const addresses = [...(art.ask.iconCandidates(game) ?? [])];
  standIn.className = `dice-cover-grad bg-grad ${game.grad || 'grad-epic'}`;
  standIn.textContent = initialOf(game.title, '?');

  const tryNext = () => {
    const [url] = addresses;
    picture.classList.toggle('hidden', !url);
    standIn.classList.toggle('hidden', Boolean(url));
    if (url) picture.src = url;
    else picture.removeAttribute('src');
  };
  picture.onerror = () => {
    const failed = addresses.shift() ?? '';
    tryNext();
    if (addresses.length === 0) art.ask.noteArtSuspect(game, 'grid', failed);
  };
  tryNext();
}

function showRoll(isRolling: boolean) {
  panel().classList.toggle('rolling', isRolling);
  byId('dice-roll-stage').classList.toggle('hidden', !isRolling);
}

function roll() {
  // Who rolls again by keyboard may want to once more.
  const next = document.activeElement === byId('dice-again') ? byId('dice-again') : byId('dice-play');
  // Focus moves only if it is still inside the window, so closing during a roll does not pull it
  // back.
  const reveal = () => {
    showRoll(false);
    if (diceModal().contains(document.activeElement)) next.focus({ preventScroll: true });
  };
  showRoll(false);
  // Only a layout without the dice lets them fall anew.
  void panel().offsetWidth;
  showRoll(true);
  // Rolling again before the end would otherwise let the earlier timer uncover the new pick too
  // soon.
  clearTimeout(diceRollTimer);
  diceRollTimer = setTimeout(reveal, diceSettleFast() ? FAST_ROLL_MS : ROLL_MS);
}

/**
 * With no game to draw, the window does not open at all. Otherwise roll comes before showWindow:
 * it reads which button has the focus, which opening the window may change, and the panel is
 * already rolling when the new title goes in.
 */
function rollDice() {
  const game = draw();
  if (!game) return;
  diceGame = game;
  roll();
  showWindow(diceModal());
  byId('dice-title').textContent = game.title;
  const facts = [fmtHours(effHours(game)), platformName(effPlatform(game))];
  // An empty fact is dropped together with its separator.
  byId('dice-meta').textContent = facts.filter(Boolean).join('  •  ');
  paintCover(game);
}

const closeDice = () => hideWindow(diceModal());

function playPick() {
  ensureAudio();
  if (!diceGame) return;
  // Closed first, so the window no longer lies over the page when the launch begins.
  closeDice();
  home.ask.launchGame(diceGame);
}

export function startDice() {
  byId('btn-dice-home').addEventListener('click', () => {
    ensureAudio();
    sndFocus();
    rollDice();
  });
  // Without the focus sound of the opening button; the window is already open and only the pick
  // changes.
  byId('dice-again').addEventListener('click', () => {
    ensureAudio();
    rollDice();
  });
  byId('dice-play').addEventListener('click', playPick);
  byId('dice-close').addEventListener('click', closeDice);
  dismissOnScrim(diceModal(), closeDice);
}
