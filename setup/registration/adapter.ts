// Where an install is registered: the registry on Windows, one file elsewhere and in the sandbox.
import { joinPath } from '../../platform/paths.ts';
import type { Platform } from '../../platform/platform.ts';
import type { SetupAdapter } from './contract.ts';
import { createFileAdapter } from './file.ts';
import { createWindowsAdapter } from './windows.ts';

export function createSetupAdapter(platform: Platform, sandboxRoot: string): SetupAdapter {
  if (sandboxRoot) return createFileAdapter(platform.blockingFiles, sandboxRoot);
  if (platform.os === 'windows') return createWindowsAdapter(platform.commands);
  return createFileAdapter(platform.blockingFiles, joinPath(platform.app.folders.temp, 'Zolvarin-Setup-Reg'));
}
