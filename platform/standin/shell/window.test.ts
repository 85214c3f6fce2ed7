/*
 * Drives one shell window in a running Chromium and checks its sizes, links, navigation, picked
 * files, decoded images and closing. The tests share the shell opened before them, so each starts
 * from the state that earlier ones left: the list of opened links is compared as a whole, and the
 * test that closes the window has to come last. Chromium follows with a delay, so page states are
 * polled, while the host's own answers are checked at once.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { until } from '../../../tests/until.ts';
import { openShell } from './testing.ts';

let shell: Awaited<ReturnType<typeof openShell>>;
const opened: string[] = [];
before(async () => {
  shell = await openShell({
    html: '<a id="game" href="steam://rungameid/70">play</a><a id="web" target="_blank" href="https://web.example/">web</a>',
    sites: { 'https://web.example/': '<script>document.title = String(opener) + typeof desktop</script>' },
    prepare: ({ pc }) => {
      // Replaced before a page exists, so links for other programs end up in the list.
      pc.system.openLink = async url => void opened.push(url);
    },
    window: { fullscreen: true },
  });
});
after(() => shell.close());

/** Asked again and again from here: a hidden page draws no frames to look at. */
const shows = (state: string) => until(() => shell.page.evaluate(state));
const isSize = (width: number, height: number) => shows(`innerWidth === ${width} && innerHeight === ${height}`);

test('the window changes as it is told', async () => {
  const { window } = shell;
  // Fullscreen covers the pretend screen of 1920 by 1080; the 1280 by 800 below comes from the
  // shell's default options.
  await isSize(1920, 1080);
  window.setFullscreen(false);
  await isSize(1280, 800);
  window.setBounds({ ...window.bounds(), x: 50, y: 60 });
  assert.deepEqual(window.bounds(), { x: 50, y: 60, width: 1280, height: 800 });
  await shows('screenX === 50 && screenY === 60');
  window.maximize();
  window.minimize();
  assert.ok(window.isMinimized() && !window.isMaximized());
  await shows('document.hidden');
  // The window was maximised before it was minimised, so the first restore gives maximised back
  // and the second one the normal size.
  window.restore();
  assert.ok(window.isMaximized());
  await isSize(1920, 1080);
  window.restore();
  await isSize(1280, 800);
});

test('links to other programs go to the system, and the page stays', async () => {
  await shell.page.click('#game');
  await shell.page.evaluate(() => {
    location.href = 'com.epicgames.launcher://apps/1';
  });
  await until(() => opened.length === 2);
  assert.deepEqual(opened, ['steam://rungameid/70', 'com.epicgames.launcher://apps/1']);
  assert.equal(await shell.page.evaluate('typeof desktop'), 'object');
});

test('nothing leads the page away, but it may reload', async () => {
  const goTo = (url: string) =>
    shell.page.evaluate(`new Promise(decided => {
      navigation.addEventListener('navigate', event => decided(event.defaultPrevented), { once: true });
      location.href = '${url}';
    })`);
  // The first address has no scheme, so it resolves to a path on the page's own server: leaving is
  // refused there as well as towards another site.
  for (const url of ['www.example.com/play', 'https://web.example/']) assert.equal(await goTo(url), true, url);
  await Promise.all([shell.page.waitForNavigation(), shell.page.evaluate('location.reload()')]);
  assert.equal(shell.page.url(), shell.home);
});

test('a web link in a new window gets a plain one, which closes with the hub', async () => {
  const browser = shell.platform.browser();
  // What the host answers for the dashboard is not for outside sites: with this answer the title would be empty.
  shell.platform.web.handleScheme?.('https', async () => ({ status: 200, headers: {}, body: Buffer.from('host') }));
  for (const open of [() => shell.page.click('#web'), () => shell.page.evaluate("void open('https://web.example/')")]) {
    const target = browser.waitForTarget(found => found.url() === 'https://web.example/');
    await open();
    const page = await (await target).page();
    // The site writes String(opener) and typeof desktop into its title, so 'null' and 'undefined'
    // together mean no tie to the hub's page and no bridge object.
    await page?.waitForFunction("document.title === 'nullundefined'");
    await page?.close();
  }
  assert.equal(shell.platform.windows.all().length, 1);
});

test('picked files say where they lie on the PC', async () => {
  const { pc } = shell.platform;
  pc.blockingFiles.write('C:\\Users\\Player\\song.mp3', 'la');
  const input = await shell.page.evaluateHandle(() => {
    const chooser = Object.assign(document.createElement('input'), { type: 'file', multiple: true });
    chooser.addEventListener('change', () => {
      const files = [...(chooser.files ?? [])] as (File & { path: string })[];
      Object.assign(window, { picked: files.map(({ path }) => path) });
    });
    document.body.append(chooser);
    return chooser;
  });
  // The first file lies in the pretend PC's folder and gets its Windows path back; the second lies
  // outside and keeps its real path.
  await input.uploadFile(pc.locate('C:\\Users\\Player\\song.mp3'), '/etc/hostname');
  await shows('window.picked?.length');
  assert.deepEqual(await shell.page.evaluate('picked'), ['C:\\Users\\Player\\song.mp3', '/etc/hostname']);
});

test('pictures become pixels', async () => {
  const decode = shell.platform.decodeImage;
  assert.ok(decode);
  const dot = 'R0lGODlhAQABAIAAAP8AAP///yH5BAAAAAAALAAAAAABAAEAAAICRAEAOw==';
  const { width, height, pixels } = await decode(Buffer.from(dot, 'base64'));
  assert.deepEqual([width, height, ...pixels], [1, 1, 255, 0, 0, 255]);
  // Empty input answers with no pixels, whereas bytes that are no picture reject.
  assert.equal((await decode(new Uint8Array())).pixels.length, 0);
  await assert.rejects(decode(Buffer.from('no picture')), /cannot be read/);
});

test('closing the last window is reported, and nothing more is asked of it', async () => {
  let closed = 0;
  shell.platform.app.on('allWindowsClosed', () => closed++);
  // Closing marks the window destroyed and reports it within the call, so the second close returns
  // early and the count is 1 without any waiting.
  shell.window.close();
  shell.window.close();
  shell.window.maximize();
  shell.platform.bridge.push(shell.window, 'onArtUpdated', {});
  assert.equal(closed, 1);
  assert.ok(shell.window.isDestroyed());
});
