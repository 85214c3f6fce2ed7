/*
 * Checks the pretend internet from the outside, through the same client that it hands to its
 * users. Each test starts a server of its own and then asks for addresses, sets pages or failures,
 * and looks at what the client makes of them. State lasts for the whole test, so a failure set in
 * one step still holds in the next until it is replaced or healed.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { redirect, text } from './answers.ts';
import { type Failure, type InternetOptions, startInternet } from './index.ts';

/**
 * Closing also ends connections that a silent or endless answer left open. `close` can be passed
 * on bare because it does not use `this`.
 */
async function online(t: TestContext, options?: InternetOptions) {
  const internet = await startInternet(options);
  t.after(internet.close);
  return { internet, fetch: internet.fetch };
}

const COVER = 'https://cdn.cloudflare.steamstatic.com/steam/apps/9100010/library_600x900.jpg';

test('a service answers at its real address, and redirects end where they lead', async t => {
  const { internet, fetch } = await online(t);
  const cover = await fetch(COVER);
  assert.equal(cover.headers.get('content-type'), 'image/jpeg');
  assert.equal(cover.headers.get('access-control-allow-origin'), '*');
  assert.equal((await fetch(COVER, { headers: { Range: 'bytes=0-9' } })).status, 206);
  assert.equal((await fetch(COVER.replace('9100010', '1'))).status, 404);

  // The later `headers` replace those of `redirect` as a whole, so only its status 301 remains.
  // `new` is resolved against `/old`.
  internet.serve('https://a.example/old', {
    ...redirect('../new?x=1', 301),
    headers: { Location: 'new', 'Set-Cookie': 'a=1' },
  });
  internet.serve('https://a.example/new', redirect('https://b.example/', 307));
  internet.serve('https://b.example/', ({ headers }) => text(`cookie: ${headers.cookie}`));
  // The cookie is meant for the first host and must not follow the redirect to another one.
  const moved = await fetch('https://a.example/old', { headers: { Cookie: 'secret' } });
  assert.deepEqual([moved.url, await moved.text()], ['https://b.example/', 'cookie: undefined']);
  const stopped = await fetch('https://a.example/old', { redirect: 'manual' });
  assert.equal(stopped.headers.get('location'), 'https://a.example/new');
  assert.equal(stopped.headers.get('set-cookie'), null);
  await assert.rejects(fetch('https://nobody.example/'), /Network error at nobody.example/);
});

test('the internet fails in every way a test asks for, and recovers', async t => {
  const { internet, fetch } = await online(t);
  const read = async (timeoutMs = 30_000) => (await fetch(COVER, { timeoutMs })).arrayBuffer();
  const failures: [Failure, RegExp][] = [
    ['dropped', /Network error/],
    ['cut', /Network error/],
    ['endless', /does not end/],
    ['silent', /no complete answer/],
    ['garbled', /incorrect header check/],
    ['circle', /redirect count exceeded/],
  ];
  // All rounds use the same part of the address, so each failure replaces the one before.
  for (const [failure, message] of failures) {
    internet.fail('steamstatic', failure);
    // Only the silent case has to wait for the time limit, so it gets a short one.
    await assert.rejects(read(String(message).includes('complete') ? 100 : undefined), message, String(failure));
  }
  internet.fail('steamstatic', 'endless');
  assert.equal((await fetch(COVER, { method: 'HEAD' })).status, 200);
  internet.fail('steamstatic', 503);
  assert.equal((await fetch(COVER)).status, 503);
  internet.offline = true;
  await assert.rejects(read(), /Network error/);
  internet.heal();
  assert.ok((await read()).byteLength > 1000);
});
