// Everything that must hold, in one run: types, lint, and the tests with Node's own runner.
// `npm test -- host/games` runs only the tests whose path contains one of the words.
// `npm run test:quick` leaves out what needs a browser or Wine.
// On Windows the tests of the pretend PC are left out, and the real registry and profile are never touched.
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { mkdir, readdir, rename, rm } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import { basename, join, relative } from 'node:path';
import { findChromium, findProgram } from '../platform/standin/shell/find-chromium.mjs';
import { fail, installSystemPackage, root, setUp } from './setup.mjs';

setUp();
const { build, testedApplication } = await import('./build.mjs');
const { inNode } = await import('./load.mjs');
const { build: bundle } = await import('esbuild');

const isQuick = process.argv.includes('--quick');
const words = process.argv.slice(2).filter(word => word !== '--quick');
const out = join(root, '.cache/tests');
const FOLDERS = ['common', 'bridge', 'platform', 'host', 'setup', 'dashboard', 'packaging', 'tests'];

const isWindows = process.platform === 'win32';

/** Whatever starts programs, or plays a PC with links, signals and a shell. */
const NOT_FOR_WINDOWS = /^(node:child_process$|platform\/standin\/(pc\/|shell\/(?!find-chromium)))/;
const BROWSER_STARTERS = ['tests/page.ts', 'platform/standin/shell/chromium.ts'];

async function bundleTests() {
  const all = await Promise.all(
    FOLDERS.filter(folder => existsSync(join(root, folder))).map(async folder =>
      (await readdir(join(root, folder), { recursive: true })).map(file => `${folder}/${file.replaceAll('\\', '/')}`),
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
  return Object.entries(metafile.outputs).map(([path, { entryPoint = '', inputs, imports }]) => ({
    file: join(root, path),
    needsBrowser: BROWSER_STARTERS.some(starter => inputs[starter]?.bytesInOutput),
    needsPretendPc: [
      ...Object.keys(inputs).filter(input => inputs[input].bytesInOutput),
      ...imports.map(({ path }) => path),
    ].some(used => NOT_FOR_WINDOWS.test(used)),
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
      return relative(root, renamed);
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

function leaveOut(tests, why, isLeftOut) {
  const kept = tests.filter(test => !isLeftOut(test));
  if (kept.length < tests.length) console.log(`Skipped: ${tests.length - kept.length} test files that need ${why}.`);
  return kept;
}

function runnable(all) {
  const here = leaveOut(
    all,
    'the pretend PC (Linux, macOS or WSL), and the tests under Wine',
    test => isWindows && test.needsPretendPc,
  );
  return leaveOut(here, 'a browser', test => test.needsBrowser && (isQuick || !findChromium()));
}

/** By the package's own script: on Windows the shortcuts in `.bin` need a shell. */
const checkWith = (name, script, args) => check(name, process.execPath, [join('node_modules', script), ...args]);

const [tests] = await Promise.all([bundleTests(), build(testedApplication)]);
const files = await slowestFirst(runnable(tests));
if (files.length === 0) fail(`No test has ${words.join(' or ')} in its path.`);

// One test compiles C#; without the compiler it says that it was skipped.
if (files.some(file => file.includes('running-native')) && !findProgram(['mcs'])) installSystemPackage('mono-mcs');

const checks = words.length
  ? []
  : [
      ...['host', 'page', 'tests', 'scripts'].map(part =>
        checkWith(`types of ${part}`, 'typescript/bin/tsc', ['-p', `tsconfig.${part}.json`]),
      ),
      checkWith('lint', '@biomejs/biome/bin/biome', ['ci', '--max-diagnostics=40', '.']),
      ...(isQuick || isWindows ? [] : [checkUnderWine()]),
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
      '--test-reporter=./scripts/reporter.mjs',
      ...files,
    ],
    { live: true },
  ),
);
const passed = (await Promise.all(checks)).every(Boolean);
process.exit(passed ? 0 : 1);
