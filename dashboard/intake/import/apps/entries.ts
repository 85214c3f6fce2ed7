// Puts found programs into the Apps row. App Import and Launcher Import share it.

import { normName as importNormName } from '../../../../common/names.ts';
import { storePackage } from '../../../../common/store-apps.ts';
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
  url?: string;
  picture?: string;
  selected?: boolean;
}

/** With other arguments one program is another app: a web app is the browser and its address. */
export function isSameApp(app: AppEntry, { name, exe, args, url }: FoundProgram): boolean {
  const isSameProgram =
    Boolean(exe) && app.exe?.toLowerCase() === exe.toLowerCase() && (app.args ?? '') === (args ?? '');
  const isSameLink = Boolean(url) && app.url?.toLowerCase() === url?.toLowerCase();
  const normalName = importNormName(name);
  return isSameProgram || isSameLink || (normalName !== '' && importNormName(app.title) === normalName);
}

export const entryOf = ({ name, exe = '', installDir = '', args, url }: FoundProgram): AppEntry => ({
  title: name,
  grad: 'grad-epic',
  icon: [...name][0]?.toUpperCase() ?? '?',
  exe,
  installDir,
  ...(args && { args }),
  ...(url && { url }),
});

/** Every update moves an app from the Store: one that is known by its program's path gets the link that lasts. */
export function takeStoreLinks(found: FoundProgram[]) {
  const links = new Map(found.flatMap(({ url }) => (url ? [[storePackage(url), url]] : [])));
  const moving = APPS.filter(({ exe, args }) => links.has(storePackage(exe)) && !args);
  for (const app of moving) Object.assign(app, { url: links.get(storePackage(app.exe)), exe: '' });
  if (moving.length > 0) setApps([...APPS]);
}

/** The Apps row is saved and drawn once for all of them. An entry without an icon keeps its letter. */
async function fetchIcons(entries: AppEntry[], files: string[]) {
  const answers = await Promise.all(files.map(path => (path ? askHost('getFileIcon', { path }) : null)));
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

export async function importIntoApps<Item extends FoundProgram>(
  scope: ImportScope,
  { list, noun, duplicateNoun, entryOf }: AppsImport<Item>,
) {
  const listing = list.listingOf(scope);
  const chosen = list.chosen(scope);
  const entries = chosen.map(entryOf);
  if (!listing || entries.length === 0) return;
  if (!setApps([...APPS, ...entries])) {
    const reason = notSaved(counted(entries.length, noun));
    playbackDiag('library', `${noun} import failed: ${reason}`);
    return updateImportStatus(`Nothing was imported: ${reason}.`, scope);
  }

  const { found, dupCount } = listing;
  const imported = `Imported ${counted(entries.length, `new ${noun}`)} into your Apps.`;
  const skipped = dupCount ? ` ${countedWere(dupCount, duplicateNoun)} already in your Apps and skipped.` : '';
  playbackDiag('library', `${noun} import finished: ${entries.length} imported`);
  updateImportStatus(imported + skipped + leftUnselected(found, noun), scope);
  toast(imported);
  // The Import button is about to be disabled, and would lose the keyboard.
  if (document.activeElement === scope.addBtn) scope.scanBtn.focus({ preventScroll: true });
  list.clear(scope);
  await fetchIcons(
    entries,
    chosen.map(({ picture, exe }) => picture || exe),
  );
}
