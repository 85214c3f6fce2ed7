// The network behind the page's https requests. SteamGridDB's pictures go through the host's own client first:
// the engine's stack alone did not load them reliably, and the two fail in different ways.
import { discardBody } from '../../../common/bodies.ts';
import { SERVICES } from '../../../common/services.ts';
import { isHostBelow } from '../../../common/urls.ts';
import { diagHostPath, diagReason } from '../../../common/words.ts';
import type { SchemeAnswer, SchemeRequest } from '../../../platform/platform.ts';
import type { HostParts } from '../../parts.ts';
import { YT_SEARCH_UA } from '../../web.ts';

/** Points SteamGridDB's pictures at a local replacement server; unset in normal use. */
const SGDB_IMAGE_BASE = process.env.ZOLVARIN_SGDB_IMAGE_BASE?.replace(/\/+$/, '') ?? '';
const SGDB_HEADERS = {
  'User-Agent': YT_SEARCH_UA,
  Accept: 'image/avif,image/webp,image/png,image/jpeg,image/gif,*/*;q=0.8',
};
const SGDB_TIMEOUT_MS = 30_000;
/** The engine leaves some requests pending for ever. A body, such as a film, may take as long as it needs. */
const HEADERS_TIMEOUT_MS = 60_000;
/** A picture that stalls halfway would hold its place in the cache's pool. */
const PICTURE_TIMEOUT_MS = 120_000;

export interface PageRequest extends Omit<SchemeRequest, 'body' | 'signal'> {
  body?: SchemeRequest['body'];
}

export const isPlainGet = ({ method, headers }: PageRequest) => (method || 'GET') === 'GET' && !('range' in headers);

/** The client has unpacked the body already: what the server said of the packed one no longer holds. */
export function answerOf({ status, headers: received, body }: Response): SchemeAnswer {
  const headers = Object.fromEntries(received);
  if (headers['content-encoding']) delete headers['content-length'];
  for (const name of ['content-encoding', 'transfer-encoding', 'connection', 'keep-alive']) delete headers[name];
  return { status, headers, body };
}

export function createArtTransport({ platform: { web, clock }, mainDiag }: Pick<HostParts, 'platform' | 'mainDiag'>) {
  /** A page or a script must see its redirects: they decide its origin, and what its relative names mean. */
  async function viaEngine({ url, method, headers, body, destination }: PageRequest): Promise<Response> {
    const stop = new AbortController();
    const timer = setTimeout(() => stop.abort(new DOMException('no answer', 'TimeoutError')), HEADERS_TIMEOUT_MS);
    timer.unref();
    const way = destination === 'image' ? { timeoutMs: PICTURE_TIMEOUT_MS } : { redirect: 'manual' as const };
    try {
      return await web.engineFetch(url, { method, headers, body, ...way, signal: stop.signal });
    } finally {
      clearTimeout(timer);
    }
  }

  async function fromSgdb(request: PageRequest): Promise<Response> {
    const { pathname, search } = new URL(request.url);
    const target = SGDB_IMAGE_BASE ? SGDB_IMAGE_BASE + pathname + search : request.url;
    const startedAt = clock.now();
    const log = (outcome: string) =>
      mainDiag('sgdb', `image fetch ${diagHostPath(request.url)} -> ${outcome} (${clock.now() - startedAt}ms)`);

    async function fallback(): Promise<Response | null> {
      try {
        const response = await viaEngine(SGDB_IMAGE_BASE ? { ...request, url: target, headers: {} } : request);
        log(`http ${response.status} via session fallback`);
        return response;
      } catch (error) {
        log(`session fallback failed: ${diagReason(error)}`);
        return null;
      }
    }

    let first: Response;
    try {
      first = await web.fetch(target, { headers: SGDB_HEADERS, timeoutMs: SGDB_TIMEOUT_MS });
    } catch (error) {
      log(`failed: ${diagReason(error)}`);
      return (await fallback()) ?? Promise.reject(error);
    }
    log(`http ${first.status}`);
    const second = first.ok ? null : await fallback();
    if (second) discardBody(second.ok ? first : second);
    return second?.ok ? second : first;
  }

  return function artTransportFetch(request: PageRequest): Promise<Response> {
    const isSgdb = isHostBelow(request.url, SERVICES.sgdbDomain) && isPlainGet(request);
    return isSgdb ? fromSgdb(request) : viaEngine(request);
  };
}
