// Leads the host's own web requests to the pretend internet, redirects included.

const REDIRECTS = [301, 302, 303, 307, 308];
const MOST_REDIRECTS = 20;

/** The machine itself is reached directly. */
const isLocal = (url: string) => ['127.0.0.1', 'localhost', '[::1]'].includes(new URL(url).hostname);

/** `fetch` as the host would meet it outside: every answer carries the address it was asked at. */
export function createPretendWeb(route: (url: string) => string): typeof globalThis.fetch {
  return async (target, init = {}) => {
    let url = new URL(String(target)).href;
    let request: RequestInit = { ...init, redirect: 'manual' };
    for (let hops = 0; hops <= MOST_REDIRECTS; hops++) {
      const response = await fetch(isLocal(url) ? url : route(url), request);
      const next = REDIRECTS.includes(response.status) ? response.headers.get('location') : null;
      if (!next || init.redirect === 'manual') {
        return Object.defineProperties(response, { url: { value: url }, redirected: { value: hops > 0 } });
      }
      if (init.redirect === 'error') throw new TypeError('fetch failed', { cause: new Error('unexpected redirect') });
      await response.body?.cancel();
      const headers = new Headers(request.headers);
      const there = new URL(next, url);
      // As Node's own client does: what was meant for one host stays there.
      if (there.origin !== new URL(url).origin) for (const name of ['cookie', 'authorization']) headers.delete(name);
      const becomesGet = response.status === 303 || (response.status < 303 && request.method === 'POST');
      request = { ...request, headers, ...(becomesGet ? { method: 'GET', body: undefined } : {}) };
      url = there.href;
    }
    throw new TypeError('fetch failed', { cause: new Error('redirect count exceeded') });
  };
}
