// Gives apps without a location the one where the host found them.
import { askHost } from '../../core/desktop.ts';
import { APPS, setApps } from '../../core/stores/library.ts';

/** An app that opens a link keeps its link. */
export async function findAppPaths() {
  const answer = await askHost('detectAppPaths');
  if (!answer?.ok || !answer.paths) return;
  const { paths, args = {} } = answer;
  const found = APPS.filter(app => !app.exe && !app.url && Object.hasOwn(paths, app.title) && paths[app.title]);
  for (const app of found) {
    app.exe = paths[app.title];
    if (!app.args && args[app.title]) app.args = args[app.title];
  }
  if (found.length > 0) setApps([...APPS]);
}
