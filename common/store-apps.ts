// Apps of the Microsoft Store. Windows opens one by a link, and keeps its program where every update moves it.
import { normWinPath } from './paths.ts';

/** What opens an app, by its id in the Start menu, "name_publisher!app". */
export const storeLink = (appId: string) => `shell:AppsFolder\\${appId}`;

/**
 * The package that such a link or a program's path belongs to, as "name_publisher" in lower case; "" for all others.
 * A path has the version between the two: "…\WindowsApps\name_1.0.0.0_x64__publisher\…".
 */
export function storePackage(target: string | undefined): string {
  const path = normWinPath(target);
  const link = /^shell:appsfolder\\([^\\!]+)!/.exec(path);
  if (link) return link[1] ?? '';
  const [, name, publisher] = /\\windowsapps\\([^\\_]+)_[^\\]*_([^\\_]+)(?:\\|$)/.exec(path) ?? [];
  return name ? `${name}_${publisher}` : '';
}
