// The picture of a deal's row: Steam's, else SteamGridDB's, else a tile with the game's first letter. Never a blank.
import { distinct } from '../../../common/lists.ts';
import { valueAt } from '../../../common/records.ts';
import { bestSgdbUrl, type SgdbImage } from '../../../common/sgdb.ts';
import { storeAssetUrl } from '../../../common/steam-store.ts';
import { messageOf } from '../../../common/words.ts';
import { art, sgdbList } from '../../art/api.ts';
import { settings } from '../../core/stores/settings.ts';
import { el } from '../../core/ui/dom.ts';
import type { DealRow } from './rows.ts';

const WIDE_FILES = ['capsule_616x353.jpg', 'header.jpg', 'hero_capsule.jpg'];
const WIDE_GRID = { w: 920, h: 430 };
const PATIENCE_MS = 12_000;
/** For a row that comes near the window later. */
const LATE_PATIENCE_MS = 5000;
const NEAR_WINDOW = '300px';

export const dealTitle = ({ name, appid }: DealRow) => name || `App ${appid}`;

const steamPictures = (appid: string | number, files: string[]) => [
  art.ask.steamArtForAppid(appid),
  art.ask.steamAltArtForAppid(appid)?.capsule,
  ...files.map(file => storeAssetUrl(appid, file)),
];

/** A DLC without art of its own borrows that of its full game. */
function dealSteamCandidates({ appid, header }: DealRow) {
  const parent = art.ask.steamAltArtForAppid(appid)?.parent;
  const borrowed = parent ? steamPictures(parent, WIDE_FILES) : [];
  return distinct([header, ...steamPictures(appid, [...WIDE_FILES, 'capsule_231x87.jpg']), ...borrowed]);
}

// ---- SteamGridDB

const dealSgdbArt = new Map<string, string>();
/** It has said that it has no picture of these. A failed request says nothing. */
const dealSgdbMiss = new Set<string>();

export const clearDealSgdbMisses = () => dealSgdbMiss.clear();

async function lookUpGrid(appid: string): Promise<string> {
  const id = valueAt(await art.ask.sgdbFetch(`/games/steam/${appid}`), 'data', 'id');
  if (!id) return '';
  const best = async (query: string) => bestSgdbUrl(await sgdbList<SgdbImage>(`/grids/game/${id}?${query}`), WIDE_GRID);
  return (await best('dimensions=920x430&limit=8')) || best('limit=8');
}

/** "" when there is none. */
async function tryDealSgdbArt(appid: string): Promise<string> {
  if (!settings.sgdbKey || dealSgdbMiss.has(appid)) return '';
  const url =
    dealSgdbArt.get(appid) ?? (await lookUpGrid(appid).catch(error => (messageOf(error) === 'notfound' ? '' : null)));
  if (url) dealSgdbArt.set(appid, url);
  if (url === '') dealSgdbMiss.add(appid);
  return url ?? '';
}

// ---- the watchdog

const onNearness = new WeakMap<Element, (isNear: boolean) => void>();
/** A lazy picture far from the window, or in a hidden view, has not been asked for and cannot be late. */
let nearness: IntersectionObserver | undefined;

function whenOverdue(row: HTMLElement, overdue: () => void) {
  const dueAt = Date.now() + PATIENCE_MS;
  let timer: ReturnType<typeof setTimeout> | undefined;
  onNearness.set(row, isNear => {
    clearTimeout(timer);
    if (isNear) timer = setTimeout(overdue, Math.max(LATE_PATIENCE_MS, dueAt - Date.now()));
  });
  nearness ??= new IntersectionObserver(
    entries => {
      for (const { target, isIntersecting } of entries) onNearness.get(target)?.(isIntersecting);
    },
    { rootMargin: NEAR_WINDOW },
  );
  nearness.observe(row);
  return () => {
    clearTimeout(timer);
    nearness?.unobserve(row);
  };
}

/** Before the rows are built anew. */
export const stopWatchingRows = () => nearness?.disconnect();

// ---- the chain

function dealArtPlaceholder(deal: DealRow) {
  const [letter = '?'] = dealTitle(deal).trim();
  return el('span', { className: 'deal-art-ph', title: dealTitle(deal) }, letter.toUpperCase());
}

/** Each address once. Steam's are read a second time, since art facts may have arrived meanwhile. */
async function* addressesFor(deal: DealRow) {
  const first = dealSteamCandidates(deal);
  yield* first;
  yield* dealSteamCandidates(deal).filter(url => !first.includes(url));
  yield await tryDealSgdbArt(deal.appid);
}

export function addDealPicture(row: HTMLElement, deal: DealRow) {
  const image = el('img', { alt: '', loading: 'lazy', decoding: 'async' });
  const addresses = addressesFor(deal);
  const stopWatchdog = whenOverdue(row, dealFail);

  function dealFail() {
    stopWatchdog();
    image.replaceWith(dealArtPlaceholder(deal));
  }

  async function dealAdvance() {
    const { value: url } = await addresses.next();
    // The row has ended on its letter, or a newer render has replaced it.
    if (!image.isConnected) return;
    if (url) image.src = url;
    else dealFail();
  }

  image.addEventListener('error', dealAdvance);
  image.addEventListener('load', () => (image.naturalWidth > 2 ? stopWatchdog() : dealAdvance()));
  row.prepend(image);
  void dealAdvance();
}
