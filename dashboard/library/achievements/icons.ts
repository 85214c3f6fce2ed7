// Achievement icons. Steam keeps them on several servers, and none of them has all.
import { SERVICES } from '../../../common/services.ts';
import { el } from '../../core/ui/dom.ts';

const [assets, assetsElsewhere, classic, legacy, oldest] = SERVICES.achievementIconServers;

/** Where the icons of an app lie, in the order in which the servers are tried. */
const ACH_ICON_HOSTS = [
  `https://${assets}/community_assets/images/apps/`,
  `https://${assetsElsewhere}/community_assets/images/apps/`,
  `https://${classic}/steamcommunity/public/images/apps/`,
  `https://${legacy}/steamcommunity/public/images/apps/`,
  `https://${oldest}/steamcommunity/public/images/apps/`,
];

/** What an icon's address names, and the server to begin with; without a file there is no other place to look. */
function achIconParts(url: string, appid: number) {
  const [, ownAppid, file = ''] = /\/apps\/(\d+)\/([^/?#]+\.(?:jpe?g|png))(?=$|[/?#])/i.exec(url) ?? [];
  const server = Math.max(
    0,
    ACH_ICON_HOSTS.findIndex(base => url.startsWith(base)),
  );
  return { appid: ownAppid ?? String(appid), file, server };
}

const trophy = () => el('span', { className: 'ach-none', 'aria-hidden': 'true' }, '🏆');

/** The trophy stands in where no server has the icon. */
export function achIcon(url: string, appid: number): HTMLElement {
  if (!url) return trophy();
  const parts = achIconParts(url, appid);
  const image = el('img', { alt: '' });
  image.addEventListener('error', () => {
    parts.server += 1;
    const base = parts.file && ACH_ICON_HOSTS[parts.server];
    if (base) image.src = `${base}${parts.appid}/${parts.file}`;
    else image.replaceWith(trophy());
  });
  image.src = url;
  return image;
}
