// What the pages say about a finished install and a finished uninstall.
import { DATA_FOLDER_LABEL, type InstallDone, type UninstallResult } from '../../bridge/setup.ts';

type Recoveries = Pick<InstallDone, 'renameFallback' | 'sweepLeftovers' | 'notes' | 'shortcutFailures'>;

/** What the install had to work around; "" when all went smoothly. */
export function completionNotes({ renameFallback, sweepLeftovers, notes, shortcutFailures }: Recoveries): string {
  const places = [...new Set(shortcutFailures.map(({ location }) => location).filter(Boolean))];
  const lines = [
    renameFallback &&
      'The install folder could not be renamed to Zolvarin this time, so Zolvarin was updated in its current folder instead. Nothing else is affected, and the rename will be tried again on the next update.',
    sweepLeftovers.length &&
      'A few old program files were in use and could not be removed. They do not affect Zolvarin and will be cleaned up on the next update.',
    ...notes,
    places.length &&
      `A shortcut could not be created for: ${places.join(' and ')}. Zolvarin itself is fully installed; you can open it from its install folder.`,
  ];
  return [...new Set(lines.filter(Boolean))].join(' ');
}

/** Claims no removal that the report does not confirm. */
export function uninstallWords({ ok, installDirRemoved, dataKept, stragglerLabels }: UninstallResult) {
  const isComplete = ok && installDirRemoved && !stragglerLabels.length;
  const deletion = stragglerLabels.includes(DATA_FOLDER_LABEL) ? 'could not be deleted' : 'were deleted';
  return {
    heading: isComplete ? 'Uninstall complete' : 'Uninstall finished',
    dataLine: `Your library and settings ${dataKept ? 'were kept' : deletion}.`,
  };
}
