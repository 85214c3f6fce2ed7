// The progress face: an install or an update, from its start to its failure or its launch button.
import type { InstallDone, InstallOptions, SetupProgress } from '../../bridge/setup.ts';
import { clamp } from '../../common/clamp.ts';
import { answerOf, byId, setupApi, show, showLine } from './page.ts';
import { completionNotes } from './words.ts';

/**
 * The words of each run and the id of the button that ends it. The keys are also the Run type, so
 * a new kind of run needs its entry here and its button in the page.
 */
const RUNS = {
  install: {
    title: 'Installing',
    lead: 'Setting up Zolvarin on this PC.',
    done: { title: "You're all set", lead: '', status: 'You are all set.', button: 'btn-launch' },
  },
  update: {
    title: 'Updating',
    lead: 'Updating Zolvarin on this PC.',
    done: {
      title: 'Updated',
      lead: "Zolvarin is updated and you're good to go!",
      status: 'Update complete.',
      button: 'btn-restart',
    },
  },
};
export type Run = keyof typeof RUNS;

/**
 * Looked up once, when the module loads, so these elements must already be in the page. byId casts
 * its result, and a missing id would show up as null only on use.
 */
const [title, lead, track, status, note] = [byId('title'), byId('lead'), byId('track'), byId('status'), byId('note')];
const reportButton = byId<HTMLButtonElement>('btn-report');
/**
 * Set when the host answers the install. From then on, progress that arrives late is dropped and
 * cannot overwrite the final text.
 */
let installDone = false;

/**
 * A percent outside the range is clamped, so 120 fills the bar to 100. An empty text leaves the
 * previous status standing.
 */
function setProgress({ percent, text }: SetupProgress) {
  const filled = clamp(percent, 0, 100);
  byId('fill').style.width = `${filled}%`;
  track.ariaValueNow = String(filled);
  if (text) status.textContent = text;
}

/**
 * The button stays disabled after a success, so a second click cannot launch twice. After a
 * failure it works again, and the status, which showCompletion() hid, is shown for the error.
 */
async function launch(button: HTMLButtonElement) {
  button.disabled = true;
  const answer = await answerOf(setupApi.launchInstalled?.());
  if (answer?.ok) return;
  button.disabled = false;
  show(status);
  setProgress({ percent: 100, text: answer?.error || 'Zolvarin could not be started.' });
}

/**
 * The button is disabled while the report is saved, which keeps saves from overlapping. The
 * outcome takes the place of the failure reason in the note.
 */
async function saveReport() {
  reportButton.disabled = true;
  const answer = await answerOf(setupApi.saveInstallReport?.());
  reportButton.disabled = false;
  showLine(
    note,
    answer?.ok
      ? `Saved ${answer.fileName} to your Desktop. Please attach it to the Feedback & Bugs form so we can see exactly what happened.`
      : 'The report could not be saved. Please try again.',
  );
}

function showCompletion({ done }: (typeof RUNS)[Run], result: InstallDone) {
  title.textContent = done.title;
  lead.textContent = done.lead;
  setProgress({ percent: 100, text: done.status });
  showLine(note, completionNotes(result));
  show(track, false);
  show(status, false);
  const button = byId<HTMLButtonElement>(done.button);
  // Added here and not in wireProgressFace(), because the button depends on the run. A second
  // completion on the same page would add a second listener.
  button.addEventListener('click', () => void launch(button));
  show(button);
  button.focus();
}

export async function runInstall(run: Run, options: InstallOptions) {
  title.textContent = RUNS[run].title;
  lead.textContent = RUNS[run].lead;
  setProgress({ percent: 2, text: 'Starting' });

  const answer = await answerOf(setupApi.install?.(options));
  // A refusal with ok false still counts as done. Only a request that failed, or that no host
  // offers, gives undefined; then the report button stays hidden as well.
  installDone = answer !== undefined;
  if (answer?.ok) return showCompletion(RUNS[run], answer);
  setProgress({ percent: 0, text: answer?.error || 'Something went wrong. Nothing was changed.' });
  showLine(note, answer?.reason);
  show(reportButton, installDone && Boolean(setupApi.saveInstallReport));
}

export function wireProgressFace() {
  // Has to be subscribed before runInstall() asks the host, or the first steps would be missed.
  setupApi.onProgress?.(progress => installDone || setProgress(progress));
  reportButton.addEventListener('click', () => void saveReport());
}
