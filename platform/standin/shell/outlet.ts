// A loopback door through which Chromium fetches answers too large, or too long, for the DevTools pipe.
import { randomUUID } from 'node:crypto';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { SchemeAnswer } from '../../platform.ts';

interface Outlet {
  /** The address of an empty page, dark like the hub. */
  emptyPage(): Promise<string>;
  /** The address at which this answer can be fetched once. */
  offer(answer: SchemeAnswer): Promise<string>;
  close(): void;
}

const EMPTY = { path: '/empty', html: '<!doctype html><body style="background:#0a0a0f">' };

/** An answer that nobody has come for by then belongs to a load that the page has dropped. */
const UNCLAIMED_MS = 30_000;

export function createOutlet(): Outlet {
  const offered = new Map<string, SchemeAnswer>();
  function withdraw(key: string) {
    const body = offered.get(key)?.body;
    offered.delete(key);
    if (body instanceof ReadableStream) body.cancel().catch(() => {});
  }
  const addressOf = async (path: string) => `http://127.0.0.1:${await listening}${path}`;
  const server = createServer((request, response) => {
    const key = request.url ?? '';
    const answer = offered.get(key);
    offered.delete(key);
    if (answer) void send(answer, response);
    else if (key === EMPTY.path) response.setHeader('content-type', 'text/html').end(EMPTY.html);
    else response.writeHead(404).end();
  });
  server.unref();
  const listening = new Promise<number>(resolve => {
    server.listen(0, '127.0.0.1', () => resolve((server.address() as AddressInfo).port));
  });

  return {
    emptyPage: () => addressOf(EMPTY.path),
    async offer(answer) {
      const key = `/${randomUUID()}`;
      offered.set(key, answer);
      setTimeout(withdraw, UNCLAIMED_MS, key).unref();
      return addressOf(key);
    },
    close() {
      server.closeAllConnections();
      server.close();
    },
  };
}

async function send({ status, headers, body }: SchemeAnswer, response: ServerResponse) {
  response.writeHead(status, headers);
  if (!body || body instanceof Uint8Array) response.end(body ?? undefined);
  // A page that stops loading closes the connection, which cancels the stream.
  else await pipeline(Readable.fromWeb(body as Parameters<typeof Readable.fromWeb>[0]), response).catch(() => {});
}
