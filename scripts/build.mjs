// Builds the application folder, everything that runs:
//   main.cjs, preload.cjs   the host under Electron        standin.mjs   the host under the stand-in
//   channel.json, …         data files beside the host     app/          the pages with their pictures and fonts

import { existsSync } from 'node:fs';
import { cp, mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { build as bundle } from 'esbuild';
import { replaceFolder } from './replace-folder.mjs';
import { root } from './setup.mjs';

const from = (...parts) => join(root, ...parts);

/** @satisfies {import('esbuild').BuildOptions} */
const common = { bundle: true, absWorkingDir: root, logLevel: 'error', sourcemap: true, legalComments: 'none' };
/** @satisfies {import('esbuild').BuildOptions} */
const hostSide = { ...common, platform: 'node', target: 'node20', packages: 'external' };
/** @satisfies {import('esbuild').BuildOptions} */
const pageSide = { ...common, platform: 'browser', target: 'chrome120', sourcemap: false };

/**
 * Host programs: each start file becomes one file of the application folder.
 * @type {{ entry: string, file: string, format: 'cjs' | 'esm' }[]}
 */
const HOST_PROGRAMS = [
  { entry: 'host/start/windows.ts', file: 'main.cjs', format: 'cjs' },
  { entry: 'platform/windows/preload.ts', file: 'preload.cjs', format: 'cjs' },
  { entry: 'host/start/standin.ts', file: 'standin.mjs', format: 'esm' },
];

/** `import text from 'page-script:./file.ts'` gives a page script with all it imports, as text. */
export const pageScripts = {
  name: 'page-scripts',
  setup(build) {
    const namespace = 'page-script';
    build.onResolve({ filter: /^page-script:/ }, ({ path, resolveDir }) => ({
      path: join(resolveDir, path.slice(namespace.length + 1)),
      namespace,
    }));
    build.onLoad({ filter: /./, namespace }, async ({ path }) => ({
      contents: await bundleText(path),
      loader: 'text',
    }));
  },
};

async function buildHost(out) {
  await Promise.all(
    HOST_PROGRAMS.filter(({ entry }) => existsSync(from(entry))).map(({ entry, file, format }) =>
      bundle({ ...hostSide, entryPoints: [from(entry)], outfile: join(out, file), format, plugins: [pageScripts] }),
    ),
  );
}

async function bundleText(file) {
  const result = await bundle({ ...pageSide, entryPoints: [file], write: false, format: 'iife', minify: true });
  return result.outputFiles[0].text;
}

/** A second copy of a Settings card: its ids get the prefix, and it belongs to no tab. */
const copyOf = (markup, idPrefix) =>
  markup.replace(/ (id|for)="/g, ` $1="${idPrefix}`).replace(/ data-set-card="[^"]*"/g, '');

/**
 * Puts a page together: `<!-- include file -->` takes in markup, `<!-- include file as prefix -->` a second copy of it,
 * `<!-- script file -->` a bundled script.
 */
async function assemble(file) {
  const text = await readFile(from(file), 'utf8');
  const parts = await Promise.all(
    text.split(/(<!-- (?:include|script) \S+(?: as \S+)? -->)/).map(async part => {
      const [, kind, name, idPrefix] = part.match(/^<!-- (include|script) (\S+)(?: as (\S+))? -->$/) ?? [];
      if (idPrefix) return copyOf(await assemble(join(dirname(file), name)), idPrefix);
      if (kind === 'include') return assemble(join(dirname(file), name));
      if (kind === 'script')
        return `<script>${(await bundleText(from(dirname(file), name))).replaceAll('</script', '<\\/script')}</script>`;
      return part;
    }),
  );
  return parts.join('');
}

async function buildPage(out, { html, script = '', style = '', name }) {
  const app = join(out, 'app');
  await Promise.all([
    assemble(html).then(text => writeFile(join(app, `${name}.html`), text)),
    script && bundle({ ...pageSide, entryPoints: [from(script)], outfile: join(app, `${name}.js`), format: 'iife' }),
    style &&
      bundle({
        ...pageSide,
        entryPoints: [from(style)],
        outfile: join(app, `${name}.css`),
        loader: { '.woff2': 'file', '.jpg': 'file', '.png': 'file', '.svg': 'file' },
        assetNames: 'fonts/[name]',
        external: ['art/*'],
      }),
  ]);
}

const PAGES = [
  { name: 'dashboard', html: 'dashboard/page.html', script: 'dashboard/main.ts', style: 'dashboard/page.css' },
  { name: 'guide-poll', html: 'dashboard/pad/guide-poll.html' },
  { name: 'setup', html: 'setup/page/setup.html', script: 'setup/page/setup.ts', style: 'setup/page/setup.css' },
  { name: 'uninstalled', html: 'setup/page/uninstalled.html', script: 'setup/page/uninstalled.ts' },
];

async function copyAssets(out) {
  await cp(from('assets/app'), join(out, 'app'), { recursive: true });
  await cp(from('assets/host'), out, { recursive: true });
  const { name, productName, version } = JSON.parse(await readFile(from('package.json'), 'utf8'));
  await writeFile(join(out, 'package.json'), JSON.stringify({ name, productName, version, main: 'main.cjs' }));
  await cp(from('node_modules/hls.js/dist/hls.min.js'), join(out, 'app/hls.min.js'));
}

/** Where tests, pictures and measurements find the application; `npm start` has its own. */
export const testedApplication = join(root, '.cache/tests-app');

/** A running hub reads its pages from this folder, so the new one takes the old one's place whole. */
export async function build(out = join(root, 'dist')) {
  const fresh = `${out}.${process.pid}`;
  await mkdir(join(fresh, 'app'), { recursive: true });
  const parts = [buildHost(fresh), ...PAGES.map(page => buildPage(fresh, page)), copyAssets(fresh)];
  const failed = (await Promise.allSettled(parts)).find(result => result.status === 'rejected');
  if (failed) {
    await rm(fresh, { recursive: true });
    throw failed.reason;
  }
  await replaceFolder(fresh, out);
}

if (process.argv[1] === import.meta.filename) await build();
