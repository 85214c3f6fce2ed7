// Runs tests of Windows-facing code on real Windows behaviour: the Windows build of Node under Wine,
// on drives and a registry of its own. Where Wine cannot be had, one line says so and nothing fails.
import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, openSync, readFileSync, rmSync, symlinkSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { build as bundle } from 'esbuild';
import { root } from './setup.mjs';
import { home, installWine, node, WINE, windowsIn } from './wine.mjs';

/** What needs no more than files, the registry and commands; started programs are for the pretend PC. */
const TESTS = /^(common\/paths|platform\/node\/files|host\/games\/(?!running\/|launch\/launching))/;

const LONGEST_RUN_MS = 240_000;

const prefix = join(home, 'prefix');
const { env, endWindows, makeWindows } = windowsIn(prefix);

/** A PC with the drives C to E, the last of them also in a folder. It is kept for the next run, unless a test fails on it. */
function installWindows() {
  const mounted = join(prefix, 'drive_c/mounted');
  if (existsSync(mounted)) return;
  makeWindows();
  for (const letter of ['d', 'e']) {
    mkdirSync(join(prefix, `drive_${letter}`));
    symlinkSync(`../drive_${letter}`, join(prefix, `dosdevices/${letter}:`));
  }
  mkdirSync(mounted);
  symlinkSync('../../drive_e', join(mounted, 'drive'));
}

async function bundleTests() {
  const folders = ['common', 'host', 'platform/node'];
  const all = await Promise.all(
    folders.map(async folder =>
      (await readdir(join(root, folder), { recursive: true })).map(file => `${folder}/${file}`),
    ),
  );
  const files = all.flat().filter(file => file.endsWith('.test.ts') && TESTS.test(file));
  await bundle({
    absWorkingDir: root,
    stdin: {
      contents: files
        .sort()
        .map(file => `import './${file}';`)
        .join('\n'),
      resolveDir: root,
    },
    outfile: join(home, 'tests.cjs'),
    bundle: true,
    platform: 'node',
    target: 'node20',
    format: 'cjs',
    sourcemap: 'inline',
    logLevel: 'error',
    plugins: [
      {
        name: 'the real PC in place of the pretend one',
        setup: ({ onResolve }) =>
          onResolve({ filter: /standin\/pc\/testing\.ts$/ }, () => ({ path: join(root, 'tests/windows-pc.ts') })),
      },
    ],
  });
}

/** A pipe to a Windows program fails under Wine, a file works. */
function runTests() {
  const output = join(home, 'output.txt');
  const file = openSync(output, 'w');
  const child = spawn(WINE, [node, '--enable-source-maps', '--test-reporter=spec', 'tests.cjs'], {
    cwd: home,
    env,
    stdio: ['ignore', file, file],
  });
  const timer = setTimeout(endWindows, LONGEST_RUN_MS);
  for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => child.kill());
  return new Promise(resolve =>
    child.on('close', code => {
      clearTimeout(timer);
      resolve({ passed: code === 0, output: readFileSync(output, 'utf8') });
    }),
  );
}

installWine();
try {
  await bundleTests();
  installWindows();
  const { passed, output } = await runTests();
  console.log(output);
  if (!passed) {
    endWindows();
    rmSync(prefix, { recursive: true, force: true });
    process.exitCode = 1;
  }
} finally {
  endWindows();
}
