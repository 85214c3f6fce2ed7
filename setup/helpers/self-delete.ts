// A running program cannot delete itself on Windows. It leaves a script that tries until the program is gone.
import { absolutePath, baseName, joinPath, parentPath } from '../../platform/paths.ts';
import { createDeleteGuard } from '../disk/delete-guard.ts';
import type { SetupMachine } from '../machine.ts';
import { startScript, vbsScript, vbsText } from './script-host.ts';

const deleteScript = (kind: 'File' | 'Folder', tries: number) => (target: string, scriptPath: string) =>
  vbsScript({
    purpose: 'Removes the uninstaller of Zolvarin once it has ended.',
    scriptPath,
    variables: ['target', 'tries'],
    body: [
      `target = ${vbsText(target)}`,
      'tries = 0',
      `Do While fso.${kind}Exists(target) And tries < ${tries}`,
      '  On Error Resume Next',
      `  fso.Delete${kind} target, True`,
      '  On Error GoTo 0',
      `  If fso.${kind}Exists(target) Then`,
      '    WScript.Sleep 500',
      '    tries = tries + 1',
      '  End If',
      'Loop',
    ],
  });

const buildSelfDeleteScript = deleteScript('File', 40);
const buildSelfDeleteTreeScript = deleteScript('Folder', 120);

/** Whether the deletion is done or under way. */
async function deleteAfterExit(machine: SetupMachine, target: string, build: typeof buildSelfDeleteScript) {
  const guard = createDeleteGuard(machine.blockingFiles, { files: [target] });
  if (!guard.allowed(target)) return false;
  if (machine.os !== 'windows') return guard.delete(target).ok;
  const scriptPath = joinPath(machine.app.folders.temp, `Zolvarin-SelfDelete-${machine.clock.now()}.vbs`);
  return startScript(machine, scriptPath, build(absolutePath(target), scriptPath)).then(
    () => true,
    () => false,
  );
}

/** Only a folder of exactly this shape may be deleted whole. */
export function isStagedHelperDir({ app }: SetupMachine, folder: string): boolean {
  if (!folder) return false;
  const path = absolutePath(folder);
  return parentPath(path) === absolutePath(app.folders.temp) && /^Zolvarin-Uninstall-\d+$/.test(baseName(path));
}

export async function deleteSelf(machine: SetupMachine, file: string): Promise<void> {
  await deleteAfterExit(machine, file, buildSelfDeleteScript);
}

export const deleteSelfTree = async (machine: SetupMachine, folder: string) =>
  isStagedHelperDir(machine, folder) && deleteAfterExit(machine, folder, buildSelfDeleteTreeScript);
