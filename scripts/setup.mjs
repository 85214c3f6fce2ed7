// Brings a fresh clone to the point where it can build and run: packages, and a Chromium
// for the stand-in window shell. Does nothing when all is there.
import { spawnSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { findChromium, findProgram } from '../platform/standin/shell/find-chromium.mjs';

export const root = join(import.meta.dirname, '..');

const run = (program, args) =>
  spawnSync(program, args, { cwd: root, stdio: ['ignore', 'ignore', 'inherit'] }).status === 0;

const newestChange = file => (existsSync(join(root, file)) ? statSync(join(root, file)).mtimeMs : 0);

export function installPackages() {
  if (newestChange('node_modules/.package-lock.json') >= newestChange('package-lock.json')) return;
  console.log('Installing packages …');
  // On Windows npm is a script, which only a shell runs.
  const scripts = process.platform === 'win32' ? '' : '--ignore-scripts';
  const done = spawnSync(`npm ci ${scripts} --no-audit --no-fund --loglevel=error`, {
    cwd: root,
    stdio: ['ignore', 'ignore', 'inherit'],
    shell: true,
  });
  if (done.status !== 0) fail('The packages could not be installed. Check the network and run "npm ci".');
}

/** Installs one of Debian's packages where this user may. */
export function installSystemPackage(name) {
  if (process.getuid?.() !== 0 || !findProgram(['apt-get'])) return false;
  console.log(`Installing ${name} …`);
  process.env.DEBIAN_FRONTEND = 'noninteractive';
  run('apt-get', ['update', '-qq']);
  return run('apt-get', ['install', '-y', '-qq', name]);
}

function installChromium() {
  if (process.platform === 'win32' || findChromium()) return;
  if (installSystemPackage('chromium') && findChromium()) return;
  fail(
    'Zolvarin needs Chromium here. Install it with your package manager (for example "sudo apt install chromium") and start again.',
  );
}

/** @returns {never} */
export function fail(sentence) {
  console.error(sentence);
  process.exit(1);
}

export function setUp() {
  installPackages();
  installChromium();
}

/** For all that runs on the pretend PC: Windows itself has only the real one. */
export function setUpPretendPc() {
  if (process.platform === 'win32') fail('This needs Linux or macOS; the Windows Subsystem for Linux will do.');
  setUp();
}
