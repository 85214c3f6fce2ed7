// The About tab: the version, the way to the repository, and the way to the uninstaller.
import { askHost, desktop } from '../../core/desktop.ts';
import { byId } from '../../core/ui/dom.ts';
import { toast } from '../../core/ui/toast.ts';
import { onClick } from '../cards/controls.ts';
import { versionLabel } from './version.ts';

function fillAppVersion() {
  const label = versionLabel();
  for (const id of ['app-version', 'about-version']) byId(id).textContent = label;
}

/** The uninstaller asks for confirmation itself; once it runs, the host quits. */
async function uninstall() {
  if (!desktop?.uninstallApp) return toast('Uninstall is available in the installed app.');
  const answer = await askHost('uninstallApp');
  if (!answer?.ok) toast(answer?.error || 'The uninstaller could not start.');
}

export function startAbout() {
  fillAppVersion();
  for (const id of ['btn-about-github', 'notes-github']) onClick(id, () => askHost('openRepoPage'));
  onClick('btn-uninstall', uninstall);
}
