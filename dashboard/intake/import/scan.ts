// The course of every scan: the card is held while the host looks, and a failure is said and logged.
import type { Answer } from '../../../bridge/contract.ts';
import { messageOf } from '../../../common/words.ts';
import { diagErrText, playbackDiag } from '../../core/diag.ts';
import type { ResultsList } from './results-list.ts';
import { beginWork, type ImportScope, setImportProgress, updateImportStatus } from './scope.ts';

interface Scan<Found> {
  /** How the log names it. */
  name: string;
  texts: { atWork: string; refused: string; threw: string };
  list: Pick<ResultsList<unknown>, 'clear' | 'updateAddBtn'>;
  ask(): Promise<Answer<Found>>;
  /** Lists and reports what was found, and answers the counts for the log. */
  take(found: Found): string;
}

export async function runScan<Found extends object>(scope: ImportScope, { name, texts, list, ask, take }: Scan<Found>) {
  const endWork = beginWork(scope, texts.atWork);
  list.clear(scope);
  try {
    const answer = await ask();
    setImportProgress(100, scope);
    if (answer?.ok) return playbackDiag('library', `${name} finished: ${take(answer)}`);
    const reason = answer?.error || 'unknown error';
    playbackDiag('library', `${name} failed: ${reason}`);
    updateImportStatus(`${texts.refused}: ${reason}`, scope);
  } catch (error) {
    playbackDiag('library', `${name} threw: ${diagErrText(error)}`);
    updateImportStatus(`${texts.threw}: ${messageOf(error)}`, scope);
  } finally {
    endWork();
    list.updateAddBtn(scope);
  }
}

export const needsDesktopApp = (card: string) =>
  `${card} needs the desktop app. Open the hub from the installed app, not the web version.`;
