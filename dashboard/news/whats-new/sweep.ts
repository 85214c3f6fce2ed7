// Refreshes the feed in the background and paints it while the answers come in.
import { isRecent } from '../../../common/units.ts';
import { art } from '../../art/api.ts';
import { missedNetwork } from '../../core/network.ts';
import { NEWS_SNAPSHOT } from '../../core/stores/baked.ts';
import { GAMES } from '../../core/stores/library.ts';
import { effAppid } from '../../core/stores/values.ts';
import { byId } from '../../core/ui/dom.ts';
import { fetchNewsLive } from '../feed/live.ts';
import { wnMerge, wnState } from './feed.ts';
import { gatherNews, isPriority, wnGamesPriority } from './gather.ts';
import { wnStartSlideshow } from './hero.ts';
import { wnPersistFeed } from './store.ts';
import { retryPictures, wnRender } from './view.ts';

const WN_RENDER_MS = 1200;
const WN_CACHE_MS = 15 * 60_000;

const WN_EMPTY_DEFAULT = 'No news yet. Check back after your games post their next announcements.';
const UNREACHABLE =
  'News could not be loaded just now. Steam could not be reached. Check your connection, then reopen this tab to try again.';

/**
 * Set while a batch waits to be painted; answers that arrive meanwhile join that batch.
 */
let renderTimer: ReturnType<typeof setTimeout> | undefined;
/** Whether this sweep has shown anything yet. */
let firstPaint = false;

/**
 * Clearing the timer lets a direct paint take the place of a waiting batch. Rendering comes first
 * because it builds the slides, without which the slideshow does not start.
 */
function paint() {
  clearTimeout(renderTimer);
  renderTimer = undefined;
  wnRender();
  wnStartSlideshow();
}

/** The first stories show at once, later ones in batches. */
function wnProgressRender() {
  if (firstPaint) renderTimer ??= setTimeout(paint, WN_RENDER_MS);
  else paint();
  firstPaint = true;
}

function showStatus(text: string) {
  byId('wn-status').textContent = text;
  byId('wn-status').classList.toggle('hidden', !text);
}

/**
 * `loading` must be false before the paint, or an empty feed would go on showing skeletons. One
 * answer is enough to renew `lastFetch` and the store, even if other requests failed; an answer
 * without news counts too.
 */
function wnFinishLoad({ fetchOk, fetchFail }: { fetchOk: number; fetchFail: number }) {
  wnState.loading = false;
  wnState.seeded = false;
  if (fetchOk) wnState.lastFetch = Date.now();
  else if (fetchFail && wnState.items.length === 0) byId('wn-empty').textContent = UNREACHABLE;
  if (fetchFail) missedNetwork();
  showStatus('');
  paint();
  // A sweep that reached nobody must not write over a good store.
  if (fetchOk) wnPersistFeed();
}

async function sweep() {
  // Set before the first await, so that a refresh during the sweep only paints and starts no
  // second one.
  wnState.loading = true;
  // Stored stories count as shown, so with them even the first answers wait for a batch.
  firstPaint = wnState.items.length > 0;
  byId('wn-empty').textContent = WN_EMPTY_DEFAULT;
  showStatus(firstPaint ? 'Refreshing with the latest announcements…' : 'Gathering the latest news from your games…');

  let counts = { fetchOk: 0, fetchFail: 0 };
  try {
    const games = wnGamesPriority(GAMES);
    // The bundled news fills the feed for pinned and installed games before the network answers.
    for (const game of games.filter(isPriority)) wnMerge(NEWS_SNAPSHOT[effAppid(game)] ?? [], game);
    paint();
    counts = await gatherNews(games, fetchNewsLive, (items, game) => {
      wnMerge(items, game);
      wnProgressRender();
    });
  } finally {
    wnFinishLoad(counts);
  }
}

async function refresh() {
  art.ask.resolveSteamArt();
  const { items, loading, seeded, lastFetch } = wnState;
  // A feed swept 10 minutes ago is only painted, one of 16 minutes is swept again. Stored items
  // call for a sweep whatever their age.
  const isFresh = items.length > 0 && !seeded && isRecent(lastFetch, WN_CACHE_MS);
  if (loading || isFresh) paint();
  else await sweep();
}

/** Whenever the view opens. */
export async function loadWhatsNew() {
  retryPictures();
  await refresh();
}

export async function wnPrefetch() {
  if (GAMES.length > 0) await refresh();
}
