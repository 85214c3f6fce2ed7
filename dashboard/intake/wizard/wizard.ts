// The first-run wizard: six pages that get games in. However it is closed, it never opens by itself again.

import { counted } from '../../../common/words.ts';
import { diagErrText, playbackDiag } from '../../core/diag.ts';
import { SETUP_WIZ_KEY } from '../../core/shell/init.ts';
import { GAMES } from '../../core/stores/library.ts';
import { settings } from '../../core/stores/settings.ts';
import { notStored, writeText } from '../../core/stores/storage.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { onPress } from '../../core/ui/press.ts';
import { toast } from '../../core/ui/toast.ts';
import { hideWindow, showWindow } from '../../core/ui/windows.ts';
import { library } from '../../library/api.ts';
import { wizFireConfetti } from './confetti.ts';
import { wireKeyPage } from './key-page.ts';
import { NO_PAGE, WIZARD_IDS, wizard } from './place.ts';

/**
 * Page numbers name elements, such as `wiz-step-5`, and are not positions: the key page has number
 * 5 but stands at position 2, as the third step.
 */
const KEY_PAGE = 5;
const PROFILE_PAGE = 7;

/** In order; the numbers are those of the page elements. */
const WIZ_STEP_NAMES = new Map([
  [0, 'Welcome'],
  [4, 'Steam login'],
  [KEY_PAGE, 'Steam API key'],
  [6, 'Import games'],
  [PROFILE_PAGE, 'Your profile'],
  [8, 'All set'],
]);
/**
 * A Map keeps its insertion order, so this is 0, 4, 5, 6, 7, 8. Back and Next count by position in
 * this list.
 */
const wizPages = [...WIZ_STEP_NAMES.keys()];

const FOCUS_DELAY_MS = 80;

/** By page: the cards that start from the settings, and that Next saves. */
const forms = new Map<number, { fill(): void; save(): void }>();

const wizEl = () => byId('setup-wizard');

/**
 * `at` is a position in `wizPages`, while the name comes from `wizard.wizStep`, which must
 * therefore be set first. At position 2 the label reads `Step 3 of 6: Steam API key`, with two
 * dots done and the third on.
 */
function paintProgress(at: number) {
  const name = WIZ_STEP_NAMES.get(wizard.wizStep);
  playbackDiag('wizard', `step: ${name} (${at + 1} of ${wizPages.length})`);
  byId('wiz-step-label').textContent = `Step ${at + 1} of ${wizPages.length}: ${name}`;
  const dotOf = (index: number) => el('i', { className: index < at ? 'done' : index === at ? 'on' : '' });
  byId('wiz-dots').replaceChildren(...wizPages.map((_, index) => dotOf(index)));
  byId('wiz-back').classList.toggle('hidden', at === 0);
  byId('wiz-next').textContent = at === wizPages.length - 1 ? 'Done' : 'Next';
}

function focusFirstControl(page: number) {
  // The timer can outlive its page: after a quick Next or a close, `wizStep` holds another number,
  // and the late call must not move the focus.
  if (page !== wizard.wizStep) return;
  const controls = byId(`wiz-step-${page}`);
  // The user was quicker.
  if (controls.contains(document.activeElement)) return;
  // Disabled buttons are passed over, and a page with neither an input nor an enabled button gives
  // the focus to Next.
  (controls.querySelector<HTMLElement>('input, button:enabled') ?? byId('wiz-next')).focus({ preventScroll: true });
}

function wizShow(at: number) {
  const page = wizPages[at];
  // A position outside the list, such as -1, leaves the page on show as it is.
  if (page === undefined) return;
  // A notice stays with the page on which it arose.
  for (const line of wizEl().querySelectorAll('[role="status"]')) line.textContent = '';
  wizard.wizStep = page;
  for (const other of wizPages) byId(`wiz-step-${other}`).classList.toggle('hidden', other !== page);
  paintProgress(at);
  setTimeout(focusFirstControl, FOCUS_DELAY_MS, page);
}

export function openWizard() {
  // Filling at each opening makes the cards start from the settings as they are now, not as they
  // were when the cards were wired.
  for (const form of forms.values()) form.fill();
  playbackDiag('wizard', 'wizard opened');
  wizShow(0);
  showWindow(wizEl());
  wizFireConfetti(byId('wiz-confetti'));
}

/**
 * Without `done` the wizard is hidden but the flag is not written. A failed write is reported to
 * the diagnostics and does not keep the wizard open.
 */
export function closeWizard(done = false) {
  wizard.wizStep = NO_PAGE;
  hideWindow(wizEl());
  if (!done) return;
  writeText(SETUP_WIZ_KEY, '1', error =>
    playbackDiag(
      'wizard',
      `could not save the setup-done flag (${diagErrText(error)}); the wizard may show again next launch`,
    ),
  );
}

function wizFinish() {
  closeWizard(true);
  playbackDiag('wizard', 'setup finished');
  const summary = [
    settings.steamKey ? 'Steam library sync is on' : 'no Steam key added (Settings can add one later)',
    GAMES.length
      ? `${counted(GAMES.length, 'game')} in your library`
      : 'no games yet (the Library can scan or add games manually)',
    'your data stays in the Zolvarin data folder on this PC',
  ];
  toast(`Welcome to Zolvarin. Setup done: ${summary.join('; ')}.`);
}

function goOn() {
  const at = wizPages.indexOf(wizard.wizStep);
  // Saving comes before the turn, while `wizStep` still names the page being left. Back calls
  // `wizShow` directly and so saves nothing.
  forms.get(wizard.wizStep)?.save();
  if (at === wizPages.length - 1) wizFinish();
  else wizShow(at + 1);
}

function skip() {
  closeWizard(true);
  toast('Setup skipped. You can do it any time in Settings.');
}

/**
 * Has to run before `openWizard`, since until then `forms` is empty and the buttons do nothing.
 */
export function startWizard() {
  forms.set(KEY_PAGE, wireKeyPage());
  const profile = library.ask.wireProfileCard(WIZARD_IDS);
  // The card's own status line is gone with its page.
  if (profile) forms.set(PROFILE_PAGE, { fill: profile.fill, save: () => profile.save() || toast(notStored()) });
  onPress(byId('wiz-next'), goOn);
  onPress(byId('wiz-back'), () => wizShow(wizPages.indexOf(wizard.wizStep) - 1));
  onPress(byId('wiz-skip'), skip);
  onPress(byId('wiz-close'), () => closeWizard(true));
}
