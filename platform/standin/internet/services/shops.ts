// The other shops, each with its own colours and its own pick of the week.
import { GAMES, type MadeUpGame } from '../../catalog.ts';
import { type Answer, escaped, type Service } from '../answers.ts';
import { dollars, finalPrice, heroOf, lead, offers, page, type SiteLook } from '../pages.ts';
import { BANK } from './bank.ts';

/**
 * Serves five shops from one set of pages: a front page, a page for each game and a checkout. The
 * host picks the shop, and its place in this record also decides which games it shows first, so a
 * new entry put in the middle changes the front pages of those after it. A purchase runs from the
 * game page to the checkout, then to the bank in a second window, whose message back replaces the
 * checkout's content.
 */
const SHOPS: Record<string, SiteLook> = {
  'epicgames.com': {
    name: 'Epic Games Store',
    home: 'https://store.epicgames.com',
    top: '#121212',
    tint: '#ffffff',
    back: '#101014',
  },
  'gog.com': { name: 'GOG', home: 'https://www.gog.com', top: '#1b1b1b', tint: '#c079ff', back: '#212024' },
  'ubisoft.com': {
    name: 'Ubisoft',
    home: 'https://store.ubisoft.com',
    top: '#121212',
    tint: '#8ec9ff',
    back: '#0e1116',
  },
  'ea.com': { name: 'EA', home: 'https://www.ea.com', top: '#161616', tint: '#ff6b6b', back: '#141216' },
  'xbox.com': { name: 'Xbox', home: 'https://www.xbox.com', top: '#0a0a0a', tint: '#6fd06f', back: '#0d110d' },
};

/**
 * The button's address has no host, so the buyer stays at the shop where the game was opened.
 */
const gamePage = (shop: SiteLook, game: MadeUpGame): Answer =>
  page(
    shop,
    `${game.name} | ${shop.name}`,
    `<main><h1>${escaped(game.name)}</h1><img src="${heroOf(game)}" alt=""><p></p><p>${escaped(game.about)}</p>
<p><a class="button" href="/checkout?game=${game.key}">Buy for ${dollars(finalPrice(game))}</a></p></main>`,
  );

/** Pays by card: its bank asks for the user's word in a window of its own, while this page waits. */
const checkout = (shop: SiteLook, game: string): Answer =>
  page(
    shop,
    `Checkout | ${shop.name}`,
    `<main id="checkout"><h1>Checkout</h1><p>Visa, ending in 4242</p>
<form action="${BANK}/confirm" method="post" target="confirm" onsubmit="window.open('', 'confirm', 'width=420,height=600')">
<input type="hidden" name="payment" value="${escaped(game)}"><button class="button">Pay now</button></form></main>
<script>addEventListener('message', ({ origin, data }) => {
  if (origin === '${BANK}') document.getElementById('checkout').innerHTML = '<h1>' + (data === 'paid' ? 'Thank you' : 'Not paid') + '</h1>'
})</script>`,
  );

export const shops: Service = {
  hosts: Object.keys(SHOPS),
  answer({ url }) {
    // Compares the end of the name, so store.epicgames.com finds epicgames.com. No match gives -1,
    // which leaves shop undefined and the address unanswered.
    const position = Object.keys(SHOPS).findIndex(host => url.hostname.endsWith(host));
    const shop = Object.values(SHOPS)[position];
    if (!shop) return null;
    // Only the end of the path counts, so the links made below work, and so do longer paths that
    // close with the same two parts.
    const asked = GAMES.find(({ key }) => url.pathname.endsWith(`/game/${key}`));
    if (asked) return gamePage(shop, asked);
    // The game's key goes along as the payment's name. The form posts into the window called
    // "confirm" that its submit handler has just opened, and the page listens only to messages
    // from the bank's origin.
    if (url.pathname === '/checkout') return checkout(shop, url.searchParams.get('game') ?? '');
    // Every shop opens with another game.
    const list = [...GAMES.slice(14 + 2 * position), ...GAMES.slice(0, 14 + 2 * position)].slice(0, 12);
    // The list is turned, not cut: the first shop starts at index 14, the second at 16, the fifth
    // at 22, and the games skipped follow at the end. Twelve remain, one as the lead and eleven as
    // offers.
    const [top, ...more] = list.map(game => ({ game, href: `${shop.home}/game/${game.key}` }));
    const body = `${top ? lead(top) : ''}${offers('This week', more)}`;
    return page(shop, shop.name, body);
  },
};
