// The shop browser: any store, community or wiki page, inside the hub.

import { desktopCall } from '../core/desktop.ts';
import { byId } from '../core/ui/dom.ts';
import { shop } from './api.ts';
import { closeShopMenu, positionShopMenu, shopMenuOpen, startShopMenu } from './menu.ts';
import { layoutShopWebview, openCommunity, openShopUrl, openStorePage, pickShop, takePopup } from './pages.ts';
import { closeShopWindow, shopWindowOpen, watchShopWindow } from './shop-window.ts';
import { isShopKey } from './shops.ts';
import { showShopWebview } from './web-view.ts';

// Offered as the module loads, before startShop runs. showShopWebview and layoutShopWebview return
// early while there is no web view.
shop.offer({
  openStorePage,
  openCommunity,
  openShopUrl,
  shopMenuOpen,
  closeShopMenu,
  positionShopMenu,
  shopWindowOpen,
  closeShopWindow,
  showShopWebview,
  layoutShopWebview,
});

export function startShop() {
  startShopMenu();
  byId('shop-menu').addEventListener('click', event => {
    // A click may land on something inside an item, so the item is looked for upwards. Between
    // items the key is undefined, which isShopKey refuses.
    const key = (event.target as Element).closest<HTMLElement>('.shop-item')?.dataset.shop;
    if (isShopKey(key)) pickShop(key);
  });
  // Pop-ups load only into an existing view.
  desktopCall('onShopWebviewOpen', takePopup);
  watchShopWindow();
}
