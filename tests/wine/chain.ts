// The life of an install with the real Setup file, engine, host tool, updater library, `reg` and script host.
import assert from 'node:assert/strict';
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { before, type TestContext, test } from 'node:test';
import { listPackage } from '@electron/asar';
import { BUILD } from '../../common/services.ts';
import { makeRelease } from '../../packaging/release.ts';
import { compileRunner } from '../../packaging/tools.ts';
import { type Answer, startInternet } from '../../platform/standin/internet/index.ts';
import { APP_ID, CLEANUP_RUNONCE_VALUE, INSTALL_PAYLOAD_ENTRIES, RUNONCE_KEY_PATH } from '../../setup/names.ts';
import { until } from '../until.ts';
import { makeDistribution } from './distribution.ts';
import { folder, HOME, locate, readJson, run, write } from './pc.ts';
import { PATIENCE_MS, watchWindows } from './windows.ts';

/**
 * They differ only in the last prerelease number, which must be enough for the updater to see the
 * second as newer.
 */
const [OLD, NEW] = ['0.6.1-alpha.2', '0.6.1-alpha.3'];
/**
 * A space and letters beyond ASCII, so that each tool in the chain has to pass such a path on
 * intact.
 */
const GAMES = 'C:\\Мои игры';
const ROOT = `${GAMES}\\Zolvarin`;
/**
 * The install reports this path as its program and the test starts it, but the hub that then
 * answers runs from `versions`, see `programOf`.
 */
const STUB = `${ROOT}\\Zolvarin.exe`;
const TEMP = `${HOME}\\Temp`;
const DATA = `${HOME}\\AppData\\Roaming\\Zolvarin`;
const LINKS = [`${HOME}\\Desktop`, `${HOME}\\AppData\\Roaming\\Microsoft\\Windows\\Start Menu\\Programs`].map(
  place => `${place}\\Zolvarin.lnk`,
);
const LEFTOVERS = [`${HOME}\\AppData\\Local\\zolvarin-hub-updater`, `${HOME}\\AppData\\Roaming\\zolvarin-window`];
const KEYS = ['HKCU\\Software\\Zolvarin', `HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\${APP_ID}`];
/**
 * Neighbours that the uninstall must leave alone. One folder name begins just like the install
 * folder, and one shortcut lies beside the hub's own.
 */
const THEIRS = [`${GAMES}\\Orbit\\orbit.exe`, `${GAMES}\\Zolvarin Saves\\slot1.sav`, `${HOME}\\Desktop\\Orbit.lnk`];

const exists = (path: string) => existsSync(locate(path));
const list = (path: string) => readdirSync(locate(path)).sort();
const programOf = (version: string) => `${ROOT}\\versions\\${version}\\Zolvarin.exe`;

type Release = Awaited<ReturnType<typeof makeRelease>>;

/**
 * Each version gets its own copy of the application, because the version is written into its
 * package.json. Folder names carry the version too, so two releases can be made at the same time.
 */
function releaseOf(version: string, distribution: string) {
  const application = join(folder, `application-${version}`);
  cpSync(join(folder, 'application'), application, { recursive: true });
  const description = join(application, 'package.json');
  writeFileSync(description, JSON.stringify({ ...JSON.parse(readFileSync(description, 'utf8')), version }));
  return makeRelease({ root: process.cwd(), application, distribution, out: join(folder, `release-${version}`) });
}

let first: Release;
let second: Release;

before(async () => {
  const distribution = await makeDistribution();
  [first, second] = await Promise.all([releaseOf(OLD, distribution), releaseOf(NEW, distribution)]);
});

/** Whatever a Setup or the hub starts goes without VBScript, too. */
const WITHOUT_VBSCRIPT = { WINEDLLOVERRIDES: `${process.env.WINEDLLOVERRIDES};vbscript=` };

/**
 * Runs the whole life of one install. Programs started here get the port of `windows`, and
 * `windows.next()` hands over the one that reports next, so the order of these calls must follow
 * the order in which programs appear.
 */
async function live(t: TestContext, hasVbScript: boolean) {
  // File name to answer. It starts empty, so the update server has nothing to give until `offer`
  // adds it.
  const feed = new Map<string, Answer>();
  const [internet, windows] = await Promise.all([
    startInternet({
      services: [
        { hosts: [new URL(BUILD.UPDATE_FEED_URL).hostname], answer: ({ url }) => feed.get(basename(url.pathname)) },
      ],
    }),
    watchWindows(),
  ]);
  t.after(() => internet.close());
  const start = (program: string, ...args: string[]) =>
    run(program, args, {
      TEST_PORT: windows.port,
      TEST_INTERNET: internet.url,
      ...(!hasVbScript && WITHOUT_VBSCRIPT),
    });
  // A second offer under the same name replaces the first: the update step puts the genuine Setup
  // in place of the tampered one this way.
  const offer = (file: string, body: Uint8Array = readFileSync(file)) => feed.set(basename(file), { body });
  for (const file of THEIRS) write(file, 'theirs');

  /** Each step builds on the one before, so the first that fails ends the test. */
  async function step<Result>(name: string, work: () => Promise<Result>) {
    const started = Date.now();
    const result = await work();
    t.diagnostic(`${name} (${Date.now() - started} ms)`);
    return result;
  }

  assert.match(basename(first.setupFile), /^NOT-A-RELEASE/);
  const packed = listPackage(join(first.payload, 'resources/app.asar'), { isPack: false });
  assert.ok(packed.includes('/app/setup.html') && !packed.some(name => /standin|\.map$/.test(name)));

  const oldHub = await step('install into a folder full of games, and launch', async () => {
    const download = `${HOME}\\Downloads\\Zolvarin Setup.exe`;
    write(download, readFileSync(first.setupFile));
    // Not awaited yet: the runner is still going while its Setup is being questioned. Its exit
    // code is checked after the launch.
    const runner = start(download, `/D=${GAMES}`);
    const setup = await windows.next();
    const info = { mode: 'install', version: OLD, installDir: GAMES, alreadyInstalled: false };
    assert.deepEqual(await setup.ask('getInfo'), info);
    // Asked to install into the games folder, Setup makes a folder of its own in it and answers
    // with that: GAMES goes in, ROOT comes out.
    const { ok, installDir, exePath, shortcutFailures } = await setup.ask('install', { installDir: GAMES });
    assert.deepEqual([ok, installDir, exePath, shortcutFailures], [true, ROOT, STUB, []]);
    assert.deepEqual(setup.pushes.at(-1), { percent: 100, text: 'Done' });
    // An entry that this payload lacks is not expected in the install either. The two names added
    // below come from the installation itself.
    const shipped = INSTALL_PAYLOAD_ENTRIES.filter(name => existsSync(join(first.payload, name)));
    assert.deepEqual(
      list(`${ROOT}\\versions\\${OLD}`),
      [...shipped, 'Uninstall Zolvarin.exe', 'payload-complete.json'].sort(),
    );
    assert.ok(LINKS.every(exists));

    assert.deepEqual(await setup.ask('launchInstalled'), {
      ok: true,
      exePath: STUB,
      ...(hasVbScript && { deferred: true }),
    });
    assert.equal((await runner).code, 0, 'the runner is not taken for a running hub');
    const hub = await windows.next();
    assert.deepEqual([hub.exePath, hub.url.startsWith('http:')], [programOf(OLD), true]);
    return hub;
  });
  write(`${DATA}\\library.json`, 'my library');

  await step('refuse a download that was tampered with', async () => {
    // The feed is genuine and only the Setup file is not. So the check still finds the new
    // version, and the download has to fail on the checksum.
    offer(second.feedFile);
    offer(second.setupFile, Buffer.from('MZ something else'));
    assert.deepEqual(await oldHub.ask('checkForUpdate'), {
      available: true,
      version: NEW,
      error: null,
      needsToken: false,
    });
    assert.match((await oldHub.ask('downloadUpdate')).detail, /checksum mismatch/);
  });

  const newHub = await step('update while the old version runs', async () => {
    // The made-up Electron has no instance lock: this copy stays when the first one hands over.
    assert.equal((await start(STUB)).code, 0);
    // A second running copy of the old version, which the update has to close along with the
    // first.
    const stubborn = await windows.next();
    offer(second.setupFile);
    assert.deepEqual(await oldHub.ask('downloadUpdate'), { ok: true });
    const setup = await windows.next();
    // Now the folder is ROOT and no longer GAMES: an update goes into the existing install,
    // without another folder inside it.
    const info = { mode: 'update', version: NEW, installDir: ROOT, alreadyInstalled: true };
    assert.deepEqual(await setup.ask('getInfo'), info);
    assert.equal((await setup.ask('install', { installDir: ROOT })).ok, true);
    // Both old copies must have ended before the result file is read.
    await Promise.all([oldHub.ended(), stubborn.ended()]);

    const { flow, handoffDetached, fromVersion, closeVerdict } = readJson(`${DATA}\\last-install-result.json`);
    assert.deepEqual([flow, handoffDetached, fromVersion], ['updater', true, OLD]);
    assert.deepEqual([closeVerdict.result, closeVerdict.detection.method], ['graceful', 'toolhelp']);
    // The update puts the new version beside the old one, whose folder is still there at this
    // point.
    assert.deepEqual(list(`${ROOT}\\versions`), [OLD, NEW]);
    assert.match((await run('reg', ['query', KEYS[1] ?? '', '/v', 'DisplayVersion'])).printed, new RegExp(NEW));

    assert.equal((await setup.ask('launchInstalled')).ok, true);
    const hub = await windows.next();
    assert.deepEqual([hub.exePath, hub.version], [programOf(NEW), NEW]);
    // The feed still offers the same version, but now the hub has it, so nothing is available.
    assert.deepEqual(await hub.ask('checkForUpdate'), {
      available: false,
      version: NEW,
      error: null,
      needsToken: false,
    });
    return hub;
  });

  await step('uninstall, keeping the library', async () => {
    assert.deepEqual(LEFTOVERS.filter(exists), LEFTOVERS, 'or their absence afterwards would prove nothing');
    assert.deepEqual(await newHub.ask('uninstallApp'), { ok: true });
    const face = await windows.next();
    assert.equal((await face.ask('getInfo')).mode, 'uninstall');
    // The helper closes all that runs from the install, maybe before this face has answered.
    assert.equal((await face.ask('beginUninstall'))?.error, undefined);
    // The uninstall takes two programs: the face that asks, then this helper, which does the work
    // and knows the result.
    const helper = await windows.next();
    const { ok, dataKept, stragglers } = await helper.ask('getUninstallResult');
    assert.deepEqual([ok, dataKept, stragglers], [true, true, []]);
    await helper.ask('finishUninstall');

    if (!hasVbScript) {
      // Without VBScript the last cleanup waits in RunOnce, which Windows runs at the next
      // sign-in. Nobody signs in here, so the test reads the command from the registry and runs it
      // itself, again and again until it succeeds.
      const { printed } = await run('reg', ['query', RUNONCE_KEY_PATH, '/v', CLEANUP_RUNONCE_VALUE]);
      const [, tool = '', manifest = ''] = /"(.+)" cleanup "(.+)"/.exec(printed) ?? [];
      await until(async () => (await run(tool, ['cleanup', manifest])).code === 0, PATIENCE_MS);
    }
    // Only names that an uninstall leaves in the temp folder count; other files there do not
    // matter.
    const isOurs = (name: string) => /^Zolvarin-Uninstall-|\.vbs$|^ns.*\.tmp$|^zolvarin-procs/.test(name);
    // Cleaning up goes on after the helper's last answer, so its end is waited for before anything
    // is checked.
    await until(() => !list(TEMP).some(isOurs), PATIENCE_MS);
    assert.deepEqual([ROOT, ...LINKS, ...LEFTOVERS].filter(exists), []);
    // `reg query` ends with code 1 when the key does not exist.
    for (const key of KEYS) assert.equal((await run('reg', ['query', key])).code, 1, key);
    for (const file of THEIRS) assert.equal(readFileSync(locate(file), 'utf8'), 'theirs');
    assert.equal(readFileSync(locate(`${DATA}\\library.json`), 'utf8'), 'my library');
  });
}

test('Zolvarin installs, starts, updates itself and uninstalls', t => live(t, true));
// It uses the same disk and registry as the test before and expects `alreadyInstalled: false`, so
// it relies on that uninstall having been complete.
test('and does so on a Windows without VBScript', t => live(t, false));

test('a Setup whose program does not start, as behind some virus scanners, says so', async () => {
  const payload = join(folder, 'stopped');
  mkdirSync(payload);
  // Plain text under the name of a program: Windows cannot start it, and the runner has to report
  // that with its own exit code, 2 instead of 0.
  writeFileSync(join(payload, 'Zolvarin.exe'), 'stopped');
  const identity = { name: 'Zolvarin', version: OLD, iconFile: join(process.cwd(), 'packaging/icon.ico') };
  await compileRunner({ root: process.cwd(), payload, identity, compress: false, out: locate('C:\\stopped.exe') });
  // Without a display, its message closes at once.
  assert.equal((await run('C:\\stopped.exe')).code, 2);
});
