// Tells the host's art resolver which games there are. The list is always whole:
// the host deletes the stored pictures of every game that is missing from it.
import type { ArtGameItem } from '../../bridge/media.ts';
import { ART_SLOTS } from '../../bridge/media.ts';
import { isSgdbHostUrl } from '../../common/sgdb.ts';
import { MINUTE_MS } from '../../common/units.ts';
import { debounced } from '../core/debounced.ts';
import { askHost, desktop } from '../core/desktop.ts';
import { GAMES } from '../core/stores/library.ts';
import type { LibraryGame } from '../core/stores/model.ts';
import { pinOrder } from '../core/stores/pins.ts';
import { settings } from '../core/stores/settings.ts';
import { hoursNumber } from '../core/stores/values.ts';
import { news } from '../news/api.ts';
import { inRecord } from './addresses.ts';
import { artAppidOf } from './mirror.ts';

function libraryItem(game: LibraryGame, pinnedKeys: Set<string>): ArtGameItem {
  const item: ArtGameItem = {
    key: game.key,
    appid: artAppidOf(game),
    name: game.title,
    hours: hoursNumber(game.hours),
  };
  if (pinnedKeys.has(game.key)) item.pinned = true;
  for (const slot of ART_SLOTS) {
    const url = inRecord(game, slot);
    if (isSgdbHostUrl(url)) item.legacySgdb = { ...item.legacySgdb, [slot]: url };
  }
  return item;
}

function dealsItems(): ArtGameItem[] {
  const { wishlist, specials } = news.ask.dealsCache() ?? {};
  return [wishlist, specials]
    .flatMap(rows => (Array.isArray(rows) ? rows : []))
    .filter(row => row?.appid)
    .map(({ appid, name, title }) => ({
      key: `appid:${appid}`,
      appid: Number(appid) || 0,
      name: name || title || '',
      hours: 0,
    }));
}

/** The library, then the rows of Deals; each key once. */
function artGameList(): ArtGameItem[] {
  const pinnedKeys = new Set(pinOrder);
  const byKey = new Map<string, ArtGameItem>();
  for (const item of [...GAMES.map(game => libraryItem(game, pinnedKeys)), ...dealsItems()]) {
    if (item.key && !byKey.has(item.key)) byKey.set(item.key, item);
  }
  return [...byKey.values()];
}

let submittedSignature = '';

/** What the resolver is to look at. It knows itself which games are due: all the others cost a request only by force. */
type Pass = 'a changed list' | 'games that are due' | 'all games';

function submit(pass: Pass) {
  if (!desktop?.artEnsure) return;
  const games = artGameList();
  const signature = `${games.map(({ key, appid }) => `${key}:${appid}`).join('|')}#${settings.sgdbKey ? 'k' : ''}`;
  if (pass === 'a changed list' && signature === submittedSignature) return;
  submittedSignature = signature;
  void askHost('artEnsure', { games, sgdbKey: settings.sgdbKey, force: pass === 'all games' });
}

export const artSyncGames = (force = false) => submit(force ? 'all games' : 'a changed list');
export const resolveSteamArt = () => artSyncGames();
export const fetchSgdbArt = () => submit('games that are due');

/** The resolver leaves a game alone for a minute after an attempt in vain. */
const RETRY_PAUSE_MS = MINUTE_MS + 1000;

const askAfterPause = debounced(fetchSgdbArt, RETRY_PAUSE_MS);

/** Some games were looked at just before the network was back. */
export function retryMissingArt() {
  fetchSgdbArt();
  askAfterPause();
}

/** Longer than the pause between two typed letters. */
const REPAIR_QUIET_MS = 2000;

/** Every render of the Library asks for this, so once per typed letter: the pass waits until the asking has stopped. */
export const repairMissingArt = debounced(fetchSgdbArt, REPAIR_QUIET_MS);
