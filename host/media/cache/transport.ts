// The network behind the page's https requests. SteamGridDB's pictures go through the host's own client first:
// the engine's stack alone did not load them reliably, and the two fail in different ways.
import { attempt } from '../../../common/attempt.ts';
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
const MOST_REDIRECTS = 5;

export interface PageRequest extends Omit<SchemeRequest, 'body' | 'signal'> {
  body?: SchemeRequest['body'];
}

export const isPlainGet = ({ method, headers }: PageRequest) => (method || 'GET') === 'GET' && !('range' in headers);

/** Whose pictures are cached. */
export const isArtHost = (url: string) =>
  /^https:/i.test(url) && [SERVICES.steamStaticDomain, SERVICES.sgdbDomain].some(domain => isHostBelow(url, domain));

/**
 * Only between the art hosts is a redirect followed unseen. Any other goes to the page, whose engine judges it:
 * the request may be an outside frame's, which must not look into the home network through us.
 */
async function followArt(url: string, send: (url: string) => Promise<Response>): Promise<Response> {
  for (let hops = 0, at = url; ; hops++) {
    const response = await send(at);
    const location = Math.floor(response.status / 100) === 3 ? response.headers.get('location') : null;
    const next = location ? attempt(() => new URL(location, at).href, '') : '';
    if (!isArtHost(next) || !isArtHost(url) || hops === MOST_REDIRECTS) return response;
    discardBody(response);
    at = next;
  }
}

/** The client has unpacked the body already: what the server said of the packed one no longer holds. */
export function answerOf({ status, headers: received, body }: Response): SchemeAnswer {
  const headers = Object.fromEntries(received);
  if (headers['content-encoding']) delete headers['content-length'];
  for (const name of ['content-encoding', 'transfer-encoding', 'connection', 'keep-alive']) delete headers[name];
  return { status, headers, body };
}

export function createArtTransport({ platform: { web, clock }, mainDiag }: Pick<HostParts, 'platform' | 'mainDiag'>) {
  async function viaEngine({ url, method, headers, body, destination }: PageRequest): Promise<Response> {
    const timeoutMs = destination === 'image' ? PICTURE_TIMEOUT_MS : undefined;
    const stop = new AbortController();
    const timer = setTimeout(() => stop.abort(new DOMException('no answer', 'TimeoutError')), HEADERS_TIMEOUT_MS);
    timer.unref();
    const options = { method, headers, body, timeoutMs, redirect: 'manual' as const, signal: stop.signal };
    const send = (address: string) => web.engineFetch(address, options);
    try {
      return await (destination === 'image' ? followArt(url, send) : send(url));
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
      const options = { headers: SGDB_HEADERS, timeoutMs: SGDB_TIMEOUT_MS, redirect: 'manual' as const };
      first = await followArt(target, address => web.fetch(address, options));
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
