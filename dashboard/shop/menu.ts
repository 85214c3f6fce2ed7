// The menu of stores below the shop button.
import { createBarMenu } from '../core/ui/bar-menu.ts';
import { intake } from '../intake/api.ts';

export const {
  isOpen: shopMenuOpen,
  position: positionShopMenu,
  close: closeShopMenu,
  start: startShopMenu,
} = createBarMenu({ menuId: 'shop-menu', buttonId: 'btn-shop', onOpen: () => intake.ask.closeLauncherMenu() });
