// A pretend internet: one loopback server that answers as the outside services do.
// The real address arrives in `?u=` or as the Host header. A new service is one file in `services/` and one row in its list.

import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { type AddressInfo, connect, type Socket } from 'node:net';
import { gzipSync } from 'node:zlib';
import { sleep } from '../../../common/sleep.ts';
import { isInDomain } from '../../../common/urls.ts';
import { createFetch } from '../../node/fetch.ts';
import type { Fetch } from '../../platform.ts';
import { createPretendWeb } from '../web.ts';
import { type Answer, html, type Service, type Visit } from './answers.ts';
import { type Failure, failWith } from './failures.ts';
import { SERVICES_ONLINE } from './services/index.ts';

export type { Answer, Visit } from './answers.ts';
export type { Failure } from './failures.ts';

export interface Internet {
  /** Where it listens, ready for `?u=`. */
  url: string;
  /** The host's own client on this internet. */
  fetch: Fetch;
  /** A connection for a library with an https client of its own: it then speaks plain http here. */
  connect(): Promise<Socket>;
  /** Every address asked for, in order. */
  visits: Visit[];
  /** Lets a test read and change what a service keeps. */
  remembered: Visit['remembered'];
  /** Answers one address in place of whoever lives there; a text is a page. */
  serve(url: string, answer: string | Answer | ((visit: Visit) => Answer)): void;
  /** Every address that contains the text fails that way until `heal`, or for so many requests. */
  fail(part: string, failure: Failure, times?: number): void;
  heal(): void;
  offline: boolean;
  /** How long each request is under way; none, unless a measurement wants the pace of a real line. */
  latencyMs: number;
  close(): void;
}

export interface InternetOptions {
  /** Stand before the usual ones. */
  services?: readonly Service[];
}

function addressOf({ url = '/', headers: { host = '127.0.0.1' } }: IncomingMessage) {
  const asked = new URL(url, `https://${host}`);
  return asked.hostname === '127.0.0.1' ? asked.searchParams.get('u') : asked.href;
}

async function bodyOf(request: IncomingMessage) {
  const parts: Buffer[] = [];
  for await (const part of request) parts.push(part);
  return Buffer.concat(parts).toString();
}

/** The asked piece of a film or song, as seeking players want it. */
function piece(body: Buffer, range = '') {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(range) ?? [];
  if (from === undefined || to === undefined || from + to === '') return null;
  const start = from ? Number(from) : Math.max(0, body.length - Number(to));
  const end = from && to ? Math.min(Number(to), body.length - 1) : body.length - 1;
  const whole = { 'Content-Range': `bytes */${body.length}` };
  if (start > end) return { status: 416, headers: whole, bytes: Buffer.alloc(0) };
  const headers = { 'Content-Range': `bytes ${start}-${end}/${body.length}` };
  return { status: 206, headers, bytes: body.subarray(start, end + 1) };
}

function send(response: ServerResponse, { url, method, headers: asked }: Visit, answer: Answer, cors: boolean) {
  const { status = 200, body = '' } = answer;
  const headers: Record<string, string> = { ...answer.headers };
  for (const name of Object.keys(headers)) {
    // In a browser the cookie would land on this machine's own address.
    if (name.toLowerCase() === 'set-cookie' && asked.host !== url.host) delete headers[name];
    if (name.toLowerCase() === 'location') headers[name] = new URL(headers[name] ?? '', url).href;
  }
  if (cors) headers['Access-Control-Allow-Origin'] = '*';

  let bytes: Buffer = Buffer.from(body as Uint8Array);
  let code = status;
  const isText = /text|json|javascript|xml/.test(headers['Content-Type'] ?? '');
  if (isText && bytes.length > 1000 && asked['accept-encoding']?.includes('gzip')) {
    headers['Content-Encoding'] = 'gzip';
    bytes = gzipSync(bytes);
  } else if (!isText && status === 200) {
    headers['Accept-Ranges'] = 'bytes';
    const part = piece(bytes, asked.range);
    if (part) {
      code = part.status;
      bytes = part.bytes;
      Object.assign(headers, part.headers);
    }
  }
  response.writeHead(code, { ...headers, 'Content-Length': bytes.length });
  response.end(method === 'HEAD' ? undefined : bytes);
}

/** What a browser asks before a request with headers of its own. */
function answerPreflight(response: ServerResponse, { headers }: Visit, cors: boolean) {
  const allowed = {
    'Access-Control-Allow-Origin': '*',
    'Access-Control-Allow-Methods': 'GET, HEAD, POST, PUT, DELETE',
    'Access-Control-Allow-Headers': headers['access-control-request-headers'] ?? '*',
  };
  response.writeHead(cors ? 204 : 405, cors ? allowed : {}).end();
}

export async function startInternet({ services = [] }: InternetOptions = {}): Promise<Internet> {
  const all = [...services, ...SERVICES_ONLINE];
  const pages = new Map<string, string | Answer | ((visit: Visit) => Answer)>();
  const failures = new Map<string, { failure: Failure; left: number }>();
  const states = new Map<unknown, unknown>();

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const address = addressOf(request);
    if (!address) return response.writeHead(404).end();
    const visit: Visit = {
      url: new URL(address),
      method: request.method ?? 'GET',
      headers: request.headers as Visit['headers'],
      body: await bodyOf(request),
      remembered: internet.remembered,
    };
    const { url, method } = visit;
    if (internet.offline) return response.destroy();
    internet.visits.push(visit);
    if (internet.latencyMs) await sleep(internet.latencyMs);

    const [, trouble] = [...failures].find(([part, { left }]) => left > 0 && url.href.includes(part)) ?? [];
    if (trouble) {
      trouble.left--;
      return failWith(trouble.failure, response, url);
    }

    const page = pages.get(url.href);
    const here = all.filter(({ hosts }) => hosts.some(host => isInDomain(url.hostname, host)));
    // Nobody lives there.
    if (page === undefined && !here.length) return response.destroy();
    const cors = page !== undefined || here.some(service => service.cors);
    if (method === 'OPTIONS') return answerPreflight(response, visit, cors);
    if (page !== undefined) {
      const made = typeof page === 'function' ? page(visit) : page;
      return send(response, visit, typeof made === 'string' ? html(made) : made, cors);
    }
    for (const service of here) {
      const found = await service.answer(visit);
      if (found) return send(response, visit, found, service.cors ?? false);
    }
    send(response, visit, html('<h1>Not found</h1>', 404), cors);
  }

  const server = createServer((request, response) => {
    answer(request, response).catch(error => {
      console.warn(`[internet] ${request.url}: ${error.message}`);
      response.destroy();
    });
  });
  // Real services keep an idle connection for a minute or more. Node's server ends it after 5 s, and on a busy machine
  // that was just when the hub used it again: the request was lost.
  server.keepAliveTimeout = 0;
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));

  const home = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  const internet: Internet = {
    url: home,
    fetch: createFetch(createPretendWeb(url => `${home}?u=${encodeURIComponent(url)}`)),
    connect: async () => connect(Number(new URL(home).port), '127.0.0.1'),
    visits: [],
    remembered<State>(create: () => State) {
      if (!states.has(create)) states.set(create, create());
      return states.get(create) as State;
    },
    serve: (url, page) => void pages.set(new URL(url).href, page),
    fail: (part, failure, times = Number.POSITIVE_INFINITY) => void failures.set(part, { failure, left: times }),
    heal() {
      failures.clear();
      internet.offline = false;
    },
    offline: false,
    latencyMs: 0,
    close() {
      server.closeAllConnections();
      server.close();
    },
  };
  return internet;
}
