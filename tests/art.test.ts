// The games' pictures from the pretend internet to the screen, through the real host, over several starts.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { STORE_DIR_NAME } from '../host/media/pins/store.ts';
import { joinPath } from '../platform/paths.ts';
import { GAMES } from '../platform/standin/catalog.ts';
import { type OpenedHub, openHub } from './hub.ts';
import { until } from './until.ts';

const LONG_MS = 60_000;
const SHOWN = GAMES.slice(0, 4);
const PINNED = String(SHOWN[0]?.appid);

const steamGames = (games: typeof GAMES) => ({ added: games.map(({ name, appid }) => ({ title: name, appid })) });

const countShown = ({ page }: OpenedHub, selector: string) =>
  page.$$eval(selector, images => images.filter(image => (image as HTMLImageElement).naturalWidth > 0).length);

const holdsCover = ({ page }: OpenedHub) => page.evaluate(`__pinStore.entry('${PINNED}').art.grid.complete`);

async function seeEverything(hub: OpenedHub, fromStore: number) {
  const onHome = ':is(.gicon img, #hub-logo, .bg-layer.on img)';
  await until(async () => (await countShown(hub, onHome)) === 3, LONG_MS);
  await until(async () => (await countShown(hub, `${onHome}[src^="pinasset:"]`)) === fromStore, LONG_MS);
  await hub.page.click('#tab-library');
  await until(async () => (await countShown(hub, '#lib-grid img')) === SHOWN.length, LONG_MS);
}

test('what one start has shown, the next shows without a network; a cover missed then comes when it is back', async () => {
  const first = await openHub({
    storage: { 'zolvarin-steam-sync-v1': steamGames(SHOWN), 'zolvarin-pins-v1': [PINNED] },
  });
  await seeEverything(first, 3);
  for (const { appid } of SHOWN) assert.ok(await first.page.evaluate(`__artTest.waitSettled('${appid}')`));
  await first.page.evaluate(
    games => localStorage.setItem('zolvarin-steam-sync-v1', JSON.stringify(games)),
    steamGames(GAMES.slice(0, SHOWN.length + 1)),
  );
  await first.close({ keepPc: true });

  // The stored cover has been spoilt meanwhile: the cached one shows, and is stored anew with the next network.
  const second = await openHub({
    pcFolder: first.pcFolder,
    prepare({ app, blockingFiles }, internet) {
      blockingFiles.write(joinPath(app.profileDir(), STORE_DIR_NAME, PINNED, 'grid.jpg'), 'spoilt');
      internet.offline = true;
    },
  });
  await seeEverything(second, 2);
  assert.equal(await holdsCover(second), false);
  const missed = `${GAMES[SHOWN.length]?.name}: grid art failed to paint`;
  await until(async () => String(await second.page.evaluate('__playbackDiag()')).includes(missed), LONG_MS);

  second.internet.heal();
  await second.page.evaluate(() => dispatchEvent(new Event('online')));
  await until(async () => (await countShown(second, '#lib-grid img')) === SHOWN.length + 1, LONG_MS);
  await until(() => holdsCover(second), LONG_MS);
});
