// The background check for a newer version.
import { askHost } from '../../core/desktop.ts';
import { settingsPanel } from '../api.ts';

/** Silent unless there is an update. */
export async function pollForUpdates() {
  const answer = await askHost('checkForUpdate');
  if (answer?.available === true) settingsPanel.ask.markUpdateAvailable(answer.version ?? '');
}
