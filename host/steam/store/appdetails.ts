// The store's app details: paced, retried, and asked one app at a time once the store refuses several.
import { discardBody, readJson } from '../../../common/bodies.ts';
import { isRecord } from '../../../common/records.ts';
import { SERVICES } from '../../../common/services.ts';
import { messageOf } from '../../../common/words.ts';
import type { Clock, Fetch } from '../../../platform/platform.ts';
import { YT_SEARCH_UA } from '../../web.ts';
import { createPace } from './pace.ts';

export interface AppFacts {
  steam_appid?: number;
  type?: string;
  name?: string;
  header_image?: string;
  capsule_image?: string;
  fullgame?: { appid?: number | string };
  movies?: unknown;
  price_overview?: {
    currency?: string;
    initial: number;
    final: number;
    discount_percent?: number;
    initial_formatted?: string;
    final_formatted?: string;
  };
}

/** By app id. `success` is false for an app that the store does not know. */
export type AppEntries = Record<string, { success?: boolean; data?: AppFacts } | undefined>;

export interface AppdetailsAnswer {
  /** Under the ids that were asked; null when no request was answered. */
  data: AppEntries | null;
  /** Why the last failed request failed: "http <status>", "network: …" or "bad response body". */
  reason: string;
  /** The ids without an answer. There can be some beside `data`: they prove nothing about the app. */
  failed: string[];
}

interface AppdetailsOptions {
  fetch: Fetch;
  clock: Clock;
  /** The endpoint, without a query. */
  base?: string;
  /** Awaited before every request; by default a pace of this instance's own. */
  pace?(): Promise<void>;
  /** The waits before the second and third attempt after a failure other than a 429. */
  retryWaitsMs?: readonly [number, number];
}

/** Another source for a long list; the ids it leaves out are then asked one by one. */
type BatchedSource = (ids: string[]) => Promise<AppEntries>;

export const APPDETAILS_CHUNK = 40;
export const APPDETAILS_US_ENGLISH = 'cc=us&l=en';
/** The `reason` after which further requests only prolong the store's refusal. */
export const RATE_LIMITED = 'http 429';

const APPDETAILS_MIN_GAP_MS = 350;
const BACK_OFF_MS = [2000, 5000] as const;
const LONGEST_RETRY_AFTER_S = 10;
const TIMEOUT_MS = 30_000;
/** The one query that the store answers for several apps at once. */
export const APPDETAILS_PRICES = 'filters=price_overview';

function retryAfterMs(response: Response): number | undefined {
  const seconds = Number.parseInt(response.headers.get('retry-after') ?? '', 10);
  return seconds > 0 ? Math.min(seconds, LONGEST_RETRY_AFTER_S) * 1000 : undefined;
}

/** The store sometimes keys an entry by another id than the one that was asked. */
function entriesOf(body: AppEntries, ids: string[]): AppEntries {
  const entries: AppEntries = {};
  for (const id of ids) {
    const entry = body[id] ?? Object.values(body).find(other => String(other?.data?.steam_appid) === id);
    if (entry) entries[id] = entry;
  }
  return entries;
}

export function createAppdetails({
  fetch,
  clock,
  base = `${SERVICES.steamStore}/api/appdetails`,
  pace = createPace(clock, APPDETAILS_MIN_GAP_MS),
  retryWaitsMs = BACK_OFF_MS,
}: AppdetailsOptions) {
  let refusesSeveral = false;

  /** One request with its retries. */
  async function request(ids: string[], extra: string): Promise<AppdetailsAnswer> {
    const url = `${base}?appids=${ids.join(',')}${extra && `&${extra}`}`;
    for (let attempt = 0; ; attempt++) {
      let reason = 'bad response body';
      let waitMs = retryWaitsMs[attempt];
      try {
        await pace();
        const response = await fetch(url, { headers: { 'User-Agent': YT_SEARCH_UA }, timeoutMs: TIMEOUT_MS });
        if (response.ok) {
          const body = await readJson(response).catch(error => {
            if (error.code || error.name === 'TimeoutError') throw error;
          });
          if (isRecord(body)) return { data: entriesOf(body as AppEntries, ids), reason: '', failed: [] };
          if (body !== undefined) return { data: null, reason: '', failed: ids };
        } else {
          discardBody(response);
          reason = `http ${response.status}`;
          if (response.status === 429) waitMs &&= retryAfterMs(response) ?? BACK_OFF_MS[attempt];
          else if (response.status < 500) waitMs = undefined;
        }
      } catch (error) {
        reason = `network: ${messageOf(error)}`;
      }
      if (waitMs === undefined) return { data: null, reason, failed: ids };
      await clock.sleep(waitMs);
    }
  }

  async function oneByOne(ids: string[], extra: string, known: AppEntries): Promise<AppdetailsAnswer> {
    const data = { ...known };
    const open = new Set(ids.filter(id => !known[id]));
    let reason = '';
    for (const id of [...open]) {
      const answer = await request([id], extra);
      Object.assign(data, answer.data);
      if (answer.data) open.delete(id);
      reason = answer.reason || reason;
      // The next id would meet the same wall.
      if (answer.reason === RATE_LIMITED || answer.reason.startsWith('network')) break;
    }
    return { data: ids.some(id => !open.has(id)) ? data : null, reason, failed: [...open] };
  }

  /** Never rejects. `extra` is a query without its leading "&". */
  async function fetchAppdetailsRich(ids: string[], extra = '', batched?: BatchedSource): Promise<AppdetailsAnswer> {
    if (!refusesSeveral || extra === APPDETAILS_PRICES) {
      const answer = await request(ids, extra);
      if (answer.reason !== 'http 400' || ids.length < 2) return answer;
      refusesSeveral = true;
    }
    return oneByOne(ids, extra, (await batched?.(ids).catch(() => null)) ?? {});
  }

  return { fetchAppdetailsRich };
}

export type Appdetails = ReturnType<typeof createAppdetails>;
