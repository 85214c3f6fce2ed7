// Keeps the last good feed with its proven pictures, so that What's New paints at once after a restart, also offline.
import { distinct } from '../../../common/lists.ts';
import { valueAt } from '../../../common/records.ts';
import { askHost } from '../../core/desktop.ts';
import { GAMES, gamesByKey } from '../../core/stores/library.ts';
import { isNumber, isText, type Shape, takeList } from '../../core/stores/shapes.ts';
import { markAsCache, readJson, writeJson } from '../../core/stores/storage.ts';
import { effAppid } from '../../core/stores/values.ts';
import { wnArtCache, wnArtKey } from '../feed/candidates.ts';
import { keyOfStory, type Story, wnCardPainted, wnMerge, wnState } from './feed.ts';

export const WN_FEED_KEY = 'zolvarin-wn-feed-v1';
markAsCache(WN_FEED_KEY);

/** The second is for a storage that is nearly full. */
const BODY_LENGTHS = [6000, 1200];
const MOST_HELD_PICTURES = 512;

/** `a` and `k` are the game's app id and key, `w` the proven picture; the rest is the item. */
type WnFeedEntry = Partial<Record<'a' | 'd', number> & Record<'k' | 't' | 'u' | 's' | 'c' | 'img' | 'w', string>>;

const ENTRY: Shape<WnFeedEntry> = {
  a: isNumber,
  k: isText,
  t: isText,
  u: isText,
  d: isNumber,
  s: isText,
  c: isText,
  img: isText,
  w: isText,
};

let wnHydrated = false;

function entryOf(story: Story, bodyLength: number): WnFeedEntry {
  const { t = '', u = '', d = 0, s = '', c = '', img = '' } = story.it;
  const w = wnCardPainted.get(keyOfStory(story)) ?? wnArtCache.get(keyOfStory(story)) ?? '';
  return { a: effAppid(story.g), k: story.g.key, t, u, d, s, c: c.slice(0, bodyLength), img, w };
}

export function wnPersistFeed() {
  if (wnState.items.length === 0) return;
  for (const length of BODY_LENGTHS) {
    if (writeJson(WN_FEED_KEY, { at: Date.now(), items: wnState.items.map(story => entryOf(story, length)) })) return;
  }
}

/** Once in a run. Entries of games that have left the library are dropped. */
export function wnHydrateFeed() {
  if (wnHydrated) return;
  wnHydrated = true;
  const entries = takeList(valueAt(readJson(WN_FEED_KEY), 'items'), ENTRY, []);
  if (entries.length === 0) return;

  const gameByAppid = new Map(GAMES.map(game => [effAppid(game), game]));
  const gameByKey = gamesByKey();
  const held: string[] = [];
  for (const { a, k = '', t = '', u = '', d = 0, s = '', c = '', img = '', w = '' } of entries) {
    const game = (a && gameByAppid.get(a)) || gameByKey.get(k);
    if (!game) continue;
    // Whoever reads it before a whole body comes must see that there is more.
    const item = { t, u, d, s, c: BODY_LENGTHS.includes(c.length) ? `${c}…` : c, img };
    held.push(w, img);
    if (w) for (const memory of [wnArtCache, wnCardPainted]) memory.set(wnArtKey(game, item), w);
    wnMerge([item], game);
    wnState.seeded = true;
  }
  // Or the host would sweep them from its art cache as belonging to no game.
  const pictures = distinct(held).slice(0, MOST_HELD_PICTURES);
  if (pictures.length > 0) void askHost('artReferenced', pictures);
}
