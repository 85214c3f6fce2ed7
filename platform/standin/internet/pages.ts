// How made-up web sites look: shops with a lead game and rows of offers, and plain reading pages.
import type { MadeUpGame } from '../catalog.ts';
import { type Answer, escaped, html } from './answers.ts';
import { assetUrl } from './steam-files.ts';

/**
 * The colours `--top`, `--tint` and `--back` are not set here: `page` writes them in front of this
 * text from the look of the site. Rules below `main` serve the reading pages, those for `.lead`
 * and `.row` the shops.
 */
const STYLE = `
  * { box-sizing: border-box; margin: 0 }
  body { font: 500 17px/1.45 system-ui, 'Segoe UI', Roboto, sans-serif; color: #e9edf0; background: var(--back); overflow-x: hidden }
  a { color: inherit; text-decoration: none }
  header { display: flex; align-items: center; gap: 36px; height: 84px; padding: 0 6%; background: var(--top) }
  header b { font-size: 27px; font-weight: 800; letter-spacing: -.03em; color: var(--tint) }
  nav { display: flex; gap: 28px; flex: 1; color: #aab4bd; font-weight: 600 }
  nav a:hover { color: #fff }
  form input { width: 250px; padding: 11px 18px; border: 0; border-radius: 8px; font: inherit; color: #fff; background: #ffffff14 }
  .button { display: inline-block; padding: 12px 24px; border: 0; border-radius: 8px; font: 700 17px system-ui, sans-serif; color: #0b0d12; background: var(--tint); cursor: pointer }
  .lead { position: relative; display: block; height: 520px; margin: 24px 6% 0; border-radius: 18px; overflow: hidden }
  .lead > img { width: 100%; height: 100%; object-fit: cover; object-position: 70% 40% }
  .lead div { position: absolute; inset: 0; display: flex; flex-direction: column; justify-content: flex-end; align-items: flex-start; gap: 22px; padding: 52px 56px; background: linear-gradient(90deg, #0a0b10dd, #0a0b1033 56%, transparent) }
  .lead .logo { width: 430px; max-height: 220px; object-fit: contain; object-position: left }
  .lead p { width: 460px; font-size: 19px; color: #d5dce1 }
  h1, h2 { margin: 40px 6% 18px; font-size: 27px; letter-spacing: -.02em }
  .row { display: grid; grid-template-columns: repeat(auto-fill, minmax(270px, 1fr)); gap: 20px; margin: 0 6% 80px }
  .row a { border-radius: 12px; overflow: hidden; background: #ffffff0d; transition: background .2s }
  .row a:hover { background: #ffffff1f }
  .row img { display: block; width: 100%; aspect-ratio: 1.9; object-fit: cover; object-position: 72% 40% }
  .row h3 { padding: 14px 16px 4px; font-size: 18px }
  .price { display: flex; align-items: center; gap: 10px; padding: 0 16px 16px; font-weight: 650 }
  .lead .price { padding: 0; font-size: 22px }
  s { font-weight: 500; color: #9aa5ae }
  .off { padding: 2px 9px; border-radius: 6px; font-weight: 800; color: #0b0d12; background: var(--tint) }
  main { width: 88%; max-width: 980px; margin: 40px auto 90px; font-size: 18px }
  main h1, main h2 { margin: 34px 0 14px }
  main p { margin: 0 0 16px; color: #c9d1d8 }
  main img { max-width: 100%; border-radius: 14px }
`;

/**
 * `page` escapes the name and the labels of the links. Colours and addresses go into the page as
 * they are, so they must already fit into CSS and into a quoted attribute.
 */
export interface SiteLook {
  name: string;
  /** Where it lives, without a slash at the end. */
  home: string;
  /** Colour of the header, of buttons, and of the page. */
  top: string;
  /**
   * Buttons and discount badges put nearly black text on this colour, so it has to be a light one.
   */
  tint: string;
  back: string;
  /**
   * Label to address. Left out, there is one link, "Store"; an empty object gives a header without
   * links.
   */
  links?: Record<string, string>;
}

/**
 * One wide picture serves both the lead and the small cards; the style sheet crops it for each.
 */
export const heroOf = (game: MadeUpGame) => assetUrl(game, 'library_hero.jpg');
const logoOf = (game: MadeUpGame) => assetUrl(game, 'logo.png');

/**
 * 1999 becomes "$19.99", and 0 becomes "Free" instead of "$0.00".
 */
export const dollars = (cents: number) => (cents ? `$${(cents / 100).toFixed(2)}` : 'Free');
/**
 * In whole cents, rounded down: 1999 at 33 percent off is 1339.33, so 1339. A discount of 100
 * gives 0, which `dollars` shows as "Free".
 */
export const finalPrice = ({ price, discount }: MadeUpGame) => Math.floor((price * (100 - discount)) / 100);

/**
 * The badge and the crossed-out old price appear only when there is a discount.
 */
const priceTag = (game: MadeUpGame) =>
  `<span class="price">${game.discount ? `<span class="off">−${game.discount}%</span><s>${dollars(game.price)}</s>` : ''}${dollars(finalPrice(game))}</span>`;

/**
 * The title is escaped here, but `body` is taken as finished markup: whoever builds it escapes its
 * texts. The status is 200; for another one, spread the result and set `status` over it, as the
 * bank does.
 */
export function page(look: SiteLook, title: string, body: string): Answer {
  const { links = { Store: '/' } } = look;
  return html(`<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escaped(title)}</title>
<style>:root { --top: ${look.top}; --tint: ${look.tint}; --back: ${look.back} }${STYLE}</style>
</head>
<body>
<header><a href="${look.home}/"><b>${escaped(look.name)}</b></a><nav>${Object.entries(links)
    .map(([label, href]) => `<a href="${href}">${escaped(label)}</a>`)
    .join(
      '',
    )}</nav><form action="${look.home}/search"><input name="term" placeholder="Search" aria-label="Search"></form></header>
${body}
</body>
</html>`);
}

export interface Offer {
  game: MadeUpGame;
  href: string;
}

/**
 * An empty list still gives the heading, with an empty row below it. The pictures have an empty
 * `alt` because the name follows as text.
 */
export const offers = (title: string, list: readonly Offer[]) =>
  `<h2>${escaped(title)}</h2><section class="row">${list
    .map(
      ({ game, href }) =>
        `<a href="${href}"><img src="${heroOf(game)}" alt=""><h3>${escaped(game.name)}</h3>${priceTag(game)}</a>`,
    )
    .join('')}</section>`;

/**
 * The whole lead is one link, so the button is only a styled `span`: a real button may not stand
 * inside a link. The name of the game appears only as the `alt` of its logo.
 */
export const lead = ({ game, href }: Offer, action = 'Add to basket') =>
  `<a class="lead" href="${href}"><img src="${heroOf(game)}" alt=""><div><img class="logo" src="${logoOf(game)}" alt="${escaped(game.name)}"><p>${escaped(game.about)}</p>${priceTag(game)}<span class="button">${action}</span></div></a>`;
