// What the rest of the page may ask of the shop browser: the store menu and the web view under the top bar.
import { feature } from '../core/feature.ts';

export const shop = feature<{
  openStorePage(appid: number | string): void;
  openCommunity(appid: number): void;
  openShopUrl(url: string): void;

  shopMenuOpen(): boolean;
  closeShopMenu(): void;
  positionShopMenu(): void;

  /** Whether a payment or sign-in of a shop waits in a window above the hub. */
  shopWindowOpen(): boolean;
  closeShopWindow(): void;

  /** Shows or hides the web view; hidden, it keeps its page, size and history. */
  showShopWebview(visible: boolean): void;
  layoutShopWebview(): void;
}>('shop');
