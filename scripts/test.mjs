// Everything that must hold, in one run: types, lint, and the tests with Node's own runner.
// `npm test -- host/games` runs only the tests whose path contains one of the words.
// `npm run test:quick` leaves out what needs a browser or Wine.
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { mkdir, readdir, rename, rm } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import { basename, join } from 'node:path';
import { findProgram } from '../platform/standin/shell/find-chromium.mjs';
import { fail, installSystemPackage, root, setUpPretendPc } from './setup.mjs';

setUpPretendPc();
const { build, testedApplication } = await import('./build.mjs');
const { inNode } = await import('./load.mjs');
const { build: bundle } = await import('esbuild');

const isQuick = process.argv.includes('--quick');
const words = process.argv.slice(2).filter(word => word !== '--quick');
const out = join(root, '.cache/tests');
const FOLDERS = ['common', 'bridge', 'platform', 'host', 'setup', 'dashboard', 'packaging', 'tests'];

const BROWSER_STARTERS = ['tests/page.ts', 'platform/standin/shell/chromium.ts'];

async function bundleTests() {
  const all = await Promise.all(
    FOLDERS.filter(folder => existsSync(join(root, folder))).map(async folder =>
      (await readdir(join(root, folder), { recursive: true })).map(file => `${folder}/${file}`),
    ),
  );
  const files = all
    .flat()
    .filter(file => file.endsWith('.test.ts') && (words.length === 0 || words.some(word => file.includes(word))))
    .sort();
  await rm(out, { recursive: true, force: true });
  await mkdir(out, { recursive: true });
  const entryPoints = files.map(file => ({ in: file, out: file.replaceAll('/', '-').replace(/\.ts$/, '') }));
  const { metafile } = await bundle({
    ...inNode,
    entryPoints,
    outdir: out,
    outExtension: { '.js': '.mjs' },
    metafile: true,
  });
  return Object.entries(metafile.outputs).map(([path, { entryPoint = '', inputs }]) => ({
    file: join(root, path),
    needsBrowser: BROWSER_STARTERS.some(starter => inputs[starter]?.bytesInOutput),
    size: metafile.inputs[entryPoint]?.bytes ?? 0,
  }));
}

/**
 * The slowest first, so that no long file runs alone at the end: those with a browser, the longest of them before the others.
 * Node's runner goes by the alphabet, so each file gets its rank as the start of its name.
 */
function slowestFirst(tests) {
  const ranked = tests.toSorted((a, b) => b.needsBrowser - a.needsBrowser || b.size - a.size);
  return Promise.all(
    ranked.map(async ({ file }, rank) => {
      const renamed = join(out, `${String(rank).padStart(3, '0')}-${basename(file)}`);
      await rename(file, renamed);
      return renamed;
    }),
  );
}

/** Runs one check; its output appears whole when it ends, so that side-by-side checks stay readable. */
function check(name, program, args, options = {}) {
  return new Promise(resolve => {
    const started = Date.now();
    const child = spawn(program, args, {
      cwd: root,
      stdio: options.live ? ['ignore', 'inherit', 'inherit'] : ['ignore', 'pipe', 'pipe'],
    });
    let output = '';
    child.stdout?.on('data', text => (output += text));
    child.stderr?.on('data', text => (output += text));
    child.on('close', code => {
      const seconds = ((Date.now() - started) / 1000).toFixed(1);
      if (code !== 0 && output) console.log(output);
      const skipped = /^Skipped: .*$/m.exec(output)?.[0];
      console.log(`${code === 0 ? 'ok    ' : 'FAILED'} ${name} (${seconds} s)${skipped ? ` ${skipped}` : ''}`);
      resolve(code === 0);
    });
  });
}

/** One after the other: both install their tools, and the system lets only one do that at a time. */
async function checkUnderWine() {
  const behaviour = await check('tests on Windows behaviour', process.execPath, ['scripts/windows-tests.mjs']);
  return (await check('the Setup under Wine', process.execPath, ['scripts/setup-tests.mjs'])) && behaviour;
}

const bin = name => join(root, 'node_modules/.bin', name);
const [tests] = await Promise.all([bundleTests(), build(testedApplication)]);
const files = await slowestFirst(tests.filter(({ needsBrowser }) => !(isQuick && needsBrowser)));
if (files.length === 0) fail(`No test has ${words.join(' or ')} in its path.`);

// One test compiles C#; without the compiler it says that it was skipped.
if (files.some(file => file.includes('running-native')) && !findProgram(['mcs'])) installSystemPackage('mono-mcs');

const checks = words.length
  ? []
  : [
      ...['host', 'page', 'tests', 'scripts'].map(part =>
        check(`types of ${part}`, bin('tsc'), ['-p', `tsconfig.${part}.json`]),
      ),
      check('lint', bin('biome'), ['ci', '--max-diagnostics=40', '.']),
      ...(isQuick ? [] : [checkUnderWine()]),
    ];

/** A test file that waits in vain fails; the run goes on. */
const LIMIT_MS = 400_000;
const concurrency = Math.max(2, Math.floor(availableParallelism() / 2));
checks.push(
  check(
    'tests',
    process.execPath,
    [
      '--test',
      `--test-concurrency=${concurrency}`,
      `--test-timeout=${LIMIT_MS}`,
      '--enable-source-maps',
      '--test-reporter=spec',
      ...files,
    ],
    { live: true },
  ),
);
const passed = (await Promise.all(checks)).every(Boolean);
process.exit(passed ? 0 : 1);
