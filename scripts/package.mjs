// Makes the one Windows program that people download, and the feed file that announces it, in `dist-windows/`.
import { spawnSync } from 'node:child_process';
import { join, relative } from 'node:path';
import { installPackagingTools } from './packaging-tools.mjs';
import { fail, installPackages, root } from './setup.mjs';

/** The package's own script fetches it and checks its sum. */
function fetchElectron() {
  const electron = join(root, 'node_modules/electron');
  // The two variables make the script fetch the Windows build although this runs on another
  // system.
  const { status } = spawnSync(process.execPath, [join(electron, 'install.js')], {
    env: { ...process.env, ELECTRON_INSTALL_PLATFORM: 'win32', ELECTRON_INSTALL_ARCH: 'x64' },
    stdio: 'ignore',
    timeout: 15 * 60_000,
  });
  // The status is null when the time limit ended the script, which counts as a failure too.
  if (status !== 0) fail('Electron for Windows could not be fetched: that needs the network and Node 22.12 or newer.');
  return join(electron, 'dist');
}

if (process.platform === 'win32') fail('The Setup is made on Linux; the Windows Subsystem for Linux will do.');
// Comes before the rest: `fetchElectron` runs a script from `node_modules`, and `load.mjs` imports
// esbuild from there.
installPackages();
const missing = installPackagingTools();
if (missing) fail(`Packaging needs ${missing}.`);
const distribution = fetchElectron();

const { build } = await import('./build.mjs');
const { load } = await import('./load.mjs');
const application = join(root, '.cache/packaged-app');
/**
 * The application must be fully built before `makeRelease` is handed its folder.
 */
const [{ makeRelease }] = await Promise.all([load('packaging/release.ts'), build(application)]);
/**
 * `fail` ends the process, so `made` is always a finished release below.
 */
const made = await makeRelease({
  root,
  application,
  distribution,
  out: join(root, 'dist-windows'),
  bakedToken: process.env.BAKED_GH_TOKEN,
}).catch(error => fail(error.message));
for (const file of [made.setupFile, made.feedFile]) console.log(relative(process.cwd(), file));
// A warning leaves the exit code at 0.
if (made.warning) console.warn(made.warning);
