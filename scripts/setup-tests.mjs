// Packs the real Setup around a stand-in for Electron and runs it under Wine, on a new Windows each time.
import { spawn } from 'node:child_process';
import { mkdirSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { installPackagingTools } from './packaging-tools.mjs';
import { installPackages, root } from './setup.mjs';
import { home, installWine, node, skip, WINE, windowsIn } from './wine.mjs';

const LONGEST_RUN_MS = 900_000;

installPackages();
installWine();
const missing = installPackagingTools();
if (missing) skip(`these tests need ${missing}.`);

const { build } = await import('./build.mjs');
const { inNode } = await import('./load.mjs');
const { build: bundle } = await import('esbuild');

const folder = join(home, 'setup');
const tests = join(folder, 'tests.mjs');
const prefix = join(folder, 'prefix');
const { env, endWindows, makeWindows } = windowsIn(prefix, { LC_ALL: '', LC_CTYPE: 'ru_RU.UTF-8', LOCPATH: folder });

rmSync(folder, { recursive: true, force: true });
mkdirSync(folder);
// A Russian Windows, whose `reg` prints Cyrillic in code page 866: Wine's ignores `chcp`. Only the locale's name counts.
symlinkSync('/usr/lib/locale/C.utf8', join(folder, 'ru_RU.UTF-8'));
await Promise.all([
  build(join(folder, 'application')),
  bundle({
    ...inNode,
    stdin: { contents: "import './host-tool.ts'; import './chain.ts';", resolveDir: join(root, 'tests/wine') },
    outfile: tests,
  }),
]);
makeWindows();

const child = spawn(process.execPath, ['--enable-source-maps', '--test-reporter=spec', tests, WINE, node, folder], {
  cwd: root,
  env,
  stdio: ['ignore', 'inherit', 'inherit'],
  timeout: LONGEST_RUN_MS,
});
for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => child.kill());
child.on('close', code => {
  endWindows();
  if (code === 0) rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  else console.log(`The PC of the failed run, with each program's log in C:\\logs, lies in ${prefix}.`);
  process.exitCode = code ?? 1;
});
