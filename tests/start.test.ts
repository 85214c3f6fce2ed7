import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pathToFileURL } from 'node:url';
import { application, type OpenedPage, openPage, type PageOptions } from './page.ts';
import { logged } from './reading.ts';

/** Opens the page and checks that nothing broke. */
async function withPage(options: PageOptions, look: (opened: OpenedPage) => Promise<void>) {
  const opened = await openPage(options);
  await look(opened);
  assert.deepEqual(opened.errors, []);
  await opened.close();
}

const storedIn = ({ page }: OpenedPage) => page.evaluate(() => ({ ...localStorage }) as Record<string, string>);

test('the page starts without a host and leaves a new profile open for the first run', () =>
  withPage({ firstRun: true }, async opened => {
    assert.equal(await opened.page.title(), 'Zolvarin');
    const stored = await storedIn(opened);
    assert.equal(stored['zolvarin-live-trailers-v1'], '{}');
    assert.equal(stored['zolvarin-settings-v1'], undefined);
    const log = await logged(opened.page);
    assert.match(log[0] ?? '', /^\[app\] performance tier: /);
    assert.ok(log.includes('[app] dashboard loaded'));
  }));

test('every feature has opened its door', () =>
  withPage({}, async ({ page }) => assert.deepEqual(await page.evaluate('__unopenedDoors()'), [])));

test('the tier is decided before the page is drawn, and can be pinned', async () => {
  const tierOf = ({ page }: OpenedPage) =>
    page.evaluate(() => [
      (globalThis as unknown as { __perfTierInfo: { tier: string } }).__perfTierInfo.tier,
      document.documentElement.className.match(/perf-\w+/g)?.join(' '),
    ]);
  for (const tier of ['weak', 'strong']) {
    await withPage({ storage: { 'zolvarin-perf-tier': tier } }, async opened =>
      assert.deepEqual(await tierOf(opened), [tier, `perf-${tier}`]),
    );
  }
});

test('a library from an older version moves over at the first start', () =>
  withPage(
    {
      firstRun: true,
      desktop: () => ({
        isDesktop: true,
        getMigratedStore: () => ({
          'game-dashboard-custom-games-v1': '[{"id":"a","name":"Lantern"}]',
          'game-dashboard-pins-v1': '["custom-a"]',
          'game-dashboard-settings-v1': '{"profileName":"Kim","uiVolume":0.9}',
        }),
        ackMigratedStore: async () => localStorage.setItem('acknowledged', 'yes'),
      }),
    },
    async opened => {
      const stored = await storedIn(opened);
      assert.equal(stored['zolvarin-pins-v1'], '["custom-a"]');
      assert.equal(stored.acknowledged, 'yes');
      assert.deepEqual(
        Object.keys(stored).filter(key => key.startsWith('game-dashboard-')),
        [],
      );
      const settings = JSON.parse(stored['zolvarin-settings-v1'] ?? '');
      assert.deepEqual([settings.profileName, settings.uiVolume], ['Kim', 0.5]);
      assert.ok(JSON.parse(stored['zolvarin-firstseen-v1'] ?? '')['custom-a'] > 0);
    },
  ));

test('the page starts with a full storage, a blocked one, and a host that answers nothing', async () => {
  // the engine holds about five million characters
  const full = { 'zolvarin-apps-v1': [{ title: 'Player' }], filler: 'x'.repeat(5_242_000) };
  await withPage({ storage: full }, async opened =>
    assert.match((await storedIn(opened))['zolvarin-apps-v1'] ?? '', /Player/),
  );
  await withPage(
    {
      desktop: () => {
        Object.defineProperty(window, 'localStorage', {
          get() {
            throw new DOMException('blocked', 'SecurityError');
          },
        });
        const silent = () => {
          throw new Error('no host');
        };
        return new Proxy({}, { get: (_, name) => (name === 'then' ? undefined : silent) });
      },
    },
    async opened => assert.ok((await logged(opened.page)).includes('[app] dashboard loaded')),
  );
});

test('the page starts from disk', () =>
  withPage({}, async opened => {
    await opened.page.goto(pathToFileURL(`${application}/app/dashboard.html`).href);
    assert.ok((await logged(opened.page)).includes('[app] dashboard loaded'));
  }));
