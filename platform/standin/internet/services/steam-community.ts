// Steam's community: hubs of games, profiles, announcements.
import { GAMES, gameByAppid } from '../../catalog.ts';
import { announcementsOf } from '../announcements.ts';
import { escaped, type Service } from '../answers.ts';
import { heroOf, offers, page, type SiteLook } from '../pages.ts';

/**
 * Draws the community's pages: a hub with announcements for each game, a simple profile for any
 * name, and a front page of popular hubs. The first two parts of the path decide which one is
 * drawn.
 */
const COMMUNITY: SiteLook = {
  name: 'Steam Community',
  home: 'https://steamcommunity.com',
  top: '#171a21',
  tint: '#66c0f4',
  back: '#1b2838',
  links: { Store: 'https://store.steampowered.com/', Discussions: '/discussions/', Workshop: '/workshop/' },
};

/**
 * Blank lines divide the paragraphs, and each is escaped before it gets its tags, so markup within
 * a post shows up as plain text.
 */
const paragraphs = (text: string) =>
  text
    .split('\n\n')
    .map(part => `<p>${escaped(part)}</p>`)
    .join('');

export const steamCommunity: Service = {
  hosts: ['steamcommunity.com'],
  answer({ url }) {
    // The path starts with a slash, so the first part is empty: /app/9100070 gives "app" and
    // "9100070".
    const [, kind, id = ''] = url.pathname.split('/');
    const game = gameByAppid(id);
    if (game && (kind === 'app' || kind === 'games')) {
      const news = announcementsOf(game.key).map(({ title, text }) => `<h2>${escaped(title)}</h2>${paragraphs(text)}`);
      const body = `<main><h1>${escaped(game.name)}</h1><img src="${heroOf(game)}" alt="">${news.join('')}</main>`;
      return page(COMMUNITY, `Steam Community :: ${game.name}`, body);
    }
    if (kind === 'id' || kind === 'profiles') {
      // Nobody is looked up: the name comes straight from the address. It is decoded first and
      // escaped afterwards, so encoded markup cannot slip into the page.
      const body = `<main><h1>${escaped(decodeURIComponent(id))}</h1><p>Level 47 · 14 games</p></main>`;
      return page(COMMUNITY, `Steam Community :: ${decodeURIComponent(id)}`, body);
    }
    if (url.pathname !== '/') return null;
    const hubs = GAMES.slice(0, 12).map(found => ({ game: found, href: `/app/${found.appid}` }));
    return page(COMMUNITY, 'Steam Community', offers('Popular hubs', hubs));
  },
};
