// Where the Wiki button leads. Each game is looked up once; the answer is kept, also when there is none.

import { SERVICES } from '../../../common/services.ts';
import { currentView } from '../../core/shell/views.ts';
import { ensureAudio, sndFocus } from '../../core/sound/sounds.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { ov } from '../../core/stores/overrides.ts';
import { isText, takeMap } from '../../core/stores/shapes.ts';
import { markAsCache, readJson, writeJson } from '../../core/stores/storage.ts';
import { byId } from '../../core/ui/dom.ts';
import { dismissOnScrim } from '../../core/ui/scrim.ts';
import { hideWindow, showWindow, topWindow } from '../../core/ui/windows.ts';
import { shop } from '../../shop/api.ts';
import { discoverWiki } from './wiki-search.ts';

const WIKI_KEY = 'zolvarin-wiki-v3';
markAsCache(WIKI_KEY);

/** By Steam app id. */
const WIKI_CURATED = new Map([
  [230410, 'https://wiki.warframe.com/'],
  [39210, 'https://ffxiv.consolegameswiki.com/wiki/FF14_Wiki'],
  [105600, 'https://terraria.wiki.gg/'],
  [413150, 'https://stardewvalleywiki.com/'],
  [1086940, 'https://bg3.wiki/'],
  [346110, 'https://ark.wiki.gg/'],
  [1091500, 'https://cyberpunk.fandom.com/'],
  [292030, 'https://witcher.fandom.com/'],
  [1085660, 'https://www.destinypedia.com/'],
  [1245620, 'https://eldenring.wiki.gg/'],
]);

/** By title in lower case. */
const WIKI_TITLE_CURATED = new Map([['minecraft', 'https://minecraft.wiki/']]);

/** By game key; "" for a game that has none. An article is second best: each start looks for the game's own wiki again. */
const wikiCache = new Map(
  Object.entries(takeMap(readJson(WIKI_KEY), isText)).filter(([, url]) => !url.startsWith(SERVICES.wikipedia)),
);

/** Look-ups under way, by game key. */
const wikiPending = new Map<string, Promise<string | null>>();

export const wikiManualUrl = (game: LibraryGame) => ov(game).wikiUrl ?? '';

/** The link that is known without a look-up. */
export function wikiSyncUrl(game: LibraryGame): string {
  return (
    wikiManualUrl(game) ||
    WIKI_CURATED.get(Number(game.appid)) ||
    WIKI_TITLE_CURATED.get(game.title.toLowerCase()) ||
    wikiCache.get(game.key) ||
    ''
  );
}

async function lookUp(game: LibraryGame): Promise<string | null> {
  try {
    const url = await discoverWiki(game.title);
    wikiCache.set(game.key, url);
    writeJson(WIKI_KEY, Object.fromEntries(wikiCache));
    return url;
  } catch {
    return null;
  } finally {
    wikiPending.delete(game.key);
  }
}

/** "" for a game without a wiki, null while nobody can be asked. Never fails. */
export async function resolveWiki(game: LibraryGame): Promise<string | null> {
  const known = wikiSyncUrl(game);
  if (known || wikiCache.has(game.key)) return known;
  const pending = wikiPending.get(game.key) ?? lookUp(game);
  wikiPending.set(game.key, pending);
  return pending;
}

// ---- the button

/** A game that is only passed on the way along the strip is not looked up. */
const STAY_MS = 500;

let wikiBtnGame: LibraryGame | null = null;
let wikiBtnUrl = '';

export const wikiState = () => ({ url: wikiBtnUrl, game: wikiBtnGame, cache: Object.fromEntries(wikiCache) });

async function findLink(game: LibraryGame) {
  const url = await resolveWiki(game);
  if (url && wikiBtnGame === game) wikiBtnUrl = url;
  return url;
}

export function renderWikiButton(game: LibraryGame) {
  wikiBtnGame = game;
  wikiBtnUrl = wikiSyncUrl(game);
  if (wikiBtnUrl) return;
  setTimeout(() => {
    if (wikiBtnGame === game) void findLink(game);
  }, STAY_MS);
}

async function openWiki() {
  ensureAudio();
  sndFocus();
  const game = wikiBtnGame;
  if (!game) return;
  const url = wikiBtnUrl || (await findLink(game));
  // On a slow network that takes a while. Who has gone elsewhere meanwhile stays there.
  if (wikiBtnGame !== game || currentView !== 'home' || topWindow()) return;
  if (url) shop.ask.openShopUrl(url);
  else showWindow(byId('wiki-modal'));
}

export const closeWikiPopup = () => hideWindow(byId('wiki-modal'));

export function startWiki() {
  byId('btn-wiki').addEventListener('click', openWiki);
  byId('wiki-modal-ok').addEventListener('click', closeWikiPopup);
  byId('wiki-modal-close').addEventListener('click', closeWikiPopup);
  dismissOnScrim(byId('wiki-modal'), closeWikiPopup);
}
