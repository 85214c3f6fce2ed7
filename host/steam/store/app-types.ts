// Tells the app scan which of Steam's programs are software and which are games.
import type { Clock } from '../../../platform/platform.ts';
import type { SteamAppTypes } from '../../games/scanning.ts';
import { appidsIn } from '../web-api.ts';
import { APPDETAILS_US_ENGLISH } from './appdetails.ts';
import { type FactsLookup, factsOf } from './long-lists.ts';

const WORKERS = 3;
const SECOND_TRY_AFTER_MS = 750;
/** A silent store's time-outs add up to minutes, and the user waits for a scan of their own PC. */
const LONGEST_WAIT_MS = 60_000;

export function createAppTypes(lookUpFacts: FactsLookup, clock: Clock) {
  /** Null for an app that the store does not know. A failed lookup leaves nothing here, so it is asked again. */
  const steamTypeCache = new Map<string, string | null>();
  const unsettled = (ids: string[]) => ids.filter(id => !steamTypeCache.has(id));

  async function settle(ids: string[], workers: number) {
    const { entries, isLimited } = await lookUpFacts(ids, APPDETAILS_US_ENGLISH, { itemsWith: 'type', workers });
    for (const id of ids) {
      const type = factsOf(entries, id)?.type;
      if (type || entries[id]?.success === false) steamTypeCache.set(id, type ?? null);
    }
    return { isLimited };
  }

  async function settleAll(ids: string[]) {
    const { isLimited } = await settle(unsettled(ids), WORKERS);
    if (!isLimited && unsettled(ids).length) {
      await clock.sleep(SECOND_TRY_AFTER_MS);
      await settle(unsettled(ids), 1);
    }
  }

  return async function fetchSteamAppTypes(appids: (number | string)[]): Promise<SteamAppTypes> {
    const ids = [...new Set(appidsIn(appids))];
    // What arrives later is kept for the next scan.
    await new Promise((resolve, reject) => {
      setTimeout(resolve, LONGEST_WAIT_MS).unref();
      settleAll(ids).then(resolve, reject);
    });
    const answer: SteamAppTypes = { types: {}, noEntry: [] };
    for (const id of ids) {
      const type = steamTypeCache.get(id);
      if (type) answer.types[id] = type;
      if (type === null) answer.noEntry.push(id);
    }
    return answer;
  };
}
