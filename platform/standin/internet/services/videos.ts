// The video site: search results, thumbnails, and its player.
import playerScript from 'page-script:../../shell/page/video-player.ts';
import { artFile, GAMES, gameByAppid, type MadeUpGame } from '../../catalog.ts';
import type { EmbedNews } from '../../shell/wire.ts';
import { type Answer, escaped, html, media, redirect, type Service, type Visit } from '../answers.ts';

const KINDS = [
  'Official Trailer | PC Game',
  'Original Soundtrack (full album)',
  'Main Theme',
  'Gameplay, first hour',
  'Launch Trailer',
  'Ambient music',
];
const LENGTHS = ['1:42', '48:10', '3:27', '1:02:55', '2:08', '30:00'];

const CONSENT_HOST = 'consent.youtube.com';

/** Eleven signs, as every id there has. */
const idOf = ({ appid }: MadeUpGame, kind: number) => `v${appid}-${String(kind).padStart(2, '0')}`;
const gameOf = (id: string) => gameByAppid(/^v(\d{7})-\d\d$/.exec(id)?.[1] ?? '');

function results(query: string): Answer {
  const words = query
    .toLowerCase()
    .split(/[^a-z0-9]+/)
    .filter(word => word.length > 2);
  const relevance = ({ name }: MadeUpGame) => words.filter(word => name.toLowerCase().includes(word)).length;
  const best = Math.max(...GAMES.map(relevance));
  const found = best ? GAMES.filter(game => relevance(game) === best) : [];
  const wantsMusic = /music|theme|soundtrack|ost/i.test(query);
  const videos = found.flatMap(game =>
    KINDS.map((kind, index) => ({
      kind,
      videoRenderer: {
        videoId: idOf(game, index),
        thumbnail: {
          thumbnails: [{ url: `https://i.ytimg.com/vi/${idOf(game, index)}/hqdefault.jpg`, width: 360, height: 202 }],
        },
        title: { runs: [{ text: `${game.name} – ${kind}` }] },
        longBylineText: { runs: [{ text: game.studio }] },
        lengthText: { simpleText: LENGTHS[index] },
        ownerText: { runs: [{ text: game.studio }] },
      },
    })),
  );
  const isMusic = ({ kind }: { kind: string }) => /music|theme|soundtrack/i.test(kind);
  const contents = [
    ...videos.filter(video => isMusic(video) === wantsMusic),
    ...videos.filter(video => isMusic(video) !== wantsMusic),
  ];
  const data = {
    contents: {
      twoColumnSearchResultsRenderer: {
        primaryContents: {
          sectionListRenderer: {
            contents: [{ itemSectionRenderer: { contents: contents.map(({ videoRenderer }) => ({ videoRenderer })) } }],
          },
        },
      },
    },
  };
  return html(`<!doctype html><html><head><title>${escaped(query)} - YouTube</title></head><body>
<script nonce="x">var ytInitialData = ${JSON.stringify(data).replaceAll('<', '\\u003c')};</script></body></html>`);
}

const secondsOf = (length = '') => length.split(':').reduce((sum, part) => sum * 60 + Number(part), 0);

const TROUBLES = {
  'never starts': { stuckIn: 3 },
  'stays cued': { stuckIn: 5 },
  'forbids embedding': { error: 150 },
  'misses the referer': { error: 153 },
  'ends soon': { seconds: 3 },
} satisfies Record<string, Partial<EmbedNews>>;

/** What goes wrong with a video, by its id: `internet.remembered(videoTroubles).set(id, 'stays cued')`. */
export const videoTroubles = () => new Map<string, keyof typeof TROUBLES>();

/** The player's frame. It plays only for real web sites, so it looks at who asks. */
function embed(id: string, { headers: { referer = '' }, remembered }: Visit): Answer {
  const game = gameOf(id);
  const isRealSite = /^https:\/\//.test(referer);
  const error = isRealSite ? (id && !game ? 100 : undefined) : 153;
  const news: EmbedNews = { from: 'video-embed', id, seconds: secondsOf(LENGTHS[Number(id.slice(-2))]), error };
  const trouble = remembered(videoTroubles).get(id);
  if (trouble) Object.assign(news, TROUBLES[trouble]);
  const still = game
    ? `<img src="https://i.ytimg.com/vi/${id}/maxresdefault.jpg" alt="">`
    : '<p>This video is not available</p>';
  return html(`<!doctype html><title>${escaped(game?.name ?? 'Video')}</title>
<style>body { margin: 0; overflow: hidden; color: #fff; background: #000 } img { width: 100vw; height: 100vh; object-fit: cover; animation: drift 30s alternate infinite ease-in-out } @keyframes drift { to { transform: scale(1.25) } }</style>
${news.error ? `<p>Error ${news.error}</p>` : still}
<script>parent.postMessage(${JSON.stringify(news).replaceAll('<', '\\u003c')}, '*')</script>`);
}

const PLAYER_PATH = '/s/player/widget.js';

/** What pages load first. It only adds the script with the player, and does so once: its mark stays when that fails. */
const LOADER = `var YT = window.YT || {};
if (!YT.loading) {
  YT.loading = 1;
  document.head.append(Object.assign(document.createElement('script'), { src: 'https://www.youtube.com${PLAYER_PATH}' }));
}`;

const script = (body: string): Answer => ({ headers: { 'Content-Type': 'text/javascript' }, body });

/** Europe's visitors choose about cookies first. Of a choice that only a cookie tells, the site may ask again. */
const hasChosen = ({ url }: Visit) => url.searchParams.has('ucbcb');

const consentPage = (goal: string) =>
  html(`<!doctype html><title>Before you continue to YouTube</title>
<h1>Before you continue to YouTube</h1><a href="${escaped(goal)}&amp;ucbcb=1">Reject all</a>`);

export const videos: Service = {
  hosts: ['youtube.com', 'youtube-nocookie.com', 'ytimg.com'],
  answer(visit) {
    const { url } = visit;
    if (url.hostname === CONSENT_HOST) return consentPage(url.searchParams.get('continue') ?? '');
    const [, kind, id = ''] = url.pathname.split('/');
    if (kind === 'results' && !hasChosen(visit)) {
      return redirect(`https://${CONSENT_HOST}/m?continue=${encodeURIComponent(url.href)}`);
    }
    if (kind === 'results') return results(url.searchParams.get('search_query') ?? '');
    if (kind === 'iframe_api') return script(LOADER);
    if (url.pathname === PLAYER_PATH) return script(playerScript);
    if (kind === 'embed') return embed(id, visit);
    const game = gameOf(id || (url.searchParams.get('v') ?? ''));
    if (!game) return null;
    if (kind === 'vi') return media(artFile(`${game.key}-hero.jpg`));
    return html(`<!doctype html><title>${escaped(game.name)} - YouTube</title><h1>${escaped(game.name)}</h1>`);
  },
};
