import assert from 'node:assert/strict';
import { test } from 'node:test';
import { retryingFetch } from './retrying-fetch.ts';

test('requests find the way that only Windows knows: past a virus scanner, and through a proxy', async () => {
  const calls: string[] = [];
  const pc = { isScanned: false, proxy: '', usedProxy: '', isTrusting: false };
  const failure = (code: string) => new TypeError('fetch failed', { cause: Object.assign(new Error(), { code }) });
  const fetch = retryingFetch(
    async () => {
      if (pc.usedProxy !== pc.proxy) throw failure('ECONNREFUSED');
      if (pc.isScanned && !pc.isTrusting) throw failure('UNABLE_TO_VERIFY_LEAF_SIGNATURE');
      return new Response('news');
    },
    {
      trustCertificates() {
        calls.push('trust');
        pc.isTrusting = true;
      },
      proxyFor: async () => (pc.proxy ? `PROXY ${pc.proxy}; DIRECT` : 'DIRECT'),
      useProxy(address) {
        calls.push(`proxy ${address}`);
        pc.usedProxy = address;
      },
    },
  );
  const works = async () => (await Promise.all([fetch('https://one'), fetch('https://two')])).every(({ ok }) => ok);

  assert.ok(await works());
  // Some accelerators are both.
  Object.assign(pc, { proxy: '127.0.0.1:7890', isScanned: true });
  assert.ok(await works());
  pc.proxy = '';
  assert.ok(await works());
  assert.deepEqual(calls, ['proxy 127.0.0.1:7890', 'trust', 'proxy ']);

  pc.usedProxy = 'gone';
  await assert.rejects(fetch('https://one'), { message: 'fetch failed' }, 'where Windows knows no better');
});
