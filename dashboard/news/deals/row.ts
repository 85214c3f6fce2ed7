// One row of the Deals lists, with the star that watches its game.
import { ensureAudio } from '../../core/sound/sounds.ts';
import { el } from '../../core/ui/dom.ts';
import { icon } from '../../core/ui/icons.ts';
import { onActivate } from '../../core/ui/press.ts';
import { shop } from '../../shop/api.ts';
import { addDealPicture, dealTitle } from './row-art.ts';
import { type DealRow, dealPrice } from './rows.ts';
import { dealsWatch, toggleWatched } from './watch.ts';

const SOURCES = { wishlist: 'From your wishlist', store: 'On sale on Steam' };

function priceBlock(deal: DealRow) {
  const { discount, final, initial } = dealPrice(deal);
  // An unknown price shows as a dash. A giveaway with no initial price shows "Free" alone, without
  // "-100%".
  const block = el('span', { className: 'd-price' }, el('span', { className: 'd-final' }, final || '—'));
  if (final && initial && discount > 0) {
    block.append(
      ' ',
      el('s', { className: 'd-initial' }, initial),
      el('br'),
      el('span', { className: 'd-off' }, `-${discount}%`),
    );
  }
  return block;
}

function paintStar(star: HTMLElement) {
  // Reads the game from the element itself, so any star in the document can be repainted without
  // its deal at hand.
  const { appid = '', name } = star.dataset;
  const isOn = dealsWatch.has(appid);
  star.classList.toggle('on', isOn);
  star.ariaLabel = `${isOn ? 'Stop watching' : 'Watch'} ${name || 'this game'} for price drops`;
  star.title = isOn ? 'Watching — click to stop' : 'Watch for price drops';
}

function watchStar({ appid, name }: DealRow, watchChanged: () => void) {
  const star = el('button', { className: 'deal-watch', 'data-appid': appid, 'data-name': name }, icon('star'));
  star.dataset.focus = `star ${appid}`;
  star.addEventListener('click', event => {
    // The star sits inside the row, whose own activation opens the store page.
    event.stopPropagation();
    // The set must change before the stars are painted, since paintStar reads it. The caller hears
    // of it last, when both agree.
    toggleWatched(appid);
    // A game may stand in both lists.
    document.querySelectorAll<HTMLElement>(`.deal-watch[data-appid="${CSS.escape(appid)}"]`).forEach(paintStar);
    watchChanged();
  });
  paintStar(star);
  return star;
}

/**
 * The caller must put the row into the document before it awaits anything: the picture's first
 * step resumes in a microtask and gives up when its image is not connected.
 */
export function buildDealRow(deal: DealRow, watchChanged: () => void) {
  const row = el(
    'div',
    { className: 'deal-row glass', role: 'link', tabIndex: 0, 'data-focus': `row ${deal.appid}` },
    el(
      'span',
      { className: 'd-info' },
      el('b', { className: 'd-title' }, dealTitle(deal)),
      el('span', { className: 'd-sub' }, SOURCES[deal.source]),
    ),
    priceBlock(deal),
    watchStar(deal, watchChanged),
  );
  // Comes after the row is built, yet the picture stands first, because it is prepended.
  addDealPicture(row, deal);
  onActivate(row, () => {
    ensureAudio();
    shop.ask.openStorePage(deal.appid);
  });
  return row;
}
