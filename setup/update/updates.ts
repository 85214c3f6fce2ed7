// All that the dashboard may ask about the hub's own version: updates, release notes and the uninstall.
import type { WriteDiag } from '../../common/diag.ts';
import type { Platform } from '../../platform/platform.ts';
import { handOverToUninstall } from '../faces/hand-over.ts';
import { createUpdateCheck } from './check.ts';
import { createUpdateDownload } from './download.ts';
import { createReleaseNotes } from './notes.ts';
import { createUpdateSettings } from './settings.ts';

export function createUpdates({ platform, mainDiag }: { platform: Platform; mainDiag: WriteDiag }) {
  const settings = createUpdateSettings({ platform, mainDiag });
  const parts = { platform, mainDiag, settings };
  settings.ensureUpdaterConfig();
  return {
    channel: settings.channel,
    handlers: {
      ...settings.handlers,
      checkForUpdate: createUpdateCheck(parts),
      downloadUpdate: createUpdateDownload(parts),
      getReleaseNotes: createReleaseNotes(parts),
      uninstallApp: () => handOverToUninstall(platform),
    },
  };
}
