// Trailers and music in the whole hub, with media that really play.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'puppeteer-core';
import { STORE_DIR_NAME } from '../host/media/pins/store.ts';
import { joinPath } from '../platform/paths.ts';
import { GAMES, type MadeUpGame } from '../platform/standin/catalog.ts';
import { videoTroubles } from '../platform/standin/internet/services/videos.ts';
import { plugGamepad } from './gamepad.ts';
import { type HubOptions, openHub } from './hub.ts';
import { until } from './until.ts';

/**
 * One minute in milliseconds, the limit for each wait on media that load and play in real time.
 */
const LONG_MS = 60_000;

/**
 * assert.fail throws, so an unknown key stops the whole file while it loads, and the callers never
 * have to handle undefined.
 */
const gameCalled = (key: string) => GAMES.find(game => game.key === key) ?? assert.fail(key);
const [onSteam, onYouTube] = [gameCalled('saltquill-reach'), gameCalled('tin-halberd')];
/**
 * Has to agree with the ids under which the made-up video site offers its films. For an appid of
 * 42 the trailer is v42-00 and the song v42-01.
 */
const trailerIdOf = ({ appid }: MadeUpGame) => `v${appid}-00`;
const songIdOf = ({ appid }: MadeUpGame) => `v${appid}-01`;

/**
 * Each game is both added and pinned; the pins hold the appid as a string, the added entries as a
 * number. The music setting is at its full 1, which the deck volumes checked below depend on.
 */
const openHome = (games: MadeUpGame[], prepare?: HubOptions['prepare']) =>
  openHub({
    screen: { width: 1280, height: 900 },
    prepare,
    storage: {
      'zolvarin-steam-sync-v1': { added: games.map(({ name, appid }) => ({ title: name, appid })) },
      'zolvarin-pins-v1': games.map(({ appid }) => String(appid)),
      'zolvarin-settings-v1': { musicVolume: 1, volReset0218: true, bgMotion: false },
    },
  });

/** A wait in vain shows what the players have logged. */
const waitFor = (page: Page, condition: string) =>
  until(() => page.evaluate(`Boolean(${condition})`), LONG_MS).catch(async () =>
    assert.fail(`Never true: ${condition}\n${await page.evaluate(`__playbackDiag().join('\\n')`)}`),
  );
/**
 * These helpers answer source text for the page to run, not values, so several can be joined or
 * negated within one condition and are judged at the same moment.
 */
const textOf = (id: string) => `document.getElementById('${id}').textContent`;
const shows = (id: string) => `document.getElementById('${id}').checkVisibility()`;
/**
 * Searches everything logged so far, so a line from an earlier step still counts. JSON.stringify
 * keeps quotes in the text from ending the script's string.
 */
const logged = (text: string) => `__playbackDiag().some(line => line.includes(${JSON.stringify(text)}))`;

const VIDEO = `document.querySelector('#trailer-frame video')`;
/**
 * Without a video the first comparison is false and ends the chain before the later parts would
 * read from null. The width proves a picture and the decoded bytes, a count that Chromium keeps,
 * prove sound even while the video is muted.
 */
const FILM_RUNS = `${VIDEO}?.currentTime > 0.3 && ${VIDEO}.videoWidth && ${VIDEO}.webkitAudioDecodedByteCount`;

/** The preview decks are in no document, so they are caught when they first play. */
const CATCH_DECKS = `{
  window.decks = [];
  const { play } = HTMLAudioElement.prototype;
  HTMLAudioElement.prototype.play = function () {
    if (!decks.includes(this)) decks.push(this);
    return play.call(this);
  };
}`;

/** Goes to just before the clip's end, and answers the least summed volume until the second deck has taken over. */
const CROSS_THE_END = `new Promise(resolve => {
  const [first] = decks;
  let least = 1;
  first.currentTime = first.duration - 3;
  const look = () => {
    least = Math.min(least, decks.reduce((sum, deck) => sum + (deck.paused ? 0 : deck.volume), 0));
    if (first.paused) resolve(least);
    else setTimeout(look, 20);
  };
  look();
})`;

/** The user has been gone for as long as the screensaver waits, and its own quarter of an hour passes at once. */
const LEAVE_FOR_LONG = `{
  const [wait, { now }] = [setTimeout, Date];
  window.setTimeout = (act, ms, ...more) => wait(act, ms === 15 * 60_000 ? 0 : ms, ...more);
  Date.now = () => now() + 15 * 60_000;
}`;

/**
 * An own property covers the document's built-in one, and configurable lets a later call replace
 * it. The event is sent by hand, because changing the value alone tells the page nothing.
 */
const setHidden = (page: Page, value: boolean) =>
  page.evaluate(`Object.defineProperty(document, 'hidden', { value: ${value}, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'))`);

test("Steam's trailer plays from the network, then from this PC while whole, and a refused song gives way to a looping preview", async () => {
  // Only the song's id is given a trouble. The trailer has an id of its own and comes from Steam
  // here, so it still plays.
  const { page, internet, platform } = await openHome([onSteam], (_, { remembered }) => {
    remembered(videoTroubles).set(songIdOf(onSteam), 'forbids embedding');
  });
  // Has to run before the key press below, because a deck is recorded only when its play method is
  // called.
  await page.evaluate(CATCH_DECKS);
  await waitFor(page, `${FILM_RUNS} && !${shows('trailer-spin')}`);
  assert.ok(await page.evaluate(logged('hls_h264, https://')));
  // Before any key is pressed the film runs muted and the music is still waiting.
  assert.deepEqual(await page.evaluate(`[${VIDEO}.muted, ${textOf('music-track')}, ${textOf('watch-yt-label')}]`), [
    true,
    'Finding theme…',
    'Watch on Steam',
  ]);

  await page.keyboard.press('Shift');
  // With the music setting at 1 a deck settles at 0.15, so this also waits for any fade to end.
  await waitFor(page, 'decks[0]?.volume === 0.15 && decks[0].currentTime > 0');
  assert.deepEqual(await page.evaluate(`[${textOf('music-track')}, ${textOf('music-kind')}]`), [
    'Main Theme',
    '30s preview',
  ]);
  assert.match(String(await page.evaluate(textOf('music-note'))), /\(YouTube error 150 \(embedding disabled/);
  // The decks together should stay at about 0.15 while one hands over to the other. Halves of 0.07
  // and 0.08 pass, while a gap with both paused would give 0 and fail. The volume is sampled about
  // every 20 ms.
  assert.ok(Number(await page.evaluate(CROSS_THE_END)) > 0.14);
  assert.ok(await page.evaluate('decks[1].currentTime > 0 && decks[1].webkitAudioDecodedByteCount > 0'));

  // Affects only timers set from now on, and the clock stays a quarter of an hour ahead for the
  // rest of this page.
  await page.evaluate(LEAVE_FOR_LONG);
  await waitFor(page, `${shows('screensaver')} && decks.every(deck => deck.paused)`);
  await page.mouse.move(9, 9);
  await waitFor(page, 'decks.some(deck => !deck.paused && deck.volume === 0.15)');

  // The stored copy must be whole before the network is cut, or the hub would have nothing
  // complete to play from this PC.
  await waitFor(page, `__pinStore.entry('${onSteam.appid}')?.trailer?.complete`);
  internet.fail('video.akamai', 'dropped');
  await page.click('#tab-apps');
  // Leaving Home removes the video element, so coming back has to choose a source afresh instead
  // of resuming the old one.
  assert.equal(await page.evaluate(VIDEO), null);
  await page.click('#tab-home');
  await waitFor(page, `${FILM_RUNS} && ${logged('plays from the pinned store')}`);

  await page.evaluate(`${VIDEO}.currentTime = ${VIDEO}.duration - 0.1`);
  await waitFor(page, `${VIDEO}.ended`);
  // Set only after the end has been seen, since a looping video never counts as ended. From here
  // on the film cannot run out during the checks.
  await page.evaluate(`${VIDEO}.loop = true`);
  await page.click('#trailer-mute');
  // Trailer and music do not sound together: once the film is unmuted at full volume, each deck
  // has to be at 0.
  await waitFor(
    page,
    `${FILM_RUNS} && !${VIDEO}.muted && ${VIDEO}.volume === 1 && decks.every(deck => deck.volume === 0)`,
  );
  await setHidden(page, true);
  // Asserted at once and not waited for, so the hub has to fall silent while it handles the event.
  assert.ok(await page.evaluate(`${VIDEO}.volume === 0 && decks.every(deck => deck.paused)`));

  const { app, blockingFiles } = platform;
  const piece = joinPath(app.profileDir(), STORE_DIR_NAME, String(onSteam.appid), 'trailer-0-0.ts');
  // The trailer is left before its piece is deleted, so that the next visit to Home has to open
  // the damaged copy from the start.
  await page.click('#tab-apps');
  blockingFiles.remove(piece);
  await page.click('#tab-home');
  // The network is still cut, so no film is expected. The missing piece has to be reported as a
  // failure to play and not as a stall.
  await waitFor(page, `${logged('failed to play locally')} && !${logged('stalled')}`);
});

test("a controller's first press lets the music begin, and its Circle leaves a fullscreen trailer, as a click does", async () => {
  const { page } = await openHome([onSteam]);
  await waitFor(page, `${FILM_RUNS} && ${textOf('music-track')} === 'Finding theme…'`);
  const pad = await plugGamepad(page);
  await pad.press('up');
  await waitFor(page, `${textOf('music-kind')} === 'Full song (automatic)'`);

  // Each way out gets a fullscreen trailer of its own. The click at 640, 450 hits the middle of
  // the 1280 by 900 screen that openHome sets.
  for (const leave of [() => pad.press('circle'), () => page.mouse.click(640, 450)]) {
    // Puppeteer runs evaluated code as a user gesture, which the browser demands before it grants
    // fullscreen.
    await page.evaluate(`document.getElementById('trailer-expand').click()`);
    await waitFor(page, 'document.fullscreenElement');
    await leave();
    await waitFor(page, '!document.fullscreenElement');
  }
});

test('a broken stream gives way to the embed, whose refusal rests with Retry', async () => {
  const { page, internet } = await openHome([onSteam], (_, { fail, remembered }) => {
    // Both sources are closed: the stream answers 404, and the embed that takes its place refuses
    // as well.
    fail('video.akamai', 404);
    remembered(videoTroubles).set(trailerIdOf(onSteam), 'misses the referer');
  });
  await waitFor(page, shows('trailer-retry'));
  const status = await page.evaluate(textOf('trailer-status'));
  await waitFor(page, `${logged('(networkError/manifestLoadError')} && ${logged('embed error 153')} && !${VIDEO}`);
  assert.equal(status, "YouTube would not play this game's trailer inside the app.");

  internet.heal();
  await page.click('#trailer-retry');
  // Retry starts again with the stream and does not stay with the embed: a video runs and no
  // iframe is left.
  await waitFor(page, `${FILM_RUNS} && !${shows('trailer-retry')} && !document.querySelector('#trailer-frame iframe')`);
});

test("the video site plays trailer and song for the hub's page, and its own page opens without the bridge", async () => {
  const { page, internet, platform } = await openHome([onYouTube], (_, { fail, remembered }) => {
    remembered(videoTroubles).set(trailerIdOf(onYouTube), 'ends soon');
    // Keeps the player's script from arriving, so the first attempt ends with the API unavailable.
    // The trailer's early end shows only after the network is healed.
    fail('/s/player/', 'dropped');
  });
  await waitFor(page, `${shows('trailer-retry')} && ${logged('API unavailable')}`);
  internet.heal();
  // A real press would let the music begin.
  await page.evaluate(`document.getElementById('trailer-retry').click()`);
  await waitFor(page, `${textOf('trailer-status')}.startsWith('Trailer finished')`);
  const embeds = () => internet.visits.filter(({ url }) => url.pathname.startsWith('/embed/')).map(({ url }) => url);
  // Compares the full list of embeds, so it also proves that no song has been requested before the
  // first real press.
  assert.deepEqual(
    embeds().map(url => [url.pathname, url.searchParams.get('origin')]),
    [[`/embed/${trailerIdOf(onYouTube)}`, new URL(page.url()).origin]],
  );

  // A real click, unlike the scripted one above, so from here the song may play.
  await page.click('#tab-library');
  await page.locator('.lib-tile').click();
  await until(() => embeds().some(url => url.pathname.endsWith(songIdOf(onYouTube))), LONG_MS);
  assert.deepEqual(
    await page.evaluate(`[${textOf('dt-music-kind')}, ${shows('dt-music-line')}, ${shows('dt-music-note')},
      document.getElementById('yt-music-player').referrerPolicy]`),
    ['Full song (automatic)', true, false, 'strict-origin-when-cross-origin'],
  );

  await page.keyboard.press('Escape');
  // Clicked by script, which works wherever the tab lies and whatever covers it.
  await page.evaluate(`document.getElementById('tab-home').click()`);

  // The embed keeps every tap, so on a tablet a button leads out.
  await (await page.createCDPSession()).send('Emulation.setTouchEmulationEnabled', { enabled: true });
  await waitFor(page, `document.querySelector('iframe#trailer-yt')`);
  await page.evaluate(`document.getElementById('trailer-expand').click()`);
  await waitFor(page, 'document.fullscreenElement');
  await page.click('#trailer-leave');
  await waitFor(page, '!document.fullscreenElement');

  await page.locator('#btn-watch-yt').click();
  // The video's page is a target of its own, so the browser is asked and not the hub's page.
  const opened = await platform
    .browser()
    .waitForTarget(target => target.url().includes('/watch?v='), { timeout: LONG_MS });
  // typeof answers 'undefined' for a name that does not exist, where reading desktop itself would
  // throw.
  assert.equal(await (await opened.asPage()).evaluate('typeof desktop'), 'undefined');
});
