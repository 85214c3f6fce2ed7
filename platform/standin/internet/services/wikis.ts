// Community wikis with their advertising, and Wikipedia for some of the games that have none.
import { GAMES, type MadeUpGame } from '../../catalog.ts';
import { escaped, html, json, redirect, type Service, type Visit } from '../answers.ts';
import { isOneTooMany } from '../limits.ts';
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

/** Browsers say where in a page an answer goes. The wikis let nobody else into their pages. */
const isBrowser = ({ headers }: Visit) => Boolean(headers['sec-fetch-dest']);

export const communityWikis: Service = {
  hosts: ['fandom.com', 'wiki.gg'],
  answer(visit) {
    const { url } = visit;
    const [slug = '', ...network] = url.hostname.split('.');
    const game = GAMES.find(known => slugOf(known) === slug && networkOf(known) === network.join('.'));
    const isApi = url.pathname === '/api.php';
    if (!isApi && !isBrowser(visit)) return html('<title>Just a moment...</title>', 403);
    if (!game) return slug === 'community' ? null : redirect(`https://community.${network.join('.')}/no-such-wiki`);
    const title = `${game.name} Wiki`;
    if (isApi) return json({ batchcomplete: '', query: { general: { mainpage: title, sitename: title } } });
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

/** A program that names its maker is trusted with more. */
const STRANGERS_LIMIT = { requests: 10, withinMs: 60_000 };
const FRIENDS_LIMIT = { requests: 200, withinMs: 60_000 };
const askedAt = (): number[] => [];

/** What a title is about, in a few words. Any single word means something in nature, whatever game bears it too. */
function aboutOf(title: string) {
  const isGame = GAMES.some(game => networkOf(game) === 'wikipedia.org' && `${game.name} (video game)` === title);
  return isGame ? 'Video game' : /^\w+$/.test(title) && 'Kind of rock';
}

export const wikipedia: Service = {
  hosts: ['wikipedia.org'],
  answer({ url, headers, remembered }) {
    if (url.pathname !== '/w/api.php') {
      const title = decodeURIComponent(url.pathname.replace('/wiki/', '')).replaceAll('_', ' ');
      return page(
        { ...wikiLook(url.origin, 'Wikipedia'), tint: '#ffffff' },
        `${title} - Wikipedia`,
        `<main><h1>${escaped(title)}</h1></main>`,
      );
    }
    const isKnown = /\(https?:|@/.test(headers['user-agent'] ?? '');
    if (isOneTooMany(remembered(askedAt), isKnown ? FRIENDS_LIMIT : STRANGERS_LIMIT)) return json(null, 429);
    const title = url.searchParams.get('titles') ?? '';
    const about = aboutOf(title);
    const fullurl = `https://en.wikipedia.org/wiki/${encodeURIComponent(title.replaceAll(' ', '_'))}`;
    const article = { pageid: 7, ns: 0, title, fullurl, pageprops: { 'wikibase-shortdesc': about } };
    return json({
      batchcomplete: '',
      query: { pages: about ? { 7: article } : { '-1': { ns: 0, title, missing: '' } } },
    });
  },
};
