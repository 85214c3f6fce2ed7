// Steam still lists achievement icons under paths that none of its image hosts serve any more.
import { trimmed } from '../../common/records.ts';
import { SERVICES } from '../../common/services.ts';
import { isWebAddress } from '../../common/urls.ts';

/** The icon's address where it is served, whatever form it arrives in; "" for none. */
export function normalizeAchIcon(icon: string | null | undefined, appid: number | string): string {
  const text = trimmed(icon);
  if (!text) return '';
  const served = (app: number | string, file: string) =>
    `${SERVICES.steamAssets}/community_assets/images/apps/${app}/${file}`;

  const [, ownAppid = '', file] = /\/apps\/(\d+)\/([^/?#]+\.(?:jpe?g|png))/i.exec(text) ?? [];
  if (file) return served(ownAppid, file);
  if (!isWebAddress(text)) return served(appid, /\.(jpe?g|png)$/i.test(text) ? text : `${text}.jpg`);
  return text.replace(/^http:/i, 'https:');
}
