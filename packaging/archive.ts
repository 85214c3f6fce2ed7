// Packs the built application into `app.asar`: its libraries inside the host's one file, and no stand-in.
import { cp, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { createPackageWithOptions } from '@electron/asar';
import { build as bundle } from 'esbuild';

const isShipped = (file: string) => !/^standin\.|\.map$/.test(basename(file));

export async function packApplication(root: string, application: string, archive: string) {
  const folder = `${archive}.contents`;
  await cp(application, folder, { recursive: true, filter: isShipped });
  await bundle({
    absWorkingDir: root,
    entryPoints: [join(application, 'main.cjs')],
    outfile: join(folder, 'main.cjs'),
    bundle: true,
    platform: 'node',
    target: 'node20',
    external: ['electron', 'original-fs'],
    nodePaths: [join(root, 'node_modules')],
    logLevel: 'error',
  });
  // Windows cannot read the window's icon inside the archive.
  await createPackageWithOptions(folder, archive, { unpackDir: 'build' });
  await rm(folder, { recursive: true });
}
