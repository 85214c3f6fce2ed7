// Steam's store: search, facts and prices for programs, pages for people.
import { GAMES, gameByAppid, type MadeUpGame } from '../../catalog.ts';
import { type Answer, escaped, json, type Service } from '../answers.ts';
import { isOneTooMany } from '../limits.ts';
import { dollars, finalPrice, heroOf, lead, type Offer, offers, page, type SiteLook } from '../pages.ts';
import { assetUrl, spotlightUrl } from '../steam-files.ts';
import { trailerOf } from './steam-trailers.ts';

const STORE: SiteLook = {
  name: 'Steam',
  home: 'https://store.steampowered.com',
  top: '#171d29',
  tint: '#66c0f4',
  back: '#1b2838',
  links: { Store: '/', Specials: '/search/?specials=1', Community: 'https://steamcommunity.com/' },
};

/**
 * The file is named without its ending. The address closes with a query, so a reader cannot take
 * ".jpg" to be its end.
 */
const headerOf = (game: MadeUpGame, file = 'header') => `${assetUrl(game, `${file}.jpg`)}?t=1760000000`;

/**
 * Worked out once on loading, in the catalogue's order. Search rows, featured categories and the
 * front page share this list, so none of them may reorder it in place.
 */
const onSale = GAMES.filter(({ discount }) => discount);

/**
 * Without a discount the formatted first price is empty, while the plain number is still there and
 * equals the final one.
 */
const priceOf = (game: MadeUpGame) => ({
  currency: 'USD',
  initial: game.price,
  final: finalPrice(game),
  discount_percent: game.discount,
  initial_formatted: game.discount ? dollars(game.price) : '',
  final_formatted: dollars(finalPrice(game)),
});

/**
 * A game without a trailer gives an empty list, so the movies fact is present either way.
 */
function moviesOf(game: MadeUpGame) {
  const trailer = trailerOf(game);
  return trailer
    ? [{ id: trailer.id, name: trailer.name, thumbnail: heroOf(game), hls_h264: trailer.url, highlight: true }]
    : [];
}

/**
 * Of a free game the price of 0 spreads to nothing, so price_overview is missing instead of
 * showing zero. The filter in details relies on this: asking a free game for its price alone finds
 * no facts.
 */
function factsOf(game: MadeUpGame) {
  return {
    type: 'game',
    name: game.name,
    steam_appid: game.appid,
    required_age: 0,
    is_free: game.price === 0,
    short_description: game.about,
    header_image: headerOf(game),
    capsule_image: headerOf(game, 'capsule_231x87'),
    developers: [game.studio],
    publishers: [game.studio],
    ...(game.price && { price_overview: priceOf(game) }),
    platforms: { windows: true, mac: false, linux: false },
    genres: [{ id: '1', description: game.genre }],
    movies: moviesOf(game),
    release_date: { coming_soon: false, date: `Mar 14, ${game.year}` },
    background: headerOf(game, 'page_bg_generated_v6b'),
  };
}

const DETAILS_LIMIT = { requests: 200, withinMs: 5 * 60_000 };
/** The store answers for a few apps under the id of one of their add-ons. */
const KEYED_BY_ANOTHER = 9_100_040;

function details(query: URLSearchParams, askedAt: number[]): Answer {
  // Comes before the query is read, so requests that will be refused as malformed are put to the
  // limit too.
  if (isOneTooMany(askedAt, DETAILS_LIMIT)) return json(null, 429);
  const appids = (query.get('appids') ?? '').split(',');
  // The filter must be this one word. Two appids with "price_overview,genres" are refused with
  // 400, while a single appid may ask for any mix of facts.
  const isPrices = query.get('filters') === 'price_overview';
  if (appids.length > 1 && !isPrices) return json(null, 400);
  const filters = query.get('filters')?.split(',');
  // One row for each appid asked. An unknown one still gets its row, with success false, and does
  // not spoil the others.
  const rows = appids.map(appid => {
    const game = gameByAppid(appid);
    if (!game) return [appid, { success: false }];
    // Without filters the whole set passes; with them only the named facts do, and a name that
    // does not exist is ignored.
    const facts = Object.entries(factsOf(game)).filter(([name]) => !filters || filters.includes(name));
    // Without the asked fact the store answers an empty list.
    const key = game.appid === KEYED_BY_ANOTHER && !filters ? game.appid + 1 : appid;
    // The key is mostly the appid as asked. An unfiltered request for 9100040 is answered under
    // 9100041, though steam_appid in the data still says 9100040, so a reader cannot count on
    // finding its own key.
    return [key, { success: true, data: facts.length ? Object.fromEntries(facts) : [] }];
  });
  return json(Object.fromEntries(rows));
}

/** After what is meant comes what is merely similar, and for an unknown name only that. */
function search(term: string): Answer {
  // Cuts at whatever is no letter, digit or underscore: "Orrery-Drift!" gives "orrery" and
  // "drift". Empty pieces must go, since every name contains the empty string and the search would
  // find all games.
  const words = term.toLowerCase().split(/\W+/).filter(Boolean);
  // Counts the words found anywhere in the name, even inside a longer word.
  const sharedBy = ({ name }: MadeUpGame) => words.filter(word => name.toLowerCase().includes(word)).length;
  // A count of 0 drops the game. For "orrery drift" a name with both words scores 2 and stands
  // before one that has only "drift". Equal scores keep the catalogue's order, and sorting touches
  // only the filtered copy.
  const found = GAMES.filter(sharedBy).sort((one, other) => sharedBy(other) - sharedBy(one));
  const items = found.map(game => ({
    type: 'app',
    name: game.name,
    id: game.appid,
    price: { currency: 'USD', initial: game.price, final: finalPrice(game) },
    tiny_image: headerOf(game, 'capsule_231x87'),
    metascore: '',
    platforms: { windows: true, mac: false, linux: false },
    streamingvideo: false,
  }));
  return json({ total: items.length, items });
}

/**
 * Gives one stretch of the sale as HTML inside JSON. With 12 games on sale, start 10 and count 50
 * give two rows.
 */
function saleRows(start: number, count: number): Answer {
  const rows = onSale.slice(start, start + count).map(
    game => `<a href="${STORE.home}/app/${game.appid}/" data-ds-appid="${game.appid}" class="search_result_row">
  <div class="search_capsule"><img src="${headerOf(game, 'capsule_231x87')}"></div>
  <span class="title">${escaped(game.name)}</span>
  <div class="discount_block" data-price-final="${finalPrice(game)}" data-bundlediscount="0" data-discount="${game.discount}">
    <div class="discount_pct">-${game.discount}%</div><div class="discount_original_price">${dollars(game.price)}</div>
    <div class="discount_final_price">${dollars(finalPrice(game))}</div>
  </div>
</a>`,
  );
  // The total is that of the whole sale, not of this stretch, so a reader knows when to stop. A
  // start beyond the end gives empty HTML and the same total.
  return json({ success: 1, results_html: rows.join('\n'), total_count: onSale.length, start });
}

/**
 * Discounted is fixed to true because the games passed in come from onSale.
 */
const categoryItem = (game: MadeUpGame) => ({
  id: game.appid,
  type: 0,
  name: game.name,
  discounted: true,
  discount_percent: game.discount,
  original_price: game.price,
  final_price: finalPrice(game),
  currency: 'USD',
  large_capsule_image: headerOf(game, 'capsule_616x353'),
  header_image: headerOf(game),
});

function featured(): Answer {
  // Games whose final price is 0 are left out here. The largest discount becomes the daily deal,
  // and the rest follow in falling order.
  const [daily, ...others] = onSale.filter(finalPrice).toSorted((a, b) => b.discount - a.discount);
  // At most six spotlights, each under its index as key. The fifth links to a sale page instead of
  // a game, so its address holds no appid to read.
  const spotlights = others.slice(0, 6).map((game, index) => [
    index,
    {
      id: 'cat_spotlight',
      name: 'Spotlights',
      items: [
        {
          name: index % 2 ? 'Midweek Deal' : 'Winter Sale',
          header_image: spotlightUrl(game),
          body: `Save ${game.discount}% until Sunday.`,
          url: index === 4 ? `${STORE.home}/sale/winter` : `${STORE.home}/app/${game.appid}/`,
        },
      ],
    },
  ]);
  // With three spotlights their keys are 0, 1 and 2, and the daily deal gets 3. A reader should
  // therefore find it by its id, not by a fixed key. The specials come straight from onSale, in
  // the catalogue's order.
  return json({
    ...Object.fromEntries(spotlights),
    // The daily deal follows however many spotlights there are today.
    [spotlights.length]: { id: 'cat_dailydeal', name: 'Daily Deal', items: daily ? [categoryItem(daily)] : [] },
    specials: { id: 'cat_specials', name: 'Specials', items: onSale.slice(0, 10).map(categoryItem) },
    status: 1,
  });
}

const offer = (game: MadeUpGame): Offer => ({ game, href: `${STORE.home}/app/${game.appid}/` });

/**
 * The demo's install link carries the appid plus one, so that number is not the game's own.
 * Similar games share the genre or the studio; the game itself is left out by identity, which
 * needs the very object from the catalogue.
 */
function gamePage(game: MadeUpGame): Answer {
  const facts = [game.genre, game.studio, game.year].join(' · ');
  return page(
    STORE,
    `${game.name} on Steam`,
    `<main><h1>${escaped(game.name)}</h1><img src="${heroOf(game)}" alt=""><p></p><p>${escaped(game.about)}</p>
<p>${escaped(facts)}</p><p><a class="button" href="/cart/">Buy for ${dollars(finalPrice(game))}</a>
<a class="button" href="steam://install/${game.appid + 1}">Download demo</a></p>
<p><a href="https://steamcommunity.com/app/${game.appid}" target="_blank">Visit the community hub</a></p></main>
${offers('More like this', GAMES.filter(other => other !== game && (other.genre === game.genre || other.studio === game.studio)).map(offer))}`,
  );
}

/** When app details were asked for: each pretend internet has its own limit. */
const detailsAskedAt = (): number[] => [];

export const steamStore: Service = {
  hosts: ['store.steampowered.com'],
  answer({ url, remembered }) {
    const { pathname, searchParams } = url;
    if (pathname === '/api/storesearch/') return search(searchParams.get('term') ?? '');
    // The time list comes from remembered, so the limit holds across requests; a fresh list for
    // each would never fill up.
    if (pathname.startsWith('/api/appdetails')) return details(searchParams, remembered(detailsAskedAt));
    if (pathname.startsWith('/api/featuredcategories')) return featured();
    if (pathname.startsWith('/search/results')) {
      // A missing start becomes 0. A missing count also becomes 0, and then 50 takes its place.
      return saleRows(Number(searchParams.get('start')), Number(searchParams.get('count')) || 50);
    }
    // Only the digits count, so a name behind them in the address makes no difference.
    const [, appid] = /^\/app\/(\d+)/.exec(pathname) ?? [];
    const game = appid && gameByAppid(appid);
    // An unknown appid is no error: it falls through to the front page, as do other paths not
    // handled above.
    if (game) return gamePage(game);
    // The lead is the first game on sale in the catalogue's order, not the one with the largest
    // discount. With nothing on sale the lead is left out.
    const [top, ...more] = onSale;
    return page(
      STORE,
      'Welcome to Steam',
      `${top ? lead(offer(top)) : ''}${offers('Winter sale, ending Sunday', more.map(offer))}`,
    );
  },
};
