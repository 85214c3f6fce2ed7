// What the shop browser shows: a store picked from the menu, or a page that another feature opened.
import { SERVICES } from '../../common/services.ts';
import { showView } from '../core/shell/views.ts';
import { ensureAudio } from '../core/sound/sounds.ts';
import { byId } from '../core/ui/dom.ts';
import { library } from '../library/api.ts';
import { closeShopMenu } from './menu.ts';
import { SHOPS, type ShopKey } from './shops.ts';
import { ensureShopWebview, isShopPageMissing, loadInShop, placeShopWebview } from './web-view.ts';

const COMMUNITY_TOP = '#1b2838';
const PLAIN_TOP = '#0a0b10';

/** The store whose site the view holds; picking it again keeps the page the user has browsed to. */
let currentShop: ShopKey | null = null;
let currentCommunityAppid: string | null = null;

const shopHttps = (url: string) => url.replace(/^http:\/\//i, 'https://');

/** Addresses come from news, wikis and strangers' pages: nothing but web pages may load here. */
const isWebPage = (url: string) => /^https:\/\//i.test(url);

export function layoutShopWebview() {
  if (currentCommunityAppid) placeShopWebview(COMMUNITY_TOP);
  else placeShopWebview(currentShop ? SHOPS[currentShop].top : PLAIN_TOP);
}

function openPage(url: string, communityAppid: string | null = null) {
  if (!isWebPage(url)) return;
  ensureAudio();
  currentCommunityAppid = communityAppid;
  currentShop = null;
  closeShopMenu();
  // The view must show before the web view is made. The detail window closes after the switch,
  // so that its music does not start again.
  showView('shop');
  library.ask.closeDetail();
  byId('btn-shop').classList.remove('on');
  ensureShopWebview();
  loadInShop(url);
  layoutShopWebview();
}

export function openStorePage(appid: number | string) {
  if (appid) openPage(`${SERVICES.steamStore}/app/${encodeURIComponent(appid)}/`);
}

export function openCommunity(appid: number | string) {
  if (appid) openPage(`${SERVICES.steamCommunity}/app/${encodeURIComponent(appid)}`, String(appid));
}

export const openShopUrl = (url: string) => openPage(shopHttps(url));

export function pickShop(key: ShopKey) {
  closeShopMenu();
  currentCommunityAppid = null;
  showView('shop');
  ensureShopWebview();
  if (key !== currentShop || isShopPageMissing()) {
    currentShop = key;
    loadInShop(SHOPS[key].home);
  }
  layoutShopWebview();
}

/** The host has refused a window that the shown page wanted; its page comes into the same view. */
export function takePopup(url: string) {
  const address = shopHttps(url);
  if (isWebPage(address)) loadInShop(address);
}
