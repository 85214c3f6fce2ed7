// Keeps the pictures that the page loads from Steam and SteamGridDB, so that each is fetched once.
// It never decides which picture is shown, and never stores an error.
import { attempt } from '../../../common/attempt.ts';
import { discardBody } from '../../../common/bodies.ts';
import { diagErrText } from '../../../common/diag.ts';
import { textsOf } from '../../../common/records.ts';
import { MIB } from '../../../common/units.ts';
import { extForUrl, hostOf, UNKNOWN_EXT } from '../../../common/urls.ts';
import type { BlockingFiles, Files, SchemeAnswer } from '../../../platform/platform.ts';
import { isImageContentType, looksLikeHtmlDocument, pictureTypeOf } from '../pictures.ts';
import { readBytes } from '../requests.ts';
import { createCacheDisk } from './disk.ts';
import { createEviction } from './eviction.ts';
import { createFetchPool } from './fetch-pool.ts';
import { relayAndCollect } from './relay.ts';
import { answerOf, isArtHost, isPlainGet, type PageRequest } from './transport.ts';

const MAX_FILE_BYTES = 16 * MIB;
const TWIN_WAIT_MS = 10_000;
const STORES_PER_PRUNE = 100;
const GONE = [404, 410];

export interface ArtCacheOptions {
  dir: string;
  files: Files;
  blockingFiles: BlockingFiles;
  fetchFn(request: PageRequest): Promise<Response>;
  now?(): number;
  onDiag?(text: string): void;
}

/** How a load ended; null for a failure. */
type Outcome = { bytes: Uint8Array; type: string } | null;

/** Where the page's latest bytes of a picture came from. */
type Origin = 'network' | 'disk' | 'nowhere';

const isArtRequest = (url: string, destination: string) =>
  isArtHost(url) && (destination === 'image' || extForUrl(url) !== UNKNOWN_EXT);

/** "no-store" keeps the engine from holding a second copy of its own. */
const responseFrom = (body: SchemeAnswer['body'], type: string): SchemeAnswer => ({
  status: 200,
  headers: { 'Content-Type': type, 'Cache-Control': 'no-store' },
  body,
});

const fromDisk = (url: string, bytes: Uint8Array) => responseFrom(bytes, pictureTypeOf(extForUrl(url), bytes));
const typeOfUrl = (url: string) => pictureTypeOf(extForUrl(url));
const declaredType = ({ headers }: Response) => headers.get('content-type') ?? '';

/** Why this answer holds no picture; "" when it does. */
function refusalOf(response: Response): string {
  const [status, type] = [`http ${response.status}`, declaredType(response)];
  if (!response.ok) return status;
  return isImageContentType(type) ? '' : `${status} with non-image content-type "${type}"`;
}

export function createArtCache({ fetchFn, now = Date.now, onDiag, ...place }: ArtCacheOptions) {
  const report = (text: string) => void attempt(() => onDiag?.(text));
  const diskOptions = { ...place, now, report };
  const disk = createCacheDisk(diskOptions);
  const eviction = createEviction(disk, diskOptions);
  const pooled = createFetchPool();
  const inFlight = new Map<string, Promise<Outcome>>();
  const origins = new Map<string, Origin>();
  let stores = 0;

  async function store(url: string, bytes: Uint8Array) {
    try {
      await disk.store(url, bytes);
      if (++stores % STORES_PER_PRUNE === 0) void eviction.prune();
    } catch {
      // A full disk costs this copy only.
    }
  }

  /** Registers the one load of an address. Answers the function that ends it and stores what it brought. */
  function beginLoad(url: string) {
    let tellTwins: ((outcome: Outcome) => void) | undefined;
    inFlight.set(
      url,
      new Promise(resolve => {
        tellTwins = resolve;
      }),
    );
    return async function settle(outcome: Outcome) {
      if (!tellTwins) return;
      tellTwins(outcome);
      tellTwins = undefined;
      if (outcome?.bytes.length && !looksLikeHtmlDocument(outcome.bytes)) {
        origins.set(url, 'network');
        await store(url, outcome.bytes);
      } else origins.set(url, 'nowhere');
      // Only now: a request between the last byte and the finished file would load the picture again.
      inFlight.delete(url);
    };
  }

  async function awaitTwin(load: Promise<Outcome>): Promise<SchemeAnswer | null> {
    const outcome = await new Promise<Outcome>(resolve => {
      const timer = setTimeout(resolve, TWIN_WAIT_MS, null);
      void load.then(resolve).then(() => clearTimeout(timer));
    });
    return outcome && responseFrom(outcome.bytes, outcome.type);
  }

  /** `older` takes the place of a picture that cannot be loaded now, but not of one that is gone. */
  async function loadForPage(request: PageRequest, older: SchemeAnswer | null): Promise<SchemeAnswer> {
    const { url } = request;
    const settle = beginLoad(url);
    let response: Response;
    try {
      // The slot is free again at the headers, so a load that the page has left cannot stall the pool.
      response = await pooled('demand', () => fetchFn(request));
    } catch (error) {
      report(`fetch failed for ${hostOf(url)}: ${diagErrText(error)}`);
      void settle(null);
      return older ?? Promise.reject(error);
    }
    const refusal = refusalOf(response);
    if (refusal) {
      report(`fetch ${hostOf(url)} -> ${refusal} (not cached)`);
      void settle(null);
      if (!older || GONE.includes(response.status)) return answerOf(response);
      discardBody(response);
      return older;
    }
    const type = declaredType(response) || typeOfUrl(url);
    const body = relayAndCollect(response.body ?? new Blob([]).stream(), {
      limit: MAX_FILE_BYTES,
      onEnd: bytes => void settle(bytes && { bytes, type }),
      onError: error => report(`fetch stream failed for ${hostOf(url)}: ${diagErrText(error)}`),
    });
    return responseFrom(body, type);
  }

  /** Null when the caller must fetch the request itself. Rejects when the network does. */
  async function handle(request: PageRequest): Promise<SchemeAnswer | null> {
    const { url, destination } = request;
    if (!isArtRequest(url, destination) || !isPlainGet(request)) return null;
    const stored = await disk.read(url);
    const held = stored && fromDisk(url, stored.bytes);
    if (stored?.isFresh) {
      origins.set(url, 'disk');
      return held;
    }
    const twin = inFlight.get(url);
    const answer = (twin ? await awaitTwin(twin) : await loadForPage(request, held)) ?? held;
    if (answer && answer === held) origins.set(url, 'disk');
    return answer;
  }

  async function loadWhole(url: string): Promise<Outcome> {
    try {
      const response = await fetchFn({ url, method: 'GET', headers: {}, destination: 'image' });
      const refusal = refusalOf(response);
      if (!refusal) {
        const { bytes } = await readBytes(response, MAX_FILE_BYTES);
        return bytes?.length ? { bytes, type: declaredType(response) || typeOfUrl(url) } : null;
      }
      discardBody(response);
      report(`warm fetch ${hostOf(url)} -> ${refusal} (not cached)`);
    } catch (error) {
      report(`warm fetch failed for ${hostOf(url)}: ${diagErrText(error)}`);
    }
    return null;
  }

  async function isMissing(url: string) {
    return isArtRequest(url, 'image') && !(await disk.read(url))?.isFresh;
  }

  async function warmAll(urls: string[]) {
    // Disk reads end in any order; the loads must start in the list's, which has the first screen first.
    const missing = await Promise.all(urls.map(isMissing));
    for (const url of urls.filter((_, at) => missing[at])) {
      if (inFlight.has(url)) continue;
      const settle = beginLoad(url);
      void pooled('warm', async () => settle(await loadWhole(url)));
    }
  }

  return {
    handle,
    isArtRequest,
    /** Pre-fetches in the background; answers how many addresses it took. */
    warm(urls: unknown): number {
      const wanted = textsOf(urls);
      void warmAll(wanted);
      return wanted.length;
    },
    /** A picture that is kept has a new address: it is loaded at once, since the page may next ask without a network. */
    follow(from: string, to: string) {
      if (disk.index.has(from)) void warmAll([to]);
    },
    ...eviction,
    /** Undefined for a picture that the page has not asked for. */
    originOf: (url: string) => origins.get(url),
  };
}

export type ArtCache = ReturnType<typeof createArtCache>;
