import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { until } from '../../../tests/until.ts';
import type { Platform, SchemeRequest } from '../../platform.ts';
import { openShell } from './testing.ts';

const DOT = Buffer.from(
  '<svg xmlns="http://www.w3.org/2000/svg" width="2" height="2"><rect width="2" height="2" fill="#f00"/></svg>',
);
const FILM = Buffer.from(Array.from({ length: 400_000 }, (_, index) => index % 251));
const OPEN: Record<string, string> = { 'Access-Control-Allow-Origin': '*' };
const asked: SchemeRequest[] = [];
let cancelled = 0;

/** Sends for ever; only a page that stops loading ends it. */
const endless = () =>
  new ReadableStream<Uint8Array>({
    async pull(controller) {
      await new Promise(resolve => setTimeout(resolve, 5));
      controller.enqueue(new Uint8Array(1000));
    },
    cancel: () => void cancelled++,
  });

function prepare({ web }: Platform) {
  web.handleScheme?.('https', async request => {
    asked.push(request);
    const { pathname } = new URL(request.url);
    if (pathname === '/broken') throw new Error('No such picture.');
    if (pathname === '/endless') return { status: 200, headers: OPEN, body: endless() };
    if (pathname === '/post') return { status: 201, headers: OPEN, body: request.body };
    return { status: 200, headers: { 'Content-Type': 'image/svg+xml' }, body: DOT };
  });
  web.handleScheme?.('pinasset', async ({ url, headers }) => {
    if (url !== 'pinasset://pin/570/film.bin') return { status: 404, headers: OPEN, body: null };
    const [, first = 0, last = FILM.length - 1] = /bytes=(\d+)-(\d+)?/.exec(headers.range ?? '') ?? [];
    const part = FILM.subarray(Number(first), Number(last) + 1);
    return {
      status: headers.range ? 206 : 200,
      headers: { ...OPEN, 'Content-Range': `bytes ${first}-${last}/${FILM.length}` },
      body: part,
    };
  });
}

let shell: Awaited<ReturnType<typeof openShell>>;
before(async () => {
  shell = await openShell({ prepare });
});
after(() => shell.close());

const draw = (url: string, crossOrigin: 'anonymous' | null) =>
  shell.page.evaluate(
    async (url, crossOrigin) => {
      const picture = new Image();
      picture.crossOrigin = crossOrigin;
      picture.src = url;
      await picture.decode();
      const context = document.createElement('canvas').getContext('2d');
      context?.drawImage(picture, 0, 0);
      return [...(context?.getImageData(0, 0, 1, 1).data ?? [])];
    },
    url,
    crossOrigin,
  );

test('the host answers the page’s pictures, and their pixels can be read', async () => {
  assert.deepEqual(await draw('https://art.example/cover', 'anonymous'), [255, 0, 0, 255]);
  const { url, method, destination } = asked.at(-1) ?? {};
  assert.deepEqual(
    { url, method, destination },
    { url: 'https://art.example/cover', method: 'GET', destination: 'image' },
  );
  await assert.rejects(draw('https://art.example/broken', null));
});

test('a body reaches the host and comes back', async () => {
  const answer = await shell.page.evaluate(async () => {
    const response = await fetch('https://api.example/post', { method: 'POST', body: 'söng' });
    return [response.status, response.url, await response.text()];
  });
  assert.deepEqual(answer, [201, 'https://api.example/post', 'söng']);
});

test('a page that stops loading ends the stream', async () => {
  await shell.page.evaluate(async () => {
    const stop = new AbortController();
    const response = await fetch('https://api.example/endless', { signal: stop.signal });
    await response.body?.getReader().read();
    stop.abort();
  });
  await until(() => cancelled);
  assert.equal(cancelled, 1);
});

test('pinned files come whole and in ranges, under their own address', async () => {
  const seen = await shell.page.evaluate(async () => {
    const ask = async (name: string, headers?: Record<string, string>) => {
      const response = await fetch(`pinasset://pin/570/${name}`, { headers });
      const bytes = new Uint8Array(await response.arrayBuffer());
      return [response.status, response.url, bytes.length, bytes[0]];
    };
    const old = new XMLHttpRequest();
    const loaded = new Promise(resolve => old.addEventListener('load', resolve));
    old.open('GET', 'pinasset://pin/570/film.bin');
    old.setRequestHeader('Range', 'bytes=10-19');
    old.send();
    await loaded;
    return [
      await ask('film.bin'),
      await ask('film.bin', { Range: 'bytes=300000-300099' }),
      await ask('film.bin', { Range: 'bytes=399990-' }),
      await ask('gone.bin'),
      [old.status, old.responseURL, old.responseText.length],
    ];
  });
  const film = 'pinasset://pin/570/film.bin';
  assert.deepEqual(seen, [
    [200, film, 400_000, 0],
    [206, film, 100, 300_000 % 251],
    [206, film, 10, 399_990 % 251],
    [404, 'pinasset://pin/570/gone.bin', 0, null],
    [206, film, 10],
  ]);
});
