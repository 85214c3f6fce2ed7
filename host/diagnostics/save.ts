// Writes the diagnostics text that the page has put together to the user's Desktop.
import { win32 } from 'node:path';
import type { HostHandlers } from '../../bridge/desktop.ts';
import { diagReason } from '../../common/words.ts';
import { joinPath } from '../../platform/paths.ts';
import type { HostParts } from '../parts.ts';

export function createDiagnosticsExport({ platform, mainDiag }: Pick<HostParts, 'platform' | 'mainDiag'>) {
  const refuse = (error: string) => {
    mainDiag('settings', `diagnostics export to Desktop failed: ${error}`);
    return { ok: false as const, error };
  };

  const saveDiagnostics: HostHandlers['saveDiagnostics'] = async sent => {
    // Only the last part of the name counts, so the file can land nowhere but on the Desktop.
    const fileName = win32.basename(String(sent.fileName ?? ''));
    const text = String(sent.text ?? '');
    if (!/\.txt$/i.test(fileName) || !text) return refuse('missing filename or diagnostics text');

    const { desktop } = platform.app.folders;
    const path = joinPath(desktop, fileName);
    try {
      await platform.files.makeDir(desktop);
      await platform.files.write(path, text);
    } catch (error) {
      return refuse(diagReason(error));
    }
    mainDiag('settings', `diagnostics exported to Desktop as ${fileName}`);
    return { ok: true, path, fileName };
  };

  return { saveDiagnostics };
}
