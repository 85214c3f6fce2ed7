import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import type { Platform } from '../../platform.ts';
import { openShell } from './testing.ts';

type Desktop = Record<string, (...args: unknown[]) => Promise<unknown>>;
declare const desktop: Desktop;

const moves: { x: number; y: number }[] = [];

function prepare({ bridge, system }: Platform) {
  bridge.answerBlocking('getVersion', () => '1.2.3');
  bridge.answerBlocking('winDragStart', sent => sent);
  bridge.answerBlocking('isFullscreen', () => {
    throw new Error('Nobody knows.');
  });
  bridge.onNotice('winDragMove', () => moves.push(system.cursor()));
  bridge.answer('fetchNews', async waitMs => {
    await new Promise(resolve => setTimeout(resolve, Number(waitMs)));
    return { ok: true, items: [] };
  });
  bridge.answer('mainDiag', () => {
    throw new Error('No log today.');
  });
  bridge.answer('artEnsure', sent => sent);
}

const FRAMES = `<iframe srcdoc="<p>inside"></iframe><iframe src="/"></iframe><iframe src="https://other.example/"></iframe>`;
const html = `<script>
  window.firstRead = desktop.getVersion();
  desktop.onSteamStatus(status => (window.statuses ??= []).push(status.state));
  desktop.onSteamStatus('no function');
  if (top === window) document.write('${FRAMES.replaceAll("'", "\\'")}');
</script>`;

let shell: Awaited<ReturnType<typeof openShell>>;
before(async () => {
  shell = await openShell({ html, prepare, sites: { 'https://other.example/': '<p>elsewhere' } });
});
after(() => shell.close());

test('a waiting read is answered before the page shows anything', async () => {
  assert.equal(await shell.page.evaluate('firstRead'), '1.2.3');
  assert.equal(await shell.page.evaluate(() => desktop.isFullscreen?.()), undefined);
});

test('requests are answered in any order, and a throw rejects', async () => {
  const order = await shell.page.evaluate(async () => {
    const seen: unknown[] = [];
    await Promise.all([150, 1, 70].map(waitMs => desktop.fetchNews?.(waitMs).then(() => seen.push(waitMs))));
    return [...seen, await desktop.mainDiag?.().catch(error => error.message)];
  });
  assert.deepEqual(order, [1, 70, 150, 'No log today.']);
});

test('records cross as copies, whatever they hold', async () => {
  const games = { games: [{ name: "O'Brien's “Tüür” \u2028 </script>", hours: 0.5, more: null }] };
  assert.deepEqual(await shell.page.evaluate(sent => desktop.artEnsure?.(sent), games), games);
});

test('the cursor is where the page last saw it', async () => {
  await shell.page.mouse.move(300, 200);
  await shell.page.evaluate(() => void desktop.winDragMove?.());
  await shell.page.mouse.move(310, 205);
  await shell.page.evaluate(() => void desktop.winDragMove?.());
  const [first, second] = moves;
  assert.deepEqual([Number(second?.x) - Number(first?.x), Number(second?.y) - Number(first?.y)], [10, 5]);
});

test('pushes arrive in order', async () => {
  const { bridge } = shell.platform;
  for (const state of ['a', 'b', 'c']) bridge.push(shell.window, 'onSteamStatus', { state });
  bridge.push(null, 'onSteamStatus', { state: 'nobody' });
  await shell.page.waitForFunction('window.statuses?.length === 3');
  assert.deepEqual(await shell.page.evaluate('statuses'), ['a', 'b', 'c']);
});

test('only the window’s own page has the bridge', async () => {
  const frames = shell.page.frames().filter(frame => frame !== shell.page.mainFrame());
  assert.equal(frames.length, 3);
  for (const frame of frames) {
    assert.deepEqual(await frame.evaluate('[typeof desktop, typeof __shell]'), ['undefined', 'undefined']);
  }
  await shell.page.goto('https://other.example/');
  assert.deepEqual(await shell.page.evaluate('[typeof desktop, typeof __shell]'), ['undefined', 'undefined']);
  shell.platform.bridge.push(shell.window, 'onSteamStatus', { state: 'secret' });
  // A page that knows how the calls travel still gets no answer.
  const forged = await shell.page.evaluate(async () => {
    const sent = JSON.stringify({ token: 'guess', at: null, sent: {} });
    return (await fetch('https://bridge.invalid/getVersion', { method: 'POST', body: sent })).text();
  });
  assert.equal(forged, '');
  await shell.page.goto(shell.home);
  assert.equal(await shell.page.evaluate('firstRead'), '1.2.3');
});
