import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createTrustingFetch } from './certificates.ts';

test('where a virus scanner signs the connections, requests succeed once Windows’ certificates count', async () => {
  let trusted = 0;
  const failure = (code: string) => new TypeError('fetch failed', { cause: Object.assign(new Error(), { code }) });
  const fetch = createTrustingFetch(
    async url => {
      if (url === 'expired') throw failure('CERT_HAS_EXPIRED');
      if (!trusted) throw failure('UNABLE_TO_VERIFY_LEAF_SIGNATURE');
      return new Response('news');
    },
    () => void trusted++,
  );
  await assert.rejects(fetch('expired'), { message: 'fetch failed' });
  assert.equal(trusted, 0);
  const answers = await Promise.all([fetch('one'), fetch('two')]);
  assert.deepEqual([answers.map(({ ok }) => ok), trusted], [[true, true], 1]);
});
