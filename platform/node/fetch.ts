// Web requests through Node's own client, for both sides of the door. What it leaves hard to use
// is put right here: a time-out covers the body, an endless body ends, and a failure says what happened.
import { MIB } from '../../common/units.ts';
import type { Fetch } from '../platform.ts';

/** Films and large pictures declare their length. Whoever reads an answer that does not would collect it for ever. */
const MAX_UNDECLARED_BYTES = 32 * MIB;

const NETWORK_PROBLEMS: Record<string, string> = {
  ENOTFOUND: 'the address is not known',
  EAI_AGAIN: 'the address could not be looked up',
  ECONNREFUSED: 'the connection was refused',
  ECONNRESET: 'the connection was lost',
  ETIMEDOUT: 'there was no answer',
  UND_ERR_SOCKET: 'the connection was lost',
  UND_ERR_CONNECT_TIMEOUT: 'there was no answer',
  UND_ERR_HEADERS_TIMEOUT: 'there was no answer',
  UND_ERR_BODY_TIMEOUT: 'the answer stopped halfway',
};

/** Node says only "fetch failed" or "terminated"; the reason, with the system's code, lies in `cause`. */
function explained(error: unknown, url: string): unknown {
  const cause = (error as Error | undefined)?.cause as (Error & { code?: string }) | undefined;
  if (!cause) return error;
  const problem = NETWORK_PROBLEMS[cause.code ?? ''] ?? (cause.message || 'the request failed');
  return Object.assign(new Error(`Network error at ${new URL(url).hostname}: ${problem}`), { code: cause.code, cause });
}

interface BodyEnd {
  /** The whole body has passed, or has failed. */
  done(): void;
  /** Nobody wants the rest. The engine's own client would go on loading it after a mere cancel. */
  abort(): void;
}

/** Hands the body on; its failures are explained too, and the timer ends with it. */
function withBody(response: Response, url: string, maxBytes: number, { done, abort }: BodyEnd): Response {
  const { body, status, statusText, headers } = response;
  if (!body || status > 599) return response;
  const reader = body.getReader();
  let room = headers.has('content-length') ? Number.POSITIVE_INFINITY : maxBytes;
  const stream = new ReadableStream<Uint8Array>({
    async pull(controller) {
      try {
        const part = await reader.read();
        room -= part.value?.length ?? 0;
        if (room < 0) {
          reader.cancel().catch(() => {});
          abort();
          throw new Error(`Network error at ${new URL(url).hostname}: the answer does not end`);
        }
        if (!part.done) return controller.enqueue(part.value);
        done();
        controller.close();
      } catch (error) {
        done();
        controller.error(explained(error, url));
      }
    },
    cancel(reason) {
      done();
      const cancelled = reader.cancel(reason);
      abort();
      return cancelled;
    },
  });
  const handed = new Response(stream, { status, statusText, headers });
  Object.defineProperties(handed, { url: { value: response.url }, redirected: { value: response.redirected } });
  return handed;
}

/** `send` lets the stand-in lead the requests to its own internet. */
export const createFetch =
  (send: typeof globalThis.fetch = globalThis.fetch): Fetch =>
  async (url, { timeoutMs, signal, maxBytes = MAX_UNDECLARED_BYTES, ...options } = {}) => {
    const stop = new AbortController();
    const cancel = () => stop.abort(signal?.reason);
    const tooLate = () =>
      stop.abort(new DOMException(`no complete answer within ${(timeoutMs ?? 0) / 1000} seconds`, 'TimeoutError'));
    const timer = timeoutMs === undefined ? undefined : setTimeout(tooLate, timeoutMs);
    timer?.unref();
    const done = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', cancel);
    };
    if (signal?.aborted) cancel();
    signal?.addEventListener('abort', cancel);
    try {
      const streamed = options.body instanceof ReadableStream ? { duplex: 'half' } : {};
      const response = await send(url, { ...options, ...streamed, signal: stop.signal } as RequestInit);
      if (!response.body) done();
      return withBody(response, url, maxBytes, { done, abort: () => stop.abort() });
    } catch (error) {
      done();
      throw explained(error, url);
    }
  };
