// What the host's picture cache cannot know by itself: which pictures come first, and which the owner chose.

import { ART_SLOTS } from '../../bridge/media.ts';
import { isWebAddress } from '../../common/urls.ts';
import { askHost, desktop } from '../core/desktop.ts';
import { APPS, GAMES } from '../core/stores/library.ts';
import { hoursNumber } from '../core/stores/values.ts';
import { home } from '../home/api.ts';
import { news } from '../news/api.ts';
import { artPaintUrl } from './addresses.ts';
import { artSlotUrl } from './mirror.ts';

const COVERS = 24;

/** The covers of the most played games, then the wide picture of Home's game. */
function firstScreenUrls(): string[] {
  const byHours = GAMES.map(game => ({ game, hours: hoursNumber(game.hours) })).sort((a, b) => b.hours - a.hours);
  const urls = new Set<string>();
  for (const { game } of byHours) {
    const cover = artPaintUrl(game, 'grid');
    if (isWebAddress(cover)) urls.add(cover);
    if (urls.size === COVERS) break;
  }
  const hubGame = home.ask.hubGame();
  const hero = hubGame ? artPaintUrl(hubGame, 'hero') : '';
  if (isWebAddress(hero)) urls.add(hero);
  return [...urls];
}

let warmedSignature = '';

/** The download starts before any tile asks. */
export function artWarmFirstScreen() {
  if (!desktop?.artWarm) return;
  const urls = firstScreenUrls();
  const signature = urls.join('|');
  if (!signature || signature === warmedSignature) return;
  warmedSignature = signature;
  void askHost('artWarm', urls);
}

const REFERENCED_PER_CALL = 1024;

/**
 * Soon after the start the cache drops art that the resolver does not name:
 * picks, apps and the banner of Deals would be bare offline.
 */
export function keepOwnersPictures() {
  const ofGames = GAMES.flatMap(game =>
    ART_SLOTS.map(slot => (artPaintUrl(game, slot) === artSlotUrl(game, slot) ? '' : artPaintUrl(game, slot))),
  );
  const ofApps = APPS.flatMap(app => [app.heroPick || app.heroAuto, app.logoPick || app.logoAuto, app.iconUrl]);
  const urls = [...ofGames, ...ofApps, ...(news.ask.dealsBannerPictures() ?? [])]
    .map(url => url ?? '')
    .filter(isWebAddress);
  while (urls.length > 0) void askHost('artReferenced', urls.splice(0, REFERENCED_PER_CALL));
}
