/*
 * Drives the Setup pages in a real page, one test for each face: install, update, uninstall and
 * the page after an uninstall. Each test opens its face through open(), clicks by selector and
 * waits for visible text, so the waits set the pace between page and host. Where a failure is
 * wanted, the simulated platform is changed, in prepare() before the page opens or between two
 * clicks.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { openSetup } from '../../tests/setup.ts';

/**
 * Closing is tied to the test context, so the page goes away even when an assertion throws
 * halfway.
 */
async function open(t: TestContext, options: Parameters<typeof openSetup>[0]) {
  const setup = await openSetup(options);
  t.after(setup.close);
  const { page } = setup;
  return {
    ...setup,
    files: setup.platform.blockingFiles,
    // biome-ignore lint/performance/useDomNodeTextContent: hidden faces must not count
    shows: (text: string) => page.waitForFunction(text => document.body.innerText.includes(text), {}, text),
    /** Once it stands still: what shows above it may still come in. */
    press: (selector: string) => page.locator(selector).click(),
  };
}

test('an install follows the options, and its button launches the hub', async t => {
  const { page, platform, files, shows, press, ended } = await open(t, { face: 'install' });
  await shows('Version 0.');
  // Counts the animations that do not run exactly once, endless ones among them.
  const endless = await page.evaluate(
    () => document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations !== 1).length,
  );
  assert.deepEqual([endless, await page.evaluate('typeof desktop')], [2 * (5 + 36), 'undefined']);

  // The answer of the folder dialog has to be queued before the click on Browse asks for it.
  platform.pc.picks.push('D:\\Hub');
  await press('#btn-options');
  await press('#btn-browse');
  // An element with an id is a global of its page, so folder is the input. The four backslashes
  // become one after both string literals are read.
  await page.waitForFunction("folder.value === 'D:\\\\Hub'");
  await press('#desktop-shortcut');
  await press('#btn-install');
  await shows("You're all set");
  // The program lands in a Zolvarin folder below the picked one. The click on the checkbox cleared
  // it, so no desktop link may exist.
  assert.deepEqual(
    ['D:\\Hub\\Zolvarin\\Zolvarin.exe', `${platform.app.folders.desktop}\\Zolvarin.lnk`].map(files.exists),
    [true, false],
  );

  // With the program moved away the first launch fails. The second click works only because
  // launch() enables the button again.
  files.rename('D:\\Hub\\Zolvarin\\Zolvarin.exe', 'D:\\away.exe');
  await press('#btn-launch');
  await shows('its program file was not found');
  files.rename('D:\\away.exe', 'D:\\Hub\\Zolvarin\\Zolvarin.exe');
  await press('#btn-launch');
  await ended();
});

test('an update starts by itself; refused, it gives the reason and saves a report', async t => {
  const { shows, press } = await open(t, {
    face: 'update',
    prepare({ blockingFiles }) {
      blockingFiles.freeSpace = () => 0;
    },
  });
  // Nothing is clicked before this. The lead outlives the refusal, since only a completed run
  // replaces it, so this wait cannot come too late.
  await shows('Updating Zolvarin on this PC.');
  await shows('There is not enough free space');
  await press('#btn-report');
  await shows('.json to your Desktop.');
});

test('the uninstall face sends the choice, and offers its button again after a failure', async t => {
  const asked: string[] = [];
  const { shows, press, ended } = await open(t, {
    face: 'uninstall',
    prepare({ commands }) {
      // The push runs before the rejection is made, so the third argument is recorded although the
      // start fails.
      commands.start = (_program, args) => Promise.reject(asked.push(args[2] ?? ''));
    },
  });
  await press('#btn-uninstall');
  await shows('Nothing was removed.');
  await press('#choice-delete');
  await press('#btn-uninstall');
  // The earlier message cannot satisfy this wait: uninstall() overwrites the status before it asks
  // the host again.
  await shows('Nothing was removed.');
  assert.deepEqual(asked, ['--data-choice=keep', '--data-choice=delete']);
  await press('#btn-cancel');
  await ended();
});

test('the last page names what stayed', async t => {
  const { shows } = await open(t, {
    face: 'uninstalled',
    prepare({ blockingFiles }) {
      blockingFiles.makeDir('C:\\Dunmarrow\\Zolvarin');
      // A removal that throws leaves the folder in place, so the heading must say "finished", not
      // "complete".
      blockingFiles.remove = () => assert.fail('held');
    },
  });
  await shows('Uninstall finished');
  await shows('The Zolvarin install folder');
});
