// The one owner of game art: for every listed game one cover, one hero and one logo, from Steam first
// and SteamGridDB second. Lists wait in a queue, and one run at a time works them off.
import type { ArtDiag, ArtGameItem, ArtSlotName, ArtState } from '../../../bridge/media.ts';
import { ART_SLOTS } from '../../../bridge/media.ts';
import { attempt } from '../../../common/attempt.ts';
import { fieldsOf, itemsOf, textOf } from '../../../common/records.ts';
import { messageOf } from '../../../common/words.ts';
import type { BlockingFiles } from '../../../platform/platform.ts';
import type { ArtCache } from '../cache/cache.ts';
import { createRing } from '../ring.ts';
import { composeSlots } from './compose.ts';
import { inWorkOrder, takeIn } from './intake.ts';
import { createPipeline } from './pipeline.ts';
import { type ArtRecord, blankEntry, blankSlot, isBadUrl, isDealsRec } from './records.ts';
import { createSgdbFallback } from './sgdb.ts';
import { createSteamRoutes, type SteamRoutesOptions } from './steam.ts';
import { createArtStore, restingReport } from './store.ts';
import { needsWork, sgdbWork } from './work.ts';

const FORCE_THROTTLE_MS = 30_000;
const SGDB_STAGES_PER_SAVE = 20;

export interface ArtResolverOptions extends SteamRoutesOptions {
  dir: string;
  blockingFiles: BlockingFiles;
  /** Where the pictures that the page loads are kept; null when they are not. */
  getCache?(): Pick<ArtCache, 'originOf' | 'deleteUrls' | 'follow'> | null;
}

interface RunOptions {
  /** Held for the run only; never stored or logged. */
  sgdbKey?: string;
  /** Verifies these games again that are not due yet. */
  force?: boolean;
}

type WaitingItem = ArtGameItem & Pick<RunOptions, 'force'>;

const itemOf = ({ key, appid, name, hours }: ArtRecord): ArtGameItem => ({ key, appid, name, hours });

export function createArtResolver(options: ArtResolverOptions) {
  const { dir, blockingFiles, fetch, clock, getCache = () => null } = options;
  const { log, lines } = createRing('art', 400);
  const store = createArtStore(blockingFiles, dir);
  const { games, sgdbStore, save, snapshot } = store;
  const steam = createSteamRoutes(options, log);
  const resolveSgdb = createSgdbFallback(fetch, clock, log);
  const runPipeline = createPipeline({ steam, clock, publish, sgdbStage, isLibraryWaiting, yieldToLibrary, save, log });
  let onUpdate: ((state: ArtState) => void) | undefined;
  let pendingList: WaitingItem[] = [];
  let pendingKey = '';
  let running = false;
  let sgdbStages = 0;

  function compose(rec: ArtRecord) {
    const before = rec.slots;
    rec.slots = composeSlots(rec, sgdbStore.get(rec.key), steam.assetsOf(rec.appid));
    for (const slot of ART_SLOTS) {
      const [from, to] = [before[slot].url, rec.slots[slot].url];
      if (from && to && from !== to) getCache()?.follow(from, to);
    }
  }

  function emit(changed: { key: string }[]) {
    if (changed.length) attempt(() => onUpdate?.(snapshot(changed.map(({ key }) => key))));
  }

  function publish(recs: ArtRecord[]) {
    recs.forEach(compose);
    emit(recs);
  }

  async function sgdbStage(rec: ArtRecord, key: string) {
    if (!key || !sgdbWork(rec, sgdbStore.get(rec.key), clock.now())) return;
    const entry = sgdbStore.get(rec.key) ?? blankEntry();
    sgdbStore.set(rec.key, entry);
    await resolveSgdb(rec, entry, key);
    publish([rec]);
    if (++sgdbStages % SGDB_STAGES_PER_SAVE === 0) save();
  }

  function isLibraryWaiting() {
    return !pendingList.every(isDealsRec);
  }

  function yieldToLibrary(recs: ArtRecord[]): boolean {
    if (!isLibraryWaiting()) return false;
    pendingList = pendingList.concat(recs.map(itemOf));
    log(`queue: library work arrived, ${recs.length} background games requeued behind it`);
    return true;
  }

  async function runOnce(items: WaitingItem[], sgdbKey: string) {
    const startedAt = clock.now();
    const listed = [...new Set(items.map(item => takeIn(store, item)))];
    for (const { key, force } of items) if (force) steam.distrust(games.get(key) as ArtRecord);
    const pinnedKeys = new Set(items.filter(({ pinned }) => pinned).map(({ key }) => key));
    const due = listed.filter(rec => needsWork(rec, sgdbStore.get(rec.key), startedAt));
    const work = inWorkOrder(due, pinnedKeys);
    if (!work.length) return emit(listed);

    // Before any request: every open slot gets a Steam address to paint.
    publish(work);
    const run = { sgdbKey, fetchAppdetails: steam.openDetails() };
    const library = work.filter(rec => !isDealsRec(rec));
    await runPipeline(library, { ...run, klass: 'library' });
    await runPipeline(work.filter(isDealsRec), { ...run, klass: 'background' });
    const settled = work.filter(({ slots }) => ART_SLOTS.every(slot => slots[slot].settled));
    log(`queue: ${work.length} games (${settled.length} fully settled) in ${clock.now() - startedAt}ms`);
  }

  async function runQueue() {
    if (running) return;
    running = true;
    while (pendingList.length) {
      const [items, sgdbKey] = [pendingList, pendingKey];
      pendingList = [];
      pendingKey = '';
      await runOnce(items, sgdbKey).catch(error => log(`queue error: ${messageOf(error)}`));
      save();
    }
    running = false;
  }

  /** With no run under way, the games are in the state with their candidates when this returns. */
  function ensure(list: ArtGameItem[], { sgdbKey, force = false }: RunOptions = {}) {
    const items = itemsOf(list).filter((item): item is ArtGameItem => textOf(fieldsOf(item).key) !== '');
    if (!items.length) return;
    pendingList = pendingList.concat(force ? items.map(item => ({ ...item, force })) : items);
    pendingKey = textOf(sgdbKey ?? pendingKey).trim();
    void runQueue();
  }

  function giveUp(rec: ArtRecord, slot: ArtSlotName, url: string) {
    const { source } = rec.slots[slot];
    if (!isBadUrl(rec, slot, url)) rec.badUrls[slot] = [...(rec.badUrls[slot] ?? []), url];
    if (source === 'steam') rec.steam[slot] = 'unknown';
    const entry = sgdbStore.get(rec.key);
    if (source === 'sgdb' && entry?.[slot] === url) Object.assign(entry, { [slot]: '', settled: false });
    rec.slots[slot] = blankSlot();
    save();
    emit([rec]);
  }

  /** A picture that the page could not show. It goes only on proof that its address is of no use. */
  async function paintError(key: string, slotName: string, url: string) {
    const rec = games.get(key);
    const slot = ART_SLOTS.find(name => name === slotName);
    const isHeld = () => slot && rec?.slots[slot].url === url;
    if (!rec || !slot || !url || !isHeld()) return;
    const { source, settled } = rec.slots[slot];
    const report = (outcome: string) => log(`${key} paint error on ${slot} (${source}): ${url} — ${outcome}`);

    const origin = getCache()?.originOf(url);
    if (origin === 'disk') {
      report('its file is loaded anew');
      return void getCache()?.deleteUrls([url]);
    }
    // A load that failed may have met no network, a busy server or the login page of a hotel.
    const exists = origin === 'network' ? false : await steam.probe(url);
    // Where only this server is blocked, another of Steam's has the same picture.
    const isBlocked = exists === null && source === 'steam' && settled && (await steam.isAnyServerThere(rec));
    if (!isHeld()) return;
    if (exists !== false && !isBlocked) return report('kept, it only could not be loaded');

    report(isBlocked ? 'kept until another server has it' : 're-resolving');
    if (!isBlocked) giveUp(rec, slot, url);

    if (clock.now() - rec.forceAt <= FORCE_THROTTLE_MS) return;
    rec.forceAt = clock.now();
    ensure([itemOf(rec)], { force: true });
  }

  games.forEach(compose);

  return {
    ensure,
    paintError,
    getState: () => snapshot(),
    diag: (): ArtDiag => ({ log: lines(), resting: restingReport(games.values()) }),
    setOnUpdate(callback: (state: ArtState) => void) {
      onUpdate = callback;
    },
    _snapshot: snapshot,
  };
}

export type ArtResolver = ReturnType<typeof createArtResolver>;
