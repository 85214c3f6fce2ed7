// Puts found programs into the Apps row. App Import and Launcher Import share it.

import { normName as importNormName } from '../../../../common/names.ts';
import { counted } from '../../../../common/words.ts';
import { askHost } from '../../../core/desktop.ts';
import { playbackDiag } from '../../../core/diag.ts';
import { APPS, setApps } from '../../../core/stores/library.ts';
import type { AppEntry } from '../../../core/stores/model.ts';
import { toast } from '../../../core/ui/toast.ts';
import { notSaved } from '../../follow-up.ts';
import type { ResultsList } from '../results-list.ts';
import { type ImportScope, updateImportStatus } from '../scope.ts';
import { countedWere, leftUnselected } from '../words.ts';

export interface FoundProgram {
  name: string;
  exe: string;
  installDir: string;
  args?: string;
  selected?: boolean;
}

/** With other arguments one program is another app: a web app is the browser and its address. */
export function isSameApp(app: AppEntry, { name, exe, args }: FoundProgram): boolean {
  const isSameProgram =
    Boolean(exe) && app.exe?.toLowerCase() === exe.toLowerCase() && (app.args ?? '') === (args ?? '');
  const normalName = importNormName(name);
  return isSameProgram || (normalName !== '' && importNormName(app.title) === normalName);
}

export const entryOf = ({ name, exe = '', installDir = '', args }: FoundProgram): AppEntry => ({
  title: name,
  grad: 'grad-epic',
  icon: [...name][0]?.toUpperCase() ?? '?',
  exe,
  installDir,
  ...(args && { args }),
});

/** The Apps row is saved and drawn once for all of them. An entry without an icon keeps its letter. */
async function fetchIcons(entries: AppEntry[]) {
  const answers = await Promise.all(entries.map(({ exe }) => (exe ? askHost('getFileIcon', { path: exe }) : null)));
  const withIcon = entries.filter((entry, index) => {
    const answer = answers[index];
    if (answer?.ok && answer.icon) entry.iconData = answer.icon;
    return entry.iconData;
  });
  if (withIcon.length === 0 || setApps([...APPS])) return;
  for (const entry of withIcon) delete entry.iconData;
}

interface AppsImport<Item> {
  list: ResultsList<Item>;
  noun: string;
  /** How the summary names one that was there already. */
  duplicateNoun: string;
  entryOf(item: Item): AppEntry;
}

export async function importIntoApps<Item>(
  scope: ImportScope,
  { list, noun, duplicateNoun, entryOf }: AppsImport<Item>,
) {
  const listing = list.listingOf(scope);
  const entries = list.chosen(scope).map(entryOf);
  if (!listing || entries.length === 0) return;
  if (!setApps([...APPS, ...entries])) {
    const reason = notSaved(counted(entries.length, noun));
    playbackDiag('library', `${noun} import failed: ${reason}`);
    return updateImportStatus(`Nothing was imported: ${reason}.`, scope);
  }

  const { newCount, dupCount } = listing;
  const imported = `Imported ${counted(entries.length, `new ${noun}`)} into your Apps.`;
  const skipped = dupCount ? ` ${countedWere(dupCount, duplicateNoun)} already in your Apps and skipped.` : '';
  playbackDiag('library', `${noun} import finished: ${entries.length} imported`);
  updateImportStatus(imported + skipped + leftUnselected(newCount - entries.length, noun), scope);
  toast(imported);
  // The Import button is about to be disabled, and would lose the keyboard.
  if (document.activeElement === scope.addBtn) scope.scanBtn.focus({ preventScroll: true });
  list.clear(scope);
  await fetchIcons(entries);
}
