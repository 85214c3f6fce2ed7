// Has the host download the first screen's pictures before any tile asks for them.
import { askHost, desktop } from '../core/desktop.ts';
import { GAMES } from '../core/stores/library.ts';
import { hoursNumber } from '../core/stores/values.ts';
import { home } from '../home/api.ts';
import { artPaintUrl } from './addresses.ts';

const COVERS = 24;

const isOnTheWeb = (url: string) => /^https?:/.test(url);

/** The covers of the most played games, then the wide picture of Home's game. */
function firstScreenUrls(): string[] {
  const byHours = GAMES.map(game => ({ game, hours: hoursNumber(game.hours) })).sort((a, b) => b.hours - a.hours);
  const urls = new Set<string>();
  for (const { game } of byHours) {
    const cover = artPaintUrl(game, 'grid');
    if (isOnTheWeb(cover)) urls.add(cover);
    if (urls.size === COVERS) break;
  }
  const hubGame = home.ask.hubGame();
  const hero = hubGame ? artPaintUrl(hubGame, 'hero') : '';
  if (isOnTheWeb(hero)) urls.add(hero);
  return [...urls];
}

let warmedSignature = '';

export function artWarmFirstScreen() {
  if (!desktop?.artWarm) return;
  const urls = firstScreenUrls();
  const signature = urls.join('|');
  if (!signature || signature === warmedSignature) return;
  warmedSignature = signature;
  void askHost('artWarm', urls);
}
