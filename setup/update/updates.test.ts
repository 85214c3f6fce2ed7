/*
 * Drives the update handlers from check to download, release notes and uninstall against a pretend
 * internet and a made-up PC. One helper builds the hub, and the tests then judge the answers
 * together with side effects: requests sent, programs started, log lines and whether the hub quit.
 * Failures are set up by changing what the internet serves or what a command answers, often
 * followed by a second try to show that nothing stays stuck.
 */
import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { BUILD, SERVICES } from '../../common/services.ts';
import { json } from '../../platform/standin/internet/answers.ts';
import { startInternet } from '../../platform/standin/internet/index.ts';
import { NEXT_VERSION, releaseFiles } from '../../platform/standin/internet/services/releases.ts';
import { downloadSetup } from '../../platform/standin/pc/own-program.ts';
import { freshPc } from '../../platform/standin/pc/testing.ts';
import { createPretendUpdater } from '../../platform/standin/updater.ts';
import { runProgram } from '../faces/testing.ts';
import { createUpdates } from './updates.ts';

const RUNNING = '0.6.1-alpha.2';
const NO_UPDATE = { available: false, version: null, error: null, needsToken: false };

/** A hub with the real updater library, on the pretend internet. */
async function hubOf(t: TestContext, channel = 'alpha', token?: string) {
  // Silences the expected console output, failures included, for the length of the test.
  for (const level of ['info', 'debug', 'error'] as const) t.mock.method(console, level, () => {});
  const [pc, internet] = [freshPc(t), await startInternet()];
  t.after(() => internet.close());
  const hub = runProgram(t, pc, downloadSetup(pc, RUNNING));
  const { platform, mainDiag } = hub;
  // The channel is read once when the settings are created, so this file must exist before then.
  // The updater is replaced early for the same reason: the settings attach their listeners to it.
  writeFileSync(join(hub.root, 'App/channel.json'), JSON.stringify({ channel }));
  platform.web.fetch = internet.fetch;
  platform.updater = createPretendUpdater({ app: platform.app, pc, online: Promise.resolve(internet) });
  const { handlers } = createUpdates({ platform, mainDiag });
  // The token file may come later, because it is read at each request. An undefined token is
  // dropped by JSON.stringify, leaving an empty object.
  writeFileSync(join(platform.app.profileDir(), 'github-token.json'), JSON.stringify({ token }));
  return {
    ...hub,
    pc,
    internet,
    check: () => handlers.checkForUpdate({}),
    download: handlers.downloadUpdate,
    notes: () => handlers.getReleaseNotes({}),
    uninstall: handlers.uninstallApp,
    running: () => pc.processes.list().map(({ name }) => name),
  };
}

test('a check tells the feed’s version, newer or not, and a failure in one sentence', async t => {
  const { check, internet, log, platform } = await hubOf(t, 'alpha', 'secret');
  // A token left in the environment has to be gone after the check, so that the updater library
  // cannot pick it up.
  process.env.GH_TOKEN = 'left over';
  assert.deepEqual(await check(), { ...NO_UPDATE, available: true, version: NEXT_VERSION });
  assert.equal(process.env.GH_TOKEN, undefined);
  // Exactly one request is expected. The stored token must not appear in it, since the alpha
  // channel never reads the file.
  assert.deepEqual(
    internet.visits.map(({ headers }) => [headers.authorization, headers['x-user-staging-id']]),
    [[undefined, undefined]],
    'the feed learns neither a token nor which install asks',
  );

  // One running version equals the feed's and one is ahead of it. Neither may be offered an
  // update, yet the feed's version is still told.
  for (const running of [NEXT_VERSION, '0.7.0-alpha.1']) {
    platform.app.version = running;
    assert.deepEqual(await check(), { ...NO_UPDATE, version: NEXT_VERSION }, `${running} runs`);
    assert.equal(log.at(-1), `[app] update check: latest is ${NEXT_VERSION}, already current`);
  }

  internet.offline = true;
  // The detail's wording comes from the network layer, so it is taken out and compared with the
  // log line instead.
  const { detail, ...failed } = await check();
  assert.deepEqual(failed, { ...NO_UPDATE, error: 'The update check failed — check the connection and try again.' });
  assert.equal(log.at(-1), `[app] update check failed: ${detail}`);
});

test('an endless feed and endless release notes are given up, and the next check works', async t => {
  const { check, notes, internet } = await hubOf(t);
  // The prefix matches each https address, so the feed and the release notes are hit alike.
  internet.fail('https://', 'endless');
  assert.match((await check()).detail ?? '', /sent far too much/);
  assert.deepEqual(await notes(), { ok: false, error: 'the answer could not be read', version: RUNNING });
  internet.heal();
  // A failed check leaves nothing behind that would block the next one.
  assert.equal((await check()).available, true);
});

test('the hub leaves a marker, starts the downloaded Setup once through a script, and quits', async t => {
  const { check, download, started, running, hasQuit, pc, platform } = await hubOf(t);
  // The list includes the hub's own process, 4321. It has to be filtered out, leaving 77 as the
  // only child in the marker.
  platform.app.processMetrics = async () => [4321, 77].map(pid => ({ pid, type: '', cpu: 0, memoryKB: 0 }));
  await check();
  // Both calls come before the first has finished, so they share one promise and one script is
  // started.
  assert.deepEqual(await Promise.all([download(), download()]), [{ ok: true }, { ok: true }]);
  const script = `${pc.env.TEMP}\\Zolvarin-Launch-Setup-4321.vbs`;
  assert.deepEqual(started, [{ program: 'wscript.exe', args: [script], cwd: pc.env.TEMP, isPortable: false }]);
  assert.deepEqual(running(), [`Zolvarin-Setup-${NEXT_VERSION}.exe`]);
  // The time differs from run to run and is left out of the comparison.
  const { at: _, ...marker } = JSON.parse(
    pc.blockingFiles.readText(`${pc.env.APPDATA}\\Zolvarin\\update-handoff.json`),
  );
  assert.deepEqual(marker, { fromVersion: RUNNING, toVersion: NEXT_VERSION, pid: 4321, childPids: [77] });
  assert.ok(await hasQuit());
});

test('a download with a wrong checksum is never started, and may be tried again', async t => {
  const { check, download, internet, running, hasQuit } = await hubOf(t);
  const name = `Zolvarin-Setup-${NEXT_VERSION}.exe`;
  // The feed still announces the checksum of the real Setup, so this body cannot match it.
  internet.serve(BUILD.UPDATE_FEED_URL + name, { body: 'MZ something else' });
  await check();
  assert.match(
    JSON.stringify(await download()),
    /"ok":false,"error":"download-failed","detail":"sha512 checksum mismatch/,
  );
  assert.deepEqual([running(), await hasQuit()], [[], false]);

  // The failure cleared the download under way, so this call starts afresh. Otherwise it would get
  // the old failed answer again.
  internet.serve(BUILD.UPDATE_FEED_URL + name, releaseFiles(NEXT_VERSION)[name] ?? '');
  assert.deepEqual(await download(), { ok: true });
});

test('where Windows runs no scripts, the updater starts the Setup itself', async t => {
  // Each key is the reason expected at the end of the log line, each value the answer that wscript
  // gives: not found, or an exit code of 1.
  const cases = {
    'wscript.exe was not found.': { missing: true },
    'wscript.exe failed with exit code 1.': { code: 1 },
  };
  for (const [reason, answer] of Object.entries(cases)) {
    const { check, download, pc, running, log } = await hubOf(t);
    pc.script(tool => (tool === 'wscript' ? answer : undefined));
    await check();
    // The answer is still ok, because the updater's own install takes over when the script cannot
    // start.
    assert.deepEqual(await download(), { ok: true });
    assert.ok(log.at(-1)?.endsWith(`takes over: ${reason}`), log.at(-1));
    assert.deepEqual(running(), [`Zolvarin-Setup-${NEXT_VERSION}.exe`]);
    // The launch script must not be left in the temp folder when it never ran.
    assert.deepEqual(
      pc.blockingFiles.list(pc.env.TEMP ?? '').filter(({ name }) => name.endsWith('.vbs')),
      [],
    );
  }
});

test('the personal channel asks nothing without a token, and shows a token to the repository alone', async t => {
  const without = await hubOf(t, 'personal', '');
  assert.deepEqual(await without.check(), { ...NO_UPDATE, needsToken: true });
  // A missing token stops the check before any request goes out.
  assert.deepEqual(without.internet.visits, []);
  // Release notes are asked for even without a token, and the repository then answers as if the
  // release did not exist.
  assert.deepEqual(await without.notes(), { ok: false, error: 'http-404', version: RUNNING });

  const { check, notes, internet, log } = await hubOf(t, 'personal', 'ghp_secret');
  const releases = `${SERVICES.githubApi}/repos/${BUILD.REPO_OWNER}/zolvarin/releases`;
  // The refusal repeats the token in its message, so an error passed on unfiltered would carry it
  // into the answer or the log.
  internet.serve(releases, json({ message: 'Bad credentials: ghp_secret' }, 401));
  const refused = await check();
  assert.match(refused.detail ?? '', /401/);
  assert.doesNotMatch(JSON.stringify([refused, log, process.env]), /ghp_secret/);

  // The release list names the asset and its address, and the version comes from the latest.yml
  // behind that address. Both requests need the token.
  internet.serve(releases, json([{ prerelease: true, assets: [{ name: 'latest.yml', url: `${releases}/assets/1` }] }]));
  internet.serve(`${releases}/assets/1`, releaseFiles('0.7.0')['latest.yml'] ?? '');
  assert.deepEqual(await check(), { ...NO_UPDATE, available: true, version: '0.7.0' });
  assert.equal((await notes()).ok, true);
  // Compares the end of the header alone, so the scheme word before the token may differ between
  // the updater and the release notes.
  assert.ok(internet.visits.every(({ headers }) => headers.authorization?.endsWith(' ghp_secret')));
});

test('release notes fill in what a release lacks, and fail softly', async t => {
  const { notes, internet } = await hubOf(t, 'alpha', 'secret');
  const url = `${SERVICES.githubApi}/repos/${BUILD.REPO_OWNER}/zolvarin-alpha/releases/tags/v${RUNNING}`;
  internet.serve(url, json({ name: null, body: '# News', html_url: 'https://page.example/' }));
  // The null name becomes the tag and the absent date becomes empty text, while the other fields
  // pass through unchanged.
  const filled = { name: `v${RUNNING}`, body: '# News', html_url: 'https://page.example/', published_at: '' };
  assert.deepEqual(await notes(), { ok: true, version: RUNNING, ...filled });
  // A token lies in the data folder, but the public channel must not send it here either.
  assert.equal(internet.visits[0]?.headers.authorization, undefined);
  internet.offline = true;
  assert.match(JSON.stringify(await notes()), /"ok":false,"error":"Network error/);
});

test('only an installed hub hands over to the uninstaller, and it stays when that cannot start', async t => {
  const { uninstall, platform, started, hasQuit, pc } = await hubOf(t);
  // Kept so that the working start can be put back after the refused one.
  const { start } = platform.commands;
  platform.app.packaged = false;
  assert.deepEqual(await uninstall(), { ok: false, error: 'Uninstall is available in the installed app.' });
  platform.app.packaged = true;
  platform.commands.start = () => Promise.reject(new Error('refused'));
  assert.deepEqual(await uninstall(), { ok: false, error: 'The uninstaller could not start.' });
  // Quitting after a failed start would leave the user with neither the hub nor an uninstaller.
  assert.ok(!(await hasQuit()));

  platform.commands.start = start;
  assert.deepEqual(await uninstall(), { ok: true });
  // Only the last attempt is recorded. It runs from the temp folder, since a working folder inside
  // the install would stand in the way of its removal.
  assert.deepEqual(
    started.map(({ args, cwd }) => [args, cwd]),
    [[['--brisvale-uninstall'], pc.env.TEMP]],
  );
  assert.ok(await hasQuit());
});
