// Community wikis with their advertising, and Wikipedia for some of the games that have none.
import { GAMES, type MadeUpGame } from '../../catalog.ts';
import { escaped, json, type Service } from '../answers.ts';
import { heroOf, page, type SiteLook } from '../pages.ts';
import { AD_HOSTS } from './ads.ts';

const slugOf = ({ name }: MadeUpGame) => name.toLowerCase().replace(/[^a-z0-9]/g, '');

/** Where each game's readers meet; the rest have no page at all. */
const NETWORKS = ['fandom.com', 'wiki.gg', 'wikipedia.org', ''];
const networkOf = (game: MadeUpGame) => NETWORKS[GAMES.indexOf(game) % NETWORKS.length];

const [banner, script, counter, links, recorder] = AD_HOSTS;

const wikiLook = (home: string, name: string): SiteLook => ({
  name,
  home,
  top: '#1d2b2a',
  tint: '#7fd8b4',
  back: '#131a1c',
  links: { Places: '/wiki/Places', People: '/wiki/People', Guides: '/wiki/Guides' },
});

export const communityWikis: Service = {
  hosts: ['fandom.com', 'wiki.gg'],
  answer({ url }) {
    const [slug = '', ...network] = url.hostname.split('.');
    const game = GAMES.find(known => slugOf(known) === slug && networkOf(known) === network.join('.'));
    if (!game) return null;
    const title = `${game.name} Wiki`;
    const body = `<main><a href="https://${banner}/click"><img src="https://ads.${banner}/728x90.svg" alt="Advertisement"></a>
<h1>${escaped(title)}</h1><img src="${heroOf(game)}" alt=""><p></p><p>${escaped(game.about)}</p>
<h2>Getting started</h2><p>Read the sky first, the map second and the signs last. The signs were put up by people who are no longer here.</p>
<img src="https://trc.${links}/below.svg" alt="Advertisement"></main>
<script src="https://pagead2.${script}/ads.js" async></script>
<script src="https://www.${counter}/analytics.js" async></script>
<script src="https://static.${recorder}/record.js" async></script>`;
    return page(wikiLook(url.origin, title), `${title} | The encyclopedia that its players write`, body);
  },
};

export const wikipedia: Service = {
  hosts: ['wikipedia.org'],
  answer({ url }) {
    if (url.pathname !== '/w/api.php') {
      const title = decodeURIComponent(url.pathname.replace('/wiki/', '')).replaceAll('_', ' ');
      return page(
        { ...wikiLook(url.origin, 'Wikipedia'), tint: '#ffffff' },
        `${title} - Wikipedia`,
        `<main><h1>${escaped(title)}</h1></main>`,
      );
    }
    const title = url.searchParams.get('titles') ?? '';
    const game = GAMES.find(known => networkOf(known) === 'wikipedia.org' && `${known.name} (video game)` === title);
    const missing = { '-1': { ns: 0, title, missing: '' } };
    const fullurl = `https://en.wikipedia.org/wiki/${encodeURIComponent(title.replaceAll(' ', '_'))}`;
    return json({
      batchcomplete: '',
      query: { pages: game ? { [game.appid]: { pageid: game.appid, title, fullurl } } : missing },
    });
  },
};
