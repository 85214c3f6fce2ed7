// Stops processes. Nothing here tells whether it worked: only the next snapshot does.
import { withoutTrailingSeparators } from '../../common/paths.ts';
import { baseName, parentPath } from '../../platform/paths.ts';
import { powerShellArgs, quotePowerShell } from '../../platform/powershell.ts';
import type { SetupMachine } from '../machine.ts';
import { APP_EXE_NAMES } from '../names.ts';
import { namesFolder } from './matching.ts';
import { COMMAND_LIMIT, snapshotProcesses } from './snapshot.ts';

export const isProcessId = (id: unknown): id is number => Number.isInteger(id) && Number(id) > 0;

const runSilently = ({ commands }: SetupMachine, lines: string[]) =>
  commands.run(
    'powershell',
    powerShellArgs(["$ErrorActionPreference = 'SilentlyContinue'", ...lines].join('\n')),
    COMMAND_LIMIT,
  );

const stopper = (signal: string, option: string) => async (machine: SetupMachine, ids: number[]) => {
  const pids = ids.filter(isProcessId);
  if (!pids.length) return;
  const lines = pids.map(pid => `Stop-Process -Id ${pid}${option}`);
  if (machine.os === 'windows') await runSilently(machine, lines);
  else await machine.commands.run('kill', [signal, ...pids.map(String)], COMMAND_LIMIT);
};

export const requestGracefulClose = stopper('-TERM', '');
export const forceKillProcesses = stopper('-KILL', ' -Force');

const asPrefix = (folder: string) => quotePowerShell(`${withoutTrailingSeparators(folder)}\\`);

const MOP_UP = `$all = @(Get-CimInstance Win32_Process | Where-Object { $spared -notcontains $_.ProcessId })
$marked = @()
foreach ($process in $all) {
  if (-not $process.ExecutablePath) { continue }
  $inside = $process.ExecutablePath.StartsWith($installFolder, [StringComparison]::OrdinalIgnoreCase)
  $own = $process.ExecutablePath.StartsWith($ownFolder, [StringComparison]::OrdinalIgnoreCase)
  $named = $names -contains [IO.Path]::GetFileNameWithoutExtension($process.Name)
  if ($inside -or ($named -and -not $own)) { $marked += $process.ProcessId }
}
foreach ($process in $all) {
  if ($marked -contains $process.ParentProcessId) { $marked += $process.ProcessId }
}
$marked | Select-Object -Unique | ForEach-Object { Stop-Process -Id $_ -Force }`;

/** Looks afresh and stops whatever of the hub has started since the last snapshot. */
export async function killAppProcesses(machine: SetupMachine, installDir: string, ownIds: number[]) {
  const { app } = machine;
  const spared = [...new Set([app.pid, app.parentPid, ...ownIds])];
  if (machine.os !== 'windows') {
    const { processes } = await snapshotProcesses(machine);
    const found = processes.filter(({ pid, args }) => namesFolder(args, installDir) && !spared.includes(pid));
    return forceKillProcesses(
      machine,
      found.map(({ pid }) => pid),
    );
  }
  await runSilently(machine, [
    `$spared = ${spared.join(', ')}`,
    `$names = ${APP_EXE_NAMES.map(name => quotePowerShell(baseName(name, '.exe'))).join(', ')}`,
    `$installFolder = ${asPrefix(installDir)}`,
    `$ownFolder = ${asPrefix(parentPath(app.exePath))}`,
    MOP_UP,
  ]);
}
