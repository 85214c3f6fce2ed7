// Finds pictures for apps that have none, one app at a time, and asks for each app until it has an answer.
import {
  bestSgdbUrl,
  SGDB_HERO,
  SGDB_LOGO,
  type SgdbGame,
  type SgdbImage,
  sgdbPickMatch,
} from '../../../common/sgdb.ts';
import { messageOf } from '../../../common/words.ts';
import { sgdbList } from '../../art/api.ts';
import { APPS, saveApps } from '../../core/stores/library.ts';
import type { AppEntry } from '../../core/stores/model.ts';
import { settings } from '../../core/stores/settings.ts';
import { appHeroSrc, appLogoSrc, paintAppTileArt } from './tile.ts';

/** Records, not places in the list: the user may remove an app meanwhile. */
let appArtQueue: AppEntry[] = [];
let appArtBusy = false;

const needsArt = (app: AppEntry) => !app.sgdbArtTried && !(appHeroSrc(app) && appLogoSrc(app));

const pictures = (kind: 'heroes' | 'logos', id: number) =>
  sgdbList<SgdbImage>(`/${kind}/game/${id}?limit=30`).catch(error => {
    if (messageOf(error) === 'notfound') return [];
    throw error;
  });

/** "" for a picture that the service does not have; null when it could not tell. */
async function fetchAppSgdbArt({ title }: AppEntry): Promise<{ hero: string; logo: string } | null> {
  try {
    const games = await sgdbList<SgdbGame>(`/search/autocomplete/${encodeURIComponent(title)}`);
    const id = sgdbPickMatch(games, title);
    if (id === null) return { hero: '', logo: '' };
    const [heroes, logos] = await Promise.all([pictures('heroes', id), pictures('logos', id)]);
    return { hero: bestSgdbUrl(heroes, SGDB_HERO), logo: bestSgdbUrl(logos, SGDB_LOGO) };
  } catch (error) {
    // A refused key is refused for every app.
    if (messageOf(error) === 'badkey') appArtQueue = [];
    return null;
  }
}

async function pumpAppArt() {
  if (appArtBusy) return;
  appArtBusy = true;
  for (let app = appArtQueue.shift(); app; app = appArtQueue.shift()) {
    if (!APPS.includes(app) || !needsArt(app)) continue;
    const found = await fetchAppSgdbArt(app);
    if (!found || !APPS.includes(app)) continue;
    app.sgdbArtTried = true;
    if (found.hero && !appHeroSrc(app)) app.heroAuto = found.hero;
    if (found.logo && !appLogoSrc(app)) app.logoAuto = found.logo;
    saveApps();
    paintAppTileArt(app);
  }
  appArtBusy = false;
}

export function queueAppArt() {
  if (!settings.sgdbKey) return;
  appArtQueue.push(...APPS.filter(app => needsArt(app) && !appArtQueue.includes(app)));
  void pumpAppArt();
}
