// The first step of an uninstall: the hub starts a copy of itself in the uninstall face and leaves.
import type { Answer } from '../../bridge/contract.ts';
import type { Platform } from '../../platform/platform.ts';
import { quitAfter } from '../helpers/quit.ts';
import { selfExePath } from '../launch-mode.ts';
import { startProgram } from './parts.ts';

export async function handOverToUninstall(platform: Platform): Promise<Answer> {
  if (!platform.app.packaged && !platform.env.ZOLVARIN_SANDBOX_ROOT) {
    return { ok: false, error: 'Uninstall is available in the installed app.' };
  }
  try {
    await startProgram(platform, selfExePath(platform), ['--brisvale-uninstall']);
  } catch {
    return { ok: false, error: 'The uninstaller could not start.' };
  }
  quitAfter(platform, 300);
  return { ok: true };
}
