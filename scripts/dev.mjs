// Opens the hub like `npm start`, and builds and opens it anew whenever a source file changes.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { statSync, watch } from 'node:fs';
import { join } from 'node:path';
import { root } from './setup.mjs';

const SOURCES = ['assets', 'bridge', 'common', 'dashboard', 'host', 'platform', 'setup'];

/** An editor that saves several files causes one restart. */
const QUIET_MS = 200;

let startedAt;

function start() {
  startedAt = Date.now();
  return spawn(process.execPath, [join(root, 'scripts/start.mjs'), ...process.argv.slice(2)], { stdio: 'inherit' });
}

/** Windows also reports files that were only read. One that is gone has changed. */
const hasChanged = path => (statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? startedAt) >= startedAt;

let hub = start();

/** The old hub must have ended first: it holds the single-instance lock. */
async function restart() {
  console.log('Building anew …');
  if (hub.kill()) await once(hub, 'exit');
  hub = start();
}

let restarts = Promise.resolve();
let quiet;
for (const folder of SOURCES) {
  watch(join(root, folder), { recursive: true }, (_, file) => {
    if (file && (file.endsWith('.test.ts') || !hasChanged(join(root, folder, file)))) return;
    clearTimeout(quiet);
    quiet = setTimeout(() => (restarts = restarts.then(restart)), QUIET_MS);
  });
}

for (const signal of ['SIGINT', 'SIGTERM']) {
  process.on(signal, () => {
    hub.kill();
    process.exit();
  });
}
