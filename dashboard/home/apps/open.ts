// Opens an entry of the Apps row: a program through the host, a link also without it.
import { askHost, desktop } from '../../core/desktop.ts';
import { sndBack, sndLaunch } from '../../core/sound/sounds.ts';
import type { AppEntry } from '../../core/stores/model.ts';
import { toast } from '../../core/ui/toast.ts';
import { openLink, refusesLink } from '../launch/link.ts';
import { startOnce } from '../launch/once.ts';

const NO_LOCATION = "Set the app's location in the app editor so it can be launched from here.";

export const openApp = (app: AppEntry) => startOnce(app, () => open(app));

async function open({ title, exe = '', url = '', args = '', cwd = '', admin }: AppEntry) {
  if (!exe && !url) {
    toast(NO_LOCATION);
    sndBack();
    return;
  }
  // An entry with only a link always counts as one; an entry that also has a program does so only
  // when the host cannot launch it.
  const opensLink = url && !(exe && desktop?.launchApp);
  // Checked before the launch sound, so a refused link does not sound like a start.
  if (opensLink && refusesLink(url, title)) return;
  sndLaunch();
  if (desktop?.launchApp) {
    const answer = await askHost('launchApp', { exe, url, args, cwd, admin: Boolean(admin), name: title });
    // No answer counts as a failure; the host's own error text goes before the general one.
    toast(answer?.ok ? `Opening ${title}…` : answer?.error || `Couldn't open ${title}.`);
  } else if (url) {
    toast(`Opening ${title}…`);
    openLink(url);
  } else toast(NO_LOCATION);
}
