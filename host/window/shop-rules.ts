// What the pages in the shop browser may do beyond its view. A shop is paid in windows of its own and starts the
// games bought there; wikis, articles and whatever else the view shows do neither.
import { ADBLOCK_PAGE_ALLOW } from '../../common/services.ts';
import { hostOf, isInDomain } from '../../common/urls.ts';
import type { GuestViews } from '../../platform/platform.ts';

/** The sites on which the links of each scheme work. */
const SHOP_PROGRAMS: Record<string, string[]> = {
  'steam:': ['steampowered.com', 'steamcommunity.com'],
  'com.epicgames.launcher:': ['epicgames.com'],
  'ms-windows-store:': ['xbox.com'],
  'msxbox:': ['xbox.com'],
};

const schemeOf = (link: string) => /^[^:]*:/.exec(link)?.[0].toLowerCase() ?? '';

const isOn = (domains: string[], pageUrl: string) =>
  pageUrl.startsWith('https:') && domains.some(domain => isInDomain(hostOf(pageUrl), domain));

/** Whatever this page opens belongs to the payment, which must not be left. */
const isSteamCheckout = (pageUrl: string) =>
  /^https:\/\/(checkout\.steampowered\.com|store\.steampowered\.com\/checkout)\//.test(pageUrl);

export const SHOP_RULES: Pick<GuestViews, 'mayOpenWindow' | 'mayStartProgram'> = {
  mayOpenWindow({ pageUrl, url, isDialog, hasForm }) {
    const isWaitedFor = isDialog || hasForm || !url || url === 'about:blank';
    return isOn(ADBLOCK_PAGE_ALLOW, pageUrl) && (isWaitedFor || isSteamCheckout(pageUrl));
  },
  mayStartProgram: (link, pageUrl) => isOn(SHOP_PROGRAMS[schemeOf(link)] ?? [], pageUrl),
};
