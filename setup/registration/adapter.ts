// Where an install is registered: the registry on Windows, one file elsewhere and in the sandbox.
import { joinPath } from '../../platform/paths.ts';
import type { SetupMachine } from '../machine.ts';
import type { SetupAdapter } from './contract.ts';
import { createFileAdapter } from './file.ts';
import { createWindowsAdapter } from './windows.ts';

export function createSetupAdapter(machine: SetupMachine, sandboxRoot: string): SetupAdapter {
  if (sandboxRoot) return createFileAdapter(machine, sandboxRoot);
  if (machine.os === 'windows') return createWindowsAdapter(machine);
  return createFileAdapter(machine, joinPath(machine.app.folders.temp, 'Zolvarin-Setup-Reg'));
}
