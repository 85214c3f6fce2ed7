// The stores of the shop menu, by the key that their menu items carry.
import { SERVICES } from '../../common/services.ts';

/** `top` continues the colour of the store's own header up behind the top bar. */
export const SHOPS = {
  steam: { home: SERVICES.steamStore, top: '#171d29' },
  epic: { home: SERVICES.epicStore, top: '#121212' },
  xbox: { home: SERVICES.xbox, top: '#0a0a0a' },
  ubisoft: { home: SERVICES.ubisoftStore, top: '#121212' },
  ea: { home: SERVICES.ea, top: '#161616' },
  gog: { home: SERVICES.gog, top: '#1b1b1b' },
};

export type ShopKey = keyof typeof SHOPS;

export const isShopKey = (key: string | undefined): key is ShopKey => Object.hasOwn(SHOPS, key ?? '');
