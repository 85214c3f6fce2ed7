// Launcher Import: lists the known launchers, and adds the ticked ones to the Apps row.

import type { LauncherRecord } from '../../../../bridge/games.ts';
import { storeLink } from '../../../../common/store-apps.ts';
import { counted } from '../../../../common/words.ts';
import { desktop } from '../../../core/desktop.ts';
import { APPS } from '../../../core/stores/library.ts';
import type { AppEntry } from '../../../core/stores/model.ts';
import { toast } from '../../../core/ui/toast.ts';
import { entryOf, importIntoApps, isSameApp } from '../apps/entries.ts';
import { createResultsList } from '../results-list.ts';
import { runScan } from '../scan.ts';
import { type ImportScope, updateImportStatus } from '../scope.ts';
import { pressImport } from '../words.ts';
import { renderLauncherMenu } from './menu.ts';

/** One without a program of its own, such as a Store app, is opened by a link. */
const linkOf = ({ exe, protocol, aumid }: LauncherRecord) => (exe ? '' : protocol || (aumid && storeLink(aumid)));

const launcherImportIsDuplicate = (launcher: LauncherRecord) =>
  APPS.some(app => app.launcherId === launcher.id || isSameApp(app, { ...launcher, url: linkOf(launcher) }));

const launcherList = createResultsList<LauncherRecord>({
  noun: 'launcher',
  judge: () => launcher => {
    if (!launcher.installed) return 'absent';
    return launcherImportIsDuplicate(launcher) ? 'duplicate' : 'new';
  },
  duplicateNote: 'already in Apps',
  countedAs: 'launchers checked',
});

function takeLaunchers(launchers: LauncherRecord[], scope: ImportScope) {
  renderLauncherMenu(launchers);
  const { newCount, dupCount, absentCount } = launcherList.render(launchers, scope);
  const counts = (apps: string) => `${newCount} new, ${dupCount} already in ${apps}, ${absentCount} not installed`;
  updateImportStatus(`Checked 12 launchers: ${counts('your Apps')}.${pressImport(newCount)}`, scope);
  toast(
    newCount
      ? `Found ${counted(newCount, 'new launcher')} to import.`
      : 'Launcher scan finished. Nothing new to import.',
  );
  return counts('Apps');
}

export async function runLauncherImportScan(scope: ImportScope) {
  const detectLaunchers = desktop?.detectLaunchers;
  if (!detectLaunchers) return updateImportStatus('Launcher detection needs the desktop app.', scope);
  await runScan<{ launchers: LauncherRecord[] }>(scope, {
    name: 'launcher detection',
    texts: {
      atWork: 'Detecting installed launchers…',
      refused: 'Launcher detection failed',
      threw: 'Launcher detection failed',
    },
    list: launcherList,
    ask: () => detectLaunchers({}),
    take: ({ launchers = [] }) => takeLaunchers(launchers, scope),
  });
}

const launcherEntry = (launcher: LauncherRecord): AppEntry => ({
  ...entryOf({ ...launcher, url: linkOf(launcher) }),
  sub: 'Game launcher',
  launcherId: launcher.id,
  importSource: 'launcher-scan',
});

export const importFoundLaunchers = (scope: ImportScope) =>
  importIntoApps(scope, { list: launcherList, noun: 'launcher', duplicateNoun: 'launcher', entryOf: launcherEntry });
