// What's New and Deals with their largest lists, and how many requests a sweep over a large library makes.
// The times are processor time of the page's main thread, so that a busy machine changes them little.
import { libraryOf } from '../../tests/library.ts';
import { costOf, measuredPage } from './library-view.ts';

const GAMES = 3000;
const WISHES = 1000;
const SALES = 200;

/** Every game has four long patch notes. */
function host() {
  const c = '[p]- A [b]change[/b] that takes a line to tell. [/p]'.repeat(500);
  const asked = { count: 0 };
  Object.assign(window, { asked });
  return {
    isDesktop: true,
    async fetchNews(appid: number) {
      asked.count += 1;
      return {
        ok: true,
        items: [1, 2, 3, 4].map(d => ({ t: `Patch ${d}`, u: `${appid}/${d}`, d, s: '', c, img: '' })),
      };
    },
  };
}

function savedDeals() {
  const offers = (count: number, from: number) =>
    Array.from({ length: count }, (_, at) => ({
      appid: `${from + at}`,
      name: `Deal ${at}`,
      discount: 1 + (at % 90),
      initial: 5999,
      final: 999 + at,
    }));
  const wishlist = offers(WISHES, 50_000);
  const prices = Object.fromEntries(wishlist.map(offer => [offer.appid, offer]));
  return { at: Date.now(), wishlist, prices, specials: offers(SALES, 70_000) };
}

export async function report(): Promise<[string, string][]> {
  const storage = { ...libraryOf(GAMES), 'zolvarin-pins-v1': [], 'zolvarin-deals-cache-v3': savedDeals() };
  const { page, close, session } = await measuredPage({ storage, desktop: host });
  await page.waitForFunction(`localStorage['zolvarin-wn-feed-v1']`, { polling: 200, timeout: 120_000 });
  const requests = await page.evaluate('asked.count');
  const clickCost = async (selector: string) =>
    `${(await costOf(page, session, `document.querySelector('${selector}').click()`)).toFixed(0)} ms`;
  const rows: [string, string][] = [
    [`news requests of a sweep over ${GAMES} games (48 are allowed)`, String(requests)],
    ['open What’s New with 60 long announcements', await clickCost('#tab-whatsnew')],
    ['open one of them', await clickCost('.wn-card')],
    ['close it', await clickCost('#news-close')],
    [`open Deals with ${WISHES + SALES} rows`, await clickCost('#shop-deals-btn')],
  ];
  await close();
  return rows;
}
