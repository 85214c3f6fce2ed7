// Opens the hub. On a fresh clone this alone is enough: it installs what is missing, then builds.
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { fail, root, setUp } from './setup.mjs';

setUp();
const { build } = await import('./build.mjs');
const { stop: stopBundler } = await import('esbuild');
const application = join(root, 'dist');
await build(application);
await stopBundler();

if (process.platform === 'win32') {
  // The package fetches its program when it is first asked for.
  const electron = await import('electron').catch(() =>
    fail(
      'Electron, which shows the window, could not be installed. It needs the network, Node 22.12 or newer, and a Windows whose Smart App Control does not block it.',
    ),
  );
  const hub = spawn(String(electron.default), [application, ...process.argv.slice(2)], { stdio: 'inherit' });
  hub.on('exit', code => process.exit(code ?? 1));
} else {
  // Ended from outside, npm takes only the shell between us with it.
  const shell = process.ppid;
  setInterval(() => process.ppid !== shell && process.kill(process.pid, 'SIGTERM'), 1000).unref();
  await import(pathToFileURL(join(application, 'standin.mjs')).href);
}
