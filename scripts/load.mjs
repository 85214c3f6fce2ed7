// Runs the project's TypeScript from a script: bundles a module with all it needs and loads it.
import { mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build as bundle } from 'esbuild';
import { pageScripts } from './build.mjs';
import { root } from './setup.mjs';

/**
 * What every program of ours that runs in Node is bundled with.
 * @satisfies {import('esbuild').BuildOptions}
 */
export const inNode = {
  absWorkingDir: root,
  bundle: true,
  platform: 'node',
  target: 'node20',
  format: 'esm',
  packages: 'external',
  plugins: [pageScripts],
  sourcemap: 'inline',
  logLevel: 'error',
};

export async function load(file) {
  const folder = join(root, '.cache/run');
  const out = join(folder, `${file.replaceAll('/', '-')}-${process.pid}.mjs`);
  await mkdir(folder, { recursive: true });
  await bundle({ ...inNode, entryPoints: [file], outfile: out });
  try {
    return await import(pathToFileURL(out).href);
  } finally {
    await rm(out);
  }
}
