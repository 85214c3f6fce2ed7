/*
 * Tries the web client against small servers on this machine, and once against a sender made up in
 * the test. The cases concern what happens after the headers have arrived: a body that stalls,
 * breaks off, does not end or is given up. In most of them `fetch` itself therefore succeeds and
 * the failure shows on reading the body. Redirects are followed between two servers to see which
 * address and which cookie arrive.
 */
import assert from 'node:assert/strict';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { test } from 'node:test';
import { createFetch } from './fetch.ts';

const fetch = createFetch();

async function serve(answer: RequestListener) {
  // Port 0 lets the system choose a free one, which is read back once the server listens.
  const server = createServer(answer).listen(0, '127.0.0.1');
  await new Promise(listening => server.once('listening', listening));
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    [Symbol.asyncDispose]: async () => {
      // `close` alone would wait for open connections, and several tests leave an answer
      // unfinished on purpose.
      server.closeAllConnections();
      server.close();
    },
  };
}

test('a time-out covers the body, and a cancel is told apart from it', async () => {
  // The answer is begun and never ended, so the headers arrive in time and the limit strikes while
  // the body is read.
  await using slow = await serve((_request, response) => response.write('first half'));
  const response = await fetch(slow.url, { timeoutMs: 800 });
  await assert.rejects(response.text(), { name: 'TimeoutError', message: 'no complete answer within 0.8 seconds' });

  const stop = new AbortController();
  const cancelled = await fetch(slow.url, { signal: stop.signal, timeoutMs: 5000 });
  stop.abort();
  await assert.rejects(cancelled.text(), { name: 'AbortError' });
  // This signal was aborted before the call, so no abort event will come. Its state has to be
  // checked at the start.
  await assert.rejects(fetch(slow.url, { signal: stop.signal }), { name: 'AbortError' });
});

test('a body that nobody reads to its end ends the request', async () => {
  const signals: AbortSignal[] = [];
  const deaf = createFetch(async (_, init) => {
    if (init?.signal) signals.push(init.signal);
    return new Response(new ReadableStream({ pull: body => body.enqueue(new Uint8Array(1000)) }));
  });
  await (await deaf('https://a.example/')).body?.cancel();
  // Pieces of 1000 bytes use up the 5000 after five; the sixth brings the room to -1000 and the
  // read fails.
  await assert.rejects((await deaf('https://a.example/', { maxBytes: 5000 })).text(), /does not end/);
  // Both ways of leaving a body must abort the request itself, not just the stream that was handed
  // out.
  assert.deepEqual(
    signals.map(({ aborted }) => aborted),
    [true, true],
  );
});

test('a long answer is read whole only when it declares its length', async () => {
  // One MiB above the limit for answers that do not declare a length.
  const film = Buffer.alloc(33 * 1024 * 1024);
  await using declared = await serve((_request, response) => response.end(film));
  // `write` without `end` sends no content-length, whereas `end` with the whole buffer above
  // declares it.
  await using endless = await serve((_request, response) => response.write(film));
  assert.equal((await (await fetch(declared.url)).arrayBuffer()).byteLength, film.length);
  await assert.rejects((await fetch(endless.url)).arrayBuffer(), /the answer does not end/);
});

test('a network failure says what happened and keeps the code', async () => {
  const closed = await serve(() => {});
  // The port was in use a moment ago and is closed now, so a connection to it is refused.
  await closed[Symbol.asyncDispose]();
  await assert.rejects(fetch(closed.url), {
    code: 'ECONNREFUSED',
    message: 'Network error at 127.0.0.1: the connection was refused',
  });

  await using broken = await serve((_request, response) => {
    // Promises 100 bytes, sends 9 and drops the connection. The error then comes from the body and
    // must still carry its code.
    response.writeHead(200, { 'content-length': 100 }).write('only this', () => response.destroy());
  });
  const response = await fetch(broken.url);
  await assert.rejects(response.text(), { code: 'UND_ERR_SOCKET' });
});

test('the final address is known, and a cookie stays with its own site', async () => {
  const cookies: (string | undefined)[] = [];
  await using other = await serve((request, response) => {
    cookies.push(request.headers.cookie);
    response.end('there');
  });
  await using site = await serve((request, response) => {
    cookies.push(request.headers.cookie);
    if (request.url === '/away') response.writeHead(302, { location: `${other.url}/end` });
    if (request.url === '/on') response.writeHead(302, { location: '/end' });
    response.end('here');
  });
  const headers = { Cookie: 'sign-in=mine' };
  // The body is wrapped in a new Response, whose own address would be empty; this shows that the
  // final one is carried over.
  assert.equal((await fetch(`${site.url}/on`, { headers })).url, `${site.url}/end`);
  const response = await fetch(`${site.url}/away`, { headers });
  assert.equal(response.url, `${other.url}/end`);
  assert.equal(await response.text(), 'there');
  // Both requests of the first redirect and the first of the second carry the cookie. The other
  // server has another port, hence another origin, and gets none.
  assert.deepEqual(cookies, ['sign-in=mine', 'sign-in=mine', 'sign-in=mine', undefined]);
});
