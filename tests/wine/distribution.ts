// What stands in for Electron's distribution: Windows' Node as a program that takes any switch and runs `shell.ts`.
import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build as bundle } from 'esbuild';
import { NtExecutable, NtExecutableResource } from 'resedit';
import { folder, locate, run, windowsNode, write } from './pc.ts';

/** The shell travels as one of the distribution's files, so a copy that lacks them does not start. */
const FIRST_SCRIPT = `require('module').createRequire(process.execPath)('./resources.pak')`;

/**
 * Node's binary carries this marker with one digit right behind it. That digit tells Node at
 * startup whether to look for an embedded script.
 */
const FUSE = 'NODE_SEA_FUSE_fce680ab2cc467b6e072b8b5df1996b2:';
const RAW_DATA = 10;
const WITHOUT_CONSOLE = 2;

async function singleExecutable() {
  write('C:\\first.js', FIRST_SCRIPT);
  write('C:\\sea.json', JSON.stringify({ main: 'first.js', output: 'sea.blob', disableExperimentalSEAWarning: true }));
  const { printed } = await run(windowsNode, ['--experimental-sea-config', 'sea.json']);
  assert.ok(existsSync(locate('C:\\sea.blob')), printed);

  // Node's program is signed, and the library refuses to open a signed file unless told to ignore
  // the certificate.
  const program = NtExecutable.from(readFileSync(windowsNode), { ignoreCert: true });
  const resources = NtExecutableResource.from(program);
  // A Buffer may be a view into a larger shared pool. Copying it into a new array gives a `buffer`
  // that holds exactly the blob's bytes.
  const bin = new Uint8Array(readFileSync(locate('C:\\sea.blob'))).buffer;
  resources.entries.push({ type: RAW_DATA, id: 'NODE_SEA_BLOB', lang: 0, codepage: 0, bin });
  resources.outputResource(program);
  program.newHeader.optionalHeader.subsystem = WITHOUT_CONSOLE;
  const bytes = Buffer.from(program.generate());
  // Exactly one byte is overwritten, so nothing in the finished file moves. This works on the
  // generated bytes because the marker is found by searching, not by a fixed offset.
  bytes.write('1', bytes.indexOf(FUSE) + FUSE.length);
  return bytes;
}

export async function makeDistribution() {
  const distribution = join(folder, 'distribution');
  mkdirSync(join(distribution, 'locales'), { recursive: true });
  // The bundle's name must match the one that `FIRST_SCRIPT` requires beside the executable.
  // `original-fs` stays a plain require, since it exists only inside Electron and cannot be
  // resolved here.
  await bundle({
    entryPoints: ['tests/wine/shell.ts'],
    outfile: join(distribution, 'resources.pak'),
    bundle: true,
    platform: 'node',
    external: ['original-fs'],
    logLevel: 'error',
  });
  writeFileSync(join(distribution, 'electron.exe'), await singleExecutable());
  for (const name of ['version', 'LICENSE', 'electron_wer.dll', 'locales/en-US.pak']) {
    writeFileSync(join(distribution, name), 'stand-in');
  }
  return distribution;
}
