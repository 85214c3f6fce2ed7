// The two outside programs of packaging: the C compiler and the installer compiler.
import { join } from 'node:path';
import { createCommands } from '../platform/node/commands.ts';
import { PUBLISHER } from '../setup/names.ts';
import { type Identity, versionNumbers } from './identity.ts';

/**
 * Starts with the default decoder, so output is read as UTF-8, and turns a result that is not ok
 * into an exception.
 */
async function run(program: string, args: string[]) {
  const { ok, stdout, stderr, error } = await createCommands().run(program, args);
  // Both streams go into the message, trimmed. Only when nothing was printed does the one-sentence
  // error stand in, as for a program that was not found.
  if (!ok) throw new Error(`${program} failed: ${`${stdout}${stderr}`.trim() || error}`);
}

/** Without a console, and with no library but Windows' own. */
export const compileHostTool = (root: string, out: string) =>
  run('x86_64-w64-mingw32-gcc', [
    ...['-Os', '-s', '-Wall', '-Wextra', '-municode', '-mwindows', '-D__USE_MINGW_ANSI_STDIO=0'],
    ...['-Wl,--no-insert-timestamp', join(root, 'setup/host-tool/brisvale-host.c'), '-o', out],
    ...['-lole32', '-luuid', '-lshlwapi', '-lntdll'],
  ]);

interface RunnerOptions {
  root: string;
  payload: string;
  identity: Identity;
  compress: boolean;
  out: string;
}

export function compileRunner({ root, payload, identity, compress, out }: RunnerOptions) {
  const values = {
    OUT: out,
    PAYLOAD: payload,
    COMPRESS: compress ? 'yes' : 'no',
    ICON: identity.iconFile,
    NAME: identity.name,
    PUBLISHER,
    VERSION: identity.version,
    NUMBERS: versionNumbers(identity.version).join('.'),
  };
  // Each pair stays one argument, so a name with spaces, such as one that ends in "(test build)",
  // needs no quotes of its own.
  const defined = Object.entries(values).map(([name, value]) => `-D${name}=${value}`);
  // The definitions stand before the script because makensis handles its arguments in order.
  return run('makensis', ['-V2', ...defined, join(root, 'packaging/runner.nsi')]);
}
