// Finds each Steam game's trailer: the batched store-items query first, the slow app details for what stays open.
import type { TrailerDiag, TrailerPublicState } from '../../../bridge/media.ts';
import { itemsOf } from '../../../common/records.ts';
import { SERVICES } from '../../../common/services.ts';
import { messageOf } from '../../../common/words.ts';
import { joinPath } from '../../../platform/paths.ts';
import type { BlockingFiles, Clock, Fetch } from '../../../platform/platform.ts';
import { APPDETAILS_CHUNK, type AppdetailsAnswer, RATE_LIMITED } from '../../steam/store/appdetails.ts';
import { createRing } from '../ring.ts';
import { createDelayedSave, readStore, recordsOf, writeStore } from '../store-file.ts';
import { createStoreItems, type ItemsAnswer } from '../store-items.ts';
import { type Finding, readAppdetails, readStoreItem } from './answers.ts';
import {
  blankEntry,
  needsWork,
  publicState,
  type Route,
  recordRead,
  restoreEntry,
  type TrailerEntry,
} from './entries.ts';

const STEAM_API_BASE = process.env.ZOLVARIN_TRAILER_STEAM_API_BASE || SERVICES.steamApi;
const STORE_FILE = 'trailer-resolver-v1.json';
/** How many empty answers prove that there is none. */
const STANDARD = 2;
const SAVE_DELAY_MS = 250;

interface TrailerResolverOptions {
  dir: string;
  blockingFiles: BlockingFiles;
  fetch: Fetch;
  clock: Clock;
  /**
   * Without it the items query is the only route, and "none" then takes two empty answers at least
   * a minute apart.
   */
  appdetailsFetch?(appids: string[]): Promise<AppdetailsAnswer>;
}

export const isAppid = (value: unknown) => /^\d+$/.test(String(value));

/**
 * `ensure` queues games for the items query, `takeItems` records the answers and passes games
 * still open on to app details, and `runDetails` works those off. Each game has one entry in
 * `lookups` from queueing until `endLookup`, which is what `resolve` waits for. Verdicts live in
 * `entries`, which is loaded at the start and saved after changes.
 */
export function createTrailerResolver({ dir, blockingFiles, fetch, clock, appdetailsFetch }: TrailerResolverOptions) {
  const { log, lines } = createRing('trailer', 400);
  const file = joinPath(dir, STORE_FILE);
  const entries = new Map<string, TrailerEntry>();
  /** The games that wait for an answer, from their first route to their last. */
  const lookups = new Map<string, { ended: Promise<void>; end(): void }>();
  const itemsQueue: string[] = [];
  const detailsQueue: string[] = [];
  const askItems = createStoreItems({
    fetch,
    clock,
    base: STEAM_API_BASE,
    language: 'english',
    include: 'include_trailers',
  });
  const { request: save } = createDelayedSave(
    () => writeStore(blockingFiles, file, JSON.stringify({ standard: STANDARD, entries: Object.fromEntries(entries) })),
    SAVE_DELAY_MS,
  );
  // One loop per queue at a time. A running loop picks up games added meanwhile, so callers only
  // start one when none runs.
  let isAskingItems = false;
  let isAskingDetails = false;

  function load() {
    const stored = recordsOf(readStore(blockingFiles, file).entries);
    for (const [appid, fields] of stored) entries.set(appid, restoreEntry(appid, fields));
    // Counted after the entries are restored, since `isOpen` looks at the restored status: stored
    // as absent but now unknown means demoted.
    const { length } = stored.filter(([appid, { status }]) => status === 'absent' && isOpen(appid));
    if (!length) return;
    log(
      `load: demoted ${length} cached "no trailer" verdict(s) that did not meet the two-read standard; they will re-resolve`,
    );
  }

  // Asking about an unknown game adds a blank entry, which is then saved and counted with the
  // rest.
  function entryOf(appid: string): TrailerEntry {
    const entry = entries.get(appid) ?? blankEntry(appid);
    entries.set(appid, entry);
    return entry;
  }

  const isOpen = (appid: string) => entryOf(appid).status === 'unknown';

  function note(appid: string, route: Route, finding: Finding) {
    // An answer that says nothing leaves the entry as it was, its attempt time included.
    if (finding === undefined) return;
    recordRead(entryOf(appid), route, finding, clock.now());
    save();
  }

  function noteFailure(appid: string, route: Route, reason: string) {
    // Status and movie stay, so a failed refresh does not take away a trailer found earlier.
    Object.assign(entryOf(appid), { attemptAt: clock.now(), reason });
    log(`${route} lookup failed for ${appid}: ${reason}`);
    save();
  }

  function endLookup(appid: string) {
    lookups.get(appid)?.end();
    lookups.delete(appid);
  }

  /** The store answers one game at a time, so a large import keeps this busy for minutes. */
  async function runDetails(ask: NonNullable<typeof appdetailsFetch>) {
    isAskingDetails = true;
    // Once set, it holds until the queue is empty: the remaining chunks fail at once with the same
    // reason. The next run starts unset and asks again.
    let isRateLimited = false;
    while (detailsQueue.length) {
      const chunk = detailsQueue.splice(0, APPDETAILS_CHUNK);
      const unanswered = (reason: string): AppdetailsAnswer => ({ data: null, reason, failed: chunk });
      // Further requests would only prolong the store's refusal.
      const { data, reason, failed }: AppdetailsAnswer = isRateLimited
        ? unanswered(RATE_LIMITED)
        : await ask(chunk).catch(error => unanswered(`network: ${messageOf(error)}`));
      isRateLimited = reason === RATE_LIMITED;
      for (const appid of chunk) {
        // Without data the whole chunk failed; otherwise only the games listed as failed did.
        if (!data || failed.includes(appid)) noteFailure(appid, 'appdetails', reason || 'no answer');
        else note(appid, 'appdetails', readAppdetails(data[appid]));
        // After the note, so that whoever waits reads the new state. It is also reached on
        // failure, or `resolve` would hang.
        endLookup(appid);
      }
    }
    isAskingDetails = false;
  }

  function takeItems(chunk: string[], answer: ItemsAnswer) {
    for (const appid of chunk) {
      if ('items' in answer) note(appid, 'getitems', readStoreItem(answer.items.get(appid)));
      else noteFailure(appid, 'getitems', 'status' in answer ? `http ${answer.status}` : `network: ${answer.failure}`);
      // A stale trailer whose refresh failed is not open, so it ends here without costing a slow
      // request.
      if (appdetailsFetch && isOpen(appid)) detailsQueue.push(appid);
      else endLookup(appid);
    }
    // Not awaited: the items loop must go on while app details take their time.
    if (appdetailsFetch && !isAskingDetails) void runDetails(appdetailsFetch);
  }

  async function runItems() {
    isAskingItems = true;
    // Takes the whole queue at once. Games that arrive during the request form the next round.
    while (itemsQueue.length) await askItems(itemsQueue.splice(0), takeItems);
    isAskingItems = false;
  }

  function ensure(appids: unknown, force = false) {
    for (const appid of itemsOf(appids).filter(isAppid).map(String)) {
      // The entry in `lookups` also catches an app id listed twice in one call, as the first one
      // has set it by then.
      if (lookups.has(appid) || !needsWork(entryOf(appid), force, clock.now())) continue;
      // The promise runs its callback at once, so `end` is already the real resolver when it is
      // stored below.
      let end = () => {};
      const ended = new Promise<void>(resolve => {
        end = resolve;
      });
      lookups.set(appid, { ended, end });
      itemsQueue.push(appid);
    }
    if (!isAskingItems) void runItems();
  }

  // Gives what is known now and does not wait; a lookup it starts shows only in later calls.
  function get(appid: unknown, force = false): TrailerPublicState {
    if (!isAppid(appid)) return { ...publicState(blankEntry(String(appid ?? ''))), reason: 'no appid' };
    ensure([appid], force);
    return publicState(entryOf(String(appid)));
  }

  /** Answers once Steam has been tried for this game, settled or not. */
  async function resolve(appid: unknown): Promise<TrailerPublicState> {
    const state = get(appid, true);
    // A verdict past its time is returned as it stands, while its refresh runs on in the
    // background.
    if (state.settled || !isAppid(appid)) return state;
    await lookups.get(state.appid)?.ended;
    // Read afresh, because `state` was taken before the lookup ended.
    return publicState(entryOf(state.appid));
  }

  function getDiag(): TrailerDiag {
    const all = [...entries.values()];
    const having = (wanted: TrailerEntry['status']) => all.filter(({ status }) => status === wanted);
    // Games that were never tried have no reason and are left out of the unsettled list.
    const failed = having('unknown').filter(({ reason }) => reason);
    return {
      log: lines(),
      counts: { present: having('present').length, absent: having('absent').length, unknown: having('unknown').length },
      entries: all.slice(0, 40).map(publicState),
      unsettled: failed.slice(0, 60).map(({ appid, reason }) => `${appid}: ${reason}`),
    };
  }

  // Must come after `isOpen` and the other constants that loading uses, which cannot be read
  // before their declarations have run.
  load();
  return { ensure, get, resolve, getDiag };
}

export type TrailerResolver = ReturnType<typeof createTrailerResolver>;
