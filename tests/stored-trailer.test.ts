// A pinned game's trailer, from Steam's video server to the disk and into the page's player.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { GAMES } from '../platform/standin/catalog.ts';
import { openHub } from './hub.ts';
import { until } from './until.ts';

const LONG_MS = 60_000;
const screen = { width: 1024, height: 600 };
const [{ appid, name: title } = assert.fail()] = GAMES;

const STORE_TRAILER = `desktop.fetchTrailer({ appid: ${appid} }).then(({ trailer: { id, name, hls } }) => {
  const trailer = { source: 'steam', movieId: id, name, hls };
  return desktop.pinStoreSync({ games: [{ key: '${appid}', appid: ${appid}, title: '', art: {}, trailer }] });
})`;

/** Plays from the last segment on, and answers whether picture and sound were decoded. */
const PLAY = `new Promise((resolve, reject) => {
  const video = Object.assign(document.createElement('video'), { muted: true });
  const player = new Hls({ startPosition: 9 });
  player.on(Hls.Events.ERROR, (_, { fatal, details }) => fatal && reject(new Error(details)));
  player.loadSource('pinasset://pin/${appid}/trailer.m3u8');
  player.attachMedia(video);
  video.ontimeupdate = () => video.currentTime > 9.5 && resolve([video.videoWidth > 0, video.webkitAudioDecodedByteCount > 0]);
  video.play().catch(reject);
})`;

test('a trailer stored at one start plays with its sound at the next, without a network', async () => {
  const first = await openHub({
    screen,
    storage: { 'zolvarin-steam-sync-v1': { added: [{ title, appid }] }, 'zolvarin-pins-v1': [String(appid)] },
  });
  await first.page.evaluate(`__artTest.waitSettled('${appid}').then(() => __pinStore.waitSettled('${appid}'))`);
  // The page's own syncs may replace ours while it waits, so it is sent until it has been taken.
  await until(async () => {
    await first.page.evaluate(STORE_TRAILER);
    return first.page.evaluate(`__pinStore.entry('${appid}')?.trailer?.complete`);
  }, LONG_MS);
  await first.close({ keepPc: true });

  const { page } = await openHub({
    screen,
    pcFolder: first.pcFolder,
    prepare(_, internet) {
      internet.offline = true;
    },
  });
  await page.addScriptTag({ url: 'hls.min.js' });
  assert.deepEqual(await page.evaluate(PLAY), [true, true]);
});
