import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer, request, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { makeUpPlatform } from '../../tests/made-up-platform.ts';
import { startLocalServer } from './server.ts';
import { serveOnUsualPort } from './usual-port.ts';

const open: Server[] = [];
after(() => {
  for (const server of open) server.close().closeAllConnections();
});

/** Sends the target as it is written: fetch would tidy it first. */
const get = (baseUrl: string, path: string) =>
  new Promise<{ status?: number; type?: string; referrer?: string; body: string }>((resolve, reject) => {
    request(baseUrl, { path }, async response => {
      let body = '';
      for await (const chunk of response) body += chunk;
      const { 'content-type': type, 'referrer-policy': referrer } = response.headers;
      resolve({ status: response.statusCode, type, referrer: referrer as string, body });
    })
      .on('error', reject)
      .end();
  });

/** Holds this port, or any that is free now. */
async function takePort(port = 0) {
  const server = createServer();
  await new Promise<void>(listening => server.listen(port, '127.0.0.1', listening));
  return { port: (server.address() as AddressInfo).port, free: () => new Promise(freed => server.close(freed)) };
}

test('serves the application’s files and nothing beside them', async t => {
  const { platform, root } = makeUpPlatform(t);
  mkdirSync(join(root, 'App/app'));
  writeFileSync(join(root, 'App/app/dashboard.html'), 'the dashboard');
  writeFileSync(join(root, 'App/app/Art.PNG'), 'a picture');
  writeFileSync(join(root, 'App/channel.json'), '{}');
  writeFileSync(join(root, 'App/app/hosts.txt'), 'a list');
  writeFileSync(join(root, 'secret.txt'), 'a secret');
  writeFileSync(join(root, 'App-secret.txt'), 'a secret');
  const served = await startLocalServer(platform.appFiles, []);
  assert.ok(served);
  open.push(served.server);

  const cases: [string, number, string, string][] = [
    ['/', 200, 'text/html; charset=utf-8', 'the dashboard'],
    ['/app/dashboard.html?x=1', 200, 'text/html; charset=utf-8', 'the dashboard'],
    ['/app/Art.PNG', 200, 'image/png', 'a picture'],
    ['/app/hosts.txt', 200, 'application/octet-stream', 'a list'],
    ['/../channel.json', 200, 'application/json; charset=utf-8', '{}'],
    ['/..%5csecret.txt', 403, 'text/plain', 'Forbidden'],
    ['/app/..%5c..%5csecret.txt', 403, 'text/plain', 'Forbidden'],
    ['/..%2fApp-secret.txt', 403, 'text/plain', 'Forbidden'],
    ['/app', 404, 'text/plain', 'Not found'],
    ['/app/..', 200, 'text/html; charset=utf-8', 'the dashboard'],
    ['/app%2f..', 404, 'text/plain', 'Not found'],
    ['/%E0%A4%A', 404, 'text/plain', 'Not found'],
    ['/app/%00', 404, 'text/plain', 'Not found'],
  ];
  for (const [path, status, type, body] of cases) {
    const referrer = status === 200 ? 'strict-origin-when-cross-origin' : undefined;
    assert.deepEqual(await get(served.baseUrl, path), { status, type, referrer, body }, path);
  }
});

test('takes the first free port of the list, and any other only when all are taken', async t => {
  const { appFiles } = makeUpPlatform(t).platform;
  const [taken, spare] = [await takePort(), await takePort()];
  await spare.free();

  const fixed = await startLocalServer(appFiles, [taken.port, spare.port]);
  assert.equal(fixed?.baseUrl, `http://127.0.0.1:${spare.port}`);
  assert.equal(fixed?.fixedPort, true);

  const random = await startLocalServer(appFiles, [taken.port, spare.port]);
  assert.equal(random?.fixedPort, false);
  for (const served of [fixed, random]) if (served) open.push(served.server);
  await taken.free();
});

test('a profile keeps the fixed port that it used first, and knows when it is on another', async t => {
  const [first, second] = [await takePort(), await takePort()];
  await second.free();
  const ports = [first.port, second.port];
  async function start({ platform }: ReturnType<typeof makeUpPlatform>, wasUsedBefore: boolean) {
    const served = (await serveOnUsualPort(platform, wasUsedBefore, ports)) ?? assert.fail();
    await new Promise(closed => served.server.close(closed));
    return [served.port, served.takenPort];
  }
  const taken = ({ port }: { port: number }, byHub = false) => ({ port, byHub });
  const [fresh, older] = [makeUpPlatform(t), makeUpPlatform(t)];
  assert.deepEqual(await start(fresh, false), [second.port, null]);
  assert.deepEqual(await start(older, true), [second.port, taken(first)], 'from before the record: the first port');

  await first.free();
  assert.deepEqual(await start(fresh, true), [second.port, null], 'although the first port is free now');
  assert.deepEqual(await start(older, true), [first.port, null]);

  const ofAnotherAccount = await startLocalServer(older.platform.appFiles, [second.port]);
  assert.deepEqual(await start(fresh, true), [first.port, taken(second, true)]);
  await new Promise(closed => ofAnotherAccount?.server.close(closed));
  assert.deepEqual(await start(fresh, true), [second.port, null]);
});

test('a record that cannot be read is asked again, and never overwritten', async t => {
  const [first, second] = [await takePort(), await takePort()];
  await first.free();
  const { platform, root } = makeUpPlatform(t);
  const file = join(root, 'AppData/Profile/page-port.json');
  const record = JSON.stringify({ port: second.port });
  mkdirSync(join(root, 'AppData/Profile'));
  writeFileSync(file, record);
  await second.free();
  const { readText } = platform.files;
  async function portWhenHeld(times: number, code: string) {
    platform.files.readText = async path => {
      if (times-- > 0) throw Object.assign(new Error(code), { code });
      return readText(path);
    };
    const served = (await serveOnUsualPort(platform, true, [first.port, second.port])) ?? assert.fail();
    await new Promise(closed => served.server.close(closed));
    return served.port;
  }
  assert.equal(await portWhenHeld(3, 'EBUSY'), second.port, 'a virus scanner holds it for a moment');
  assert.equal(await portWhenHeld(1, 'EIO'), first.port);
  assert.equal(readFileSync(file, 'utf8'), record);
});

test('the engine may keep a file until an update has changed it', async t => {
  const { platform, root } = makeUpPlatform(t);
  mkdirSync(join(root, 'App/app'));
  const script = join(root, 'App/app/dashboard.js');
  writeFileSync(script, 'old');
  const served = await startLocalServer(platform.appFiles, []);
  assert.ok(served);
  open.push(served.server);
  const ask = (tag = '') => fetch(`${served.baseUrl}/app/dashboard.js`, { headers: { 'If-None-Match': tag } });

  const { headers } = await ask();
  assert.equal(headers.get('cache-control'), 'no-cache');
  assert.equal((await ask(headers.get('etag') ?? '')).status, 304);
  writeFileSync(script, 'new');
  assert.equal(await (await ask(headers.get('etag') ?? '')).text(), 'new');
});
