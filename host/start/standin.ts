// The hub on any machine with Chromium. Its pretend PC lies beside the built application and stays.
// The PC's owner has used an older version of the hub, so the first start takes a whole library over.
// With `--first-run` the same games are installed on a PC that has never seen the hub, and is gone afterwards.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { isWindowsPath } from '../../platform/paths.ts';
import { createStandIn } from '../../platform/standin/index.ts';
import { madeUpLibrary } from '../../platform/standin/library.ts';
import { furnish } from '../../platform/standin/pc/furnished.ts';
import { downloadSetup } from '../../platform/standin/pc/own-program.ts';
import { parseSetupArgs } from '../../setup/launch-mode.ts';
import { runHost } from './start.ts';

const appDir = import.meta.dirname;
const args = process.argv.slice(2);

function newPc() {
  const pcFolder = mkdtempSync(join(tmpdir(), 'zolvarin-first-run-'));
  process.on('exit', () => rmSync(pcFolder, { recursive: true, force: true }));
  return { pcFolder };
}

const usedPc = () => ({ pcFolder: join(appDir, '../.cache/pc'), oldStorage: madeUpLibrary() });

/** The PC names the program that it has started. A Setup switch from outside starts a freshly downloaded Setup. */
function startedProgram() {
  if (isWindowsPath(process.argv0)) return () => process.argv0;
  return parseSetupArgs(args).mode === 'app' ? undefined : downloadSetup;
}

runHost(() => {
  const pc = args.includes('--first-run') ? newPc() : usedPc();
  const platform = createStandIn({ appDir, args, program: startedProgram(), ...pc });
  furnish(platform.pc);
  return platform;
});
