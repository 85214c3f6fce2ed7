// Requests through the engine's own network stack, past our scheme handlers.
import { Readable } from 'node:stream';
import { net } from 'electron';
import { attempt } from '../../common/attempt.ts';

export const NO_BODY = [204, 205, 304];

function headersOf(received: Record<string, string | string[]>): Headers {
  const headers = new Headers();
  for (const [name, values] of Object.entries(received)) {
    // Servers send letters that a header may not hold; such a header is left out.
    for (const value of [values].flat()) attempt(() => headers.append(name, value));
  }
  return headers;
}

/** `net.fetch` follows a redirect unseen or fails on it; only the older interface can hand one on. */
const requestOnce = (url: string, { method, headers, body, signal }: RequestInit) =>
  new Promise<Response>((resolve, reject) => {
    const request = net.request({
      url,
      method,
      redirect: 'manual',
      credentials: 'include',
      // The page has applied its own policy to the Referer already.
      referrerPolicy: 'unsafe-url',
      bypassCustomProtocolHandlers: true,
    });
    // Those that it refuses, such as the length, it sets by itself.
    for (const [name, value] of new Headers(headers)) attempt(() => request.setHeader(name, value));
    signal?.addEventListener('abort', () => {
      reject(signal.reason);
      request.abort();
    });
    request.on('error', reject);
    request.on('redirect', (status, _method, location) => {
      resolve(new Response(null, { status, headers: { location } }));
      request.abort();
    });
    request.on('response', answer => {
      const { statusCode: status } = answer;
      const stream = answer as unknown as Readable;
      // Closed early, it would go on downloading.
      stream.on('close', () => stream.readableEnded || request.abort());
      try {
        const received = NO_BODY.includes(status) ? null : (Readable.toWeb(stream) as ReadableStream);
        resolve(new Response(received, { status, headers: headersOf(answer.headers) }));
      } catch (error) {
        reject(error);
      }
    });
    request.end(body ? Buffer.from(body as Uint8Array) : undefined);
  });

export const sendThroughEngine: typeof fetch = (url, init = {}) =>
  init.redirect === 'manual'
    ? requestOnce(String(url), init)
    : net.fetch(String(url), { ...init, bypassCustomProtocolHandlers: true });
