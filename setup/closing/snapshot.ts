// Lists the machine's processes: by our host tool, and by PowerShell in case that fails.
import { attempt } from '../../common/attempt.ts';
import { isRecord, textOrNull } from '../../common/records.ts';
import { baseName, joinPath } from '../../platform/paths.ts';
import { powerShellArgs } from '../../platform/powershell.ts';
import { readJson } from '../disk/json-files.ts';
import type { SetupMachine } from '../machine.ts';

export interface SnapshotEntry {
  pid: number;
  ppid: number;
  /** "" when the system does not tell. */
  exePath: string;
  name: string | null;
  args: string;
}

export interface Detection {
  /** With "probe-only" nothing answered, and only held files can tell that something runs. */
  method: 'toolhelp' | 'cim' | 'probe-only';
  queryOk: boolean;
  channels: Record<'toolhelp' | 'cim', { ok: boolean; count: number }>;
}

/** Null when the channel failed. */
type ChannelAnswer = SnapshotEntry[] | null;

/** A damaged management service never answers; the install must not wait for it. */
export const COMMAND_LIMIT = { timeoutMs: 20_000 };

const CIM_SCRIPT = [
  "$ErrorActionPreference = 'Stop'",
  'Get-CimInstance Win32_Process | ForEach-Object { ($_.ProcessId, $_.ParentProcessId, $_.ExecutablePath, $_.Name) -join [char]9 }',
].join('; ');

function normalizeSnapshotEntry(row: unknown): SnapshotEntry | null {
  if (!isRecord(row) || !(Number(row.pid) > 0)) return null;
  const exePath = textOrNull(row.exePath) ?? textOrNull(row.path) ?? '';
  return {
    pid: Number(row.pid),
    ppid: Number(row.ppid) || 0,
    exePath,
    name: textOrNull(row.name) ?? textOrNull(baseName(exePath)),
    args: textOrNull(row.args) ?? '',
  };
}

const entriesOf = (rows: unknown[]) => rows.flatMap(row => normalizeSnapshotEntry(row) ?? []);

async function snapshotViaHostTool(machine: SetupMachine, hostToolPath: string): Promise<ChannelAnswer> {
  const { app, clock, commands, blockingFiles: files } = machine;
  const file = joinPath(app.folders.temp, `zolvarin-procs-${app.pid}-${clock.now()}.json`);
  if (!hostToolPath || !(await commands.run(hostToolPath, ['list-processes', file], COMMAND_LIMIT)).ok) return null;
  const answer = readJson(files, file);
  attempt(() => files.remove(file));
  return isRecord(answer) && answer.ok === true && Array.isArray(answer.processes) ? entriesOf(answer.processes) : null;
}

async function snapshotViaLines(running: Promise<{ ok: boolean; stdout: string }>, rowOf: (line: string) => unknown) {
  const { ok, stdout } = await running;
  const entries = ok ? entriesOf(stdout.split(/\r?\n/).map(rowOf)) : [];
  return entries.length ? entries : null;
}

const snapshotViaCim = ({ commands }: SetupMachine) =>
  snapshotViaLines(commands.run('powershell', powerShellArgs(CIM_SCRIPT), COMMAND_LIMIT), line => {
    const [pid, ppid, exePath, name] = line.split('\t');
    return name !== undefined && { pid, ppid, exePath, name };
  });

const snapshotViaPs = ({ commands }: SetupMachine) =>
  snapshotViaLines(commands.run('ps', ['-eo', 'pid=,ppid=,args='], COMMAND_LIMIT), line => {
    const [, pid, ppid, args = ''] = /^\s*(\d+)\s+(\d+)\s+(.*)$/.exec(line) ?? [];
    return { pid, ppid, args, exePath: args.split(' ')[0] };
  });

export async function snapshotProcesses(machine: SetupMachine, { hostToolPath = '' }: { hostToolPath?: string } = {}) {
  const onWindows = machine.os === 'windows';
  const toolhelp = await (onWindows ? snapshotViaHostTool(machine, hostToolPath) : snapshotViaPs(machine));
  // Asked even when the tool answered: the record shows whether the two agree.
  const cim = onWindows ? await snapshotViaCim(machine) : (toolhelp ?? []);
  const account = (answer: ChannelAnswer) => ({ ok: answer !== null, count: answer?.length ?? 0 });
  const fallback = onWindows && cim ? 'cim' : 'probe-only';
  const detection: Detection = {
    method: toolhelp ? 'toolhelp' : fallback,
    queryOk: toolhelp !== null,
    channels: { toolhelp: account(toolhelp), cim: account(cim) },
  };
  return { processes: toolhelp ?? cim ?? [], detection };
}
