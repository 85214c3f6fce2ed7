// Asks the host every few seconds what runs, as long as someone can see the answer.

import type { RunningQuery } from '../../../bridge/games.ts';
import { distinct } from '../../../common/lists.ts';
import { askHost } from '../../core/desktop.ts';
import { on } from '../../core/events.ts';
import { isUserAway } from '../../core/shell/focus.ts';
import { currentView } from '../../core/shell/views.ts';
import { APPS, GAMES } from '../../core/stores/library.ts';
import { effExe } from '../../core/stores/values.ts';
import { repeatWhileVisible } from '../../core/while-visible.ts';
import { library } from '../../library/api.ts';
import { pad } from '../../pad/api.ts';
import { settingsPanel } from '../../settings/api.ts';
import { launchActive } from '../launch/transition.ts';
import { applyRunningState, programOf } from './running.ts';

const FIRST_POLL_MS = 1500;
const POLL_EVERY_MS = 4000;

/** The question that is on its way to the host. */
let question: Promise<void> | null = null;

const runningQuery = (): RunningQuery => ({
  exes: distinct([...APPS.map(programOf), ...GAMES.map(effExe)]),
  dirs: distinct(GAMES.map(game => game.installDir)),
  apps: APPS.filter(app => app.exe || app.installDir).map(({ exe = '', installDir = '', title }) => ({
    exe,
    dir: installDir,
    title,
  })),
});

const isAnswerSeen = () =>
  !document.documentElement.classList.contains('anim-paused') &&
  (currentView === 'home' || currentView === 'apps' || library.ask.detailOpen());

/** The controller's presses may be meant for what lies in front of the hub. */
const isControllerInDoubt = () => pad.ask.padOn() && isUserAway();

async function ask() {
  const answer = await askHost('getRunningState', runningQuery());
  question = null;
  if (answer) applyRunningState(answer);
}

export function pollRunning() {
  if (question || document.hidden || settingsPanel.ask.ssPadBlocked()) return;
  // A game that starts may have to be brought forward, wherever it was started.
  if (isAnswerSeen() || isControllerInDoubt() || launchActive()) question = ask();
}

/** An answer that is already on its way may be older than what has just happened. */
export async function lookAgain() {
  await question;
  question ??= ask();
  await question;
}

export function startRunningPoll() {
  setTimeout(pollRunning, FIRST_POLL_MS);
  repeatWhileVisible(pollRunning, POLL_EVERY_MS);
  // Back from a game, the button must say what is true. One on another screen has not hidden the page.
  document.addEventListener('visibilitychange', pollRunning);
  on('userBack', pollRunning);
  on('userAway', () => isControllerInDoubt() && pollRunning());
}
