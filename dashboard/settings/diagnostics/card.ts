// The Diagnostics card: its two switches, and the diagnostics text on the clipboard or on the Desktop.

import { attempt } from '../../../common/attempt.ts';
import { desktop } from '../../core/desktop.ts';
import { diagErrText, playbackDiag } from '../../core/diag.ts';
import { announce } from '../../core/events.ts';
import { AmbientGate } from '../../core/motion/ambient.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { flipSetting } from '../../core/ui/setting-switch.ts';
import { toast } from '../../core/ui/toast.ts';
import { appVersion } from '../about/version.ts';
import { onClick, showOn } from '../cards/controls.ts';
import { syncUpdateUI } from '../updates/check.ts';
import { buildDiagnosticsText } from './collect.ts';
import { exportFileName } from './text.ts';

// ---- switches

/** The freeze is no setting: it lives in the gate, and a restart ends it. */
export const syncFreezeBackdropToggle = () => showOn('set-freeze-toggle', AmbientGate.frozen());

/**
 * The messages use the state that setFrozen returns, while the switch is read afresh from the
 * gate, so neither relies on what was asked for.
 */
function toggleFreeze() {
  const isFrozen = AmbientGate.setFrozen(!AmbientGate.frozen());
  syncFreezeBackdropToggle();
  playbackDiag('settings', `ambient backdrop ${isFrozen ? 'FROZEN' : 'unfrozen'} from the diagnostics switch`);
  toast(
    isFrozen
      ? 'Backdrop frozen. The aurora, flakes and hero hold still; everything else stays interactive.'
      : 'Backdrop live again.',
  );
}

/**
 * The setting is flipped before the update line is repainted and the event goes out, so whoever
 * reads it then finds the new value. Features that show live notes are told by the event and need
 * no call from here.
 */
function toggleLiveDiagnostics() {
  const isOn = flipSetting('diagnostics');
  syncUpdateUI();
  announce('diagnosticsToggled', isOn);
  toast(
    isOn
      ? 'Diagnostics shown. Detailed notes now appear live as things happen.'
      : 'Diagnostics hidden. They keep collecting in the background, ready to copy.',
  );
}

// ---- copy and export

function showStatus(text: string) {
  byId('diag-status').textContent = text;
}

/**
 * The older way to copy takes whatever is selected in the document, so the text has to sit in a
 * real, selected textarea for a moment. Selecting it can move the focus, which is why the element
 * focused before gets it back, without scrolling the page.
 */
function copyViaTextarea(text: string): boolean {
  const focused = document.activeElement;
  const area = el('textarea', { className: 'copy-source', value: text });
  document.body.append(area);
  area.select();
  const isCopied = attempt(() => document.execCommand('copy'), false);
  area.remove();
  if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  return isCopied;
}

/**
 * Answers false instead of failing. A browser that refuses the write and one that has no clipboard
 * object both land in the catch, since reading a method of undefined throws too.
 */
async function copyToClipboard(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return copyViaTextarea(text);
  }
}

/**
 * If the text cannot be built, a short notice is copied in its place, so the status line speaks
 * only of the copying.
 */
async function copyDiagnostics() {
  const text = await buildDiagnosticsText().catch(
    () => 'Zolvarin diagnostics\n(the diagnostics could not be assembled)',
  );
  showStatus(
    (await copyToClipboard(text))
      ? 'Copied. Paste it wherever it needs to go.'
      : 'Copy failed. The same log is in the developer console, tagged by system: [music], [trailer], [friends], [art], [hub] and more.',
  );
}

/**
 * Each thing that can go wrong, from building the text to a refusal by the host, is thrown into
 * the one catch below, so the user sees a single message.
 */
async function exportDiagnostics() {
  try {
    const text = await buildDiagnosticsText();
    // The name is made once, so the status line and the log name the same file that the host was
    // given.
    const fileName = exportFileName(appVersion(), new Date());
    if (!desktop?.saveDiagnostics) throw new Error('desktop bridge unavailable');
    const answer = await desktop.saveDiagnostics({ fileName, text });
    // No answer at all counts as a failure, just like an answer that is not ok.
    if (!answer?.ok) throw new Error(answer?.error || 'unknown error');
    showStatus(`Saved to your Desktop as ${fileName}. Attach it to your bug report so the real cause is visible.`);
    playbackDiag('settings', `diagnostics exported to Desktop as ${fileName}`);
  } catch (error) {
    showStatus('Saving to the Desktop failed. Copy diagnostics still works: the same log, ready to paste.');
    // The status line offers another way, while the cause goes to the log.
    playbackDiag('settings', `diagnostics export to Desktop failed: ${diagErrText(error)}`);
  }
}

/**
 * Nobody waits for the promises of the copy and export handlers, so these have to deal with their
 * own failures.
 */
export function startDiagnosticsCard() {
  onClick('set-diagnostics-toggle', toggleLiveDiagnostics);
  onClick('set-freeze-toggle', toggleFreeze);
  onClick('diag-copy', copyDiagnostics);
  onClick('diag-export', exportDiagnostics);
}
