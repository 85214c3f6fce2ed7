// Who may read the program's files.
import type { SetupMachine } from '../machine.ts';

/** Windows' name for programs that may read almost nothing, as Electron's page processes do. */
const RESTRICTED_PACKAGES = '*S-1-15-2-2';

/**
 * Other programs' sandboxes may have left damaged rights on the folders above, under which Electron's page processes
 * cannot read their own files and every window stays empty. Called before anything is copied into the folder, so that
 * all of it inherits the right. Windows mostly grants it anyway, so a failure changes nothing.
 */
export async function letPagesRead({ os, commands }: SetupMachine, folder: string) {
  if (os === 'windows') await commands.run('icacls', [folder, '/grant', `${RESTRICTED_PACKAGES}:(OI)(CI)(RX)`]);
}
