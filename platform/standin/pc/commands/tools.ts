// The other command line tools of the pretend PC.
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { win32 } from 'node:path';
import { isInFolder } from '../../../../common/paths.ts';
import type { CatalogEntry } from '../machine.ts';
import { pointedFolders } from '../own-program.ts';
import type { Answer, PcParts, Tool } from '../parts.ts';
import { powershell } from './powershell.ts';
import { runScript } from './script-host.ts';

const text = (rows: readonly string[], end = '\r\n'): Answer => ({ stdout: rows.map(row => row + end).join('') });

/** Columns as wide as their longest entry, one blank apart. */
function table(rows: readonly (readonly string[])[]) {
  const widths = (rows[0] ?? []).map((_, column) => Math.max(...rows.map(row => row[column]?.length ?? 0)));
  const [title = '', ...rest] = rows.map(row =>
    row
      .map((cell, column) => cell.padEnd(widths[column] ?? 0))
      .join(' ')
      .trimEnd(),
  );
  return [title, '-'.repeat(widths.reduce((sum, width) => sum + width + 1, -1)), ...rest];
}

function winget(catalog: readonly CatalogEntry[], [verb, ...args]: readonly string[]): Answer {
  const option = (name: string) => args[args.indexOf(name) + 1]?.toLowerCase();
  const nothing: Answer = { code: 0x8a150014, ...text(['No package found matching input criteria.']) };
  if (verb === 'search') {
    const asked = args[0]?.toLowerCase() ?? '';
    const found = catalog.filter(({ name, id }) => `${name}\n${id}`.toLowerCase().includes(asked));
    if (!found.length) return nothing;
    return text(table([['Name', 'Id', 'Version'], ...found.map(({ name, id, version }) => [name, id, version])]));
  }
  const found = verb === 'show' && catalog.find(({ id }) => id.toLowerCase() === option('--id'));
  if (!found) return nothing;
  return text([
    `Found ${found.name} [${found.id}]`,
    `Version: ${found.version}`,
    ...(found.publisher ? [`Publisher: ${found.publisher}`] : []),
    ...(found.homepage ? [`Homepage: ${found.homepage}`] : []),
    'Installer:',
    '  Installer Type: exe',
  ]);
}

/** Deletes what a manifest lists inside its root, but for the current and the previous version and what runs. */
function cleanUp(pc: PcParts, manifest: string): Answer {
  const { root, paths } = JSON.parse(readFileSync(pc.locate(manifest), 'utf8')) as { root: string; paths: string[] };
  const isKept = (path: string) =>
    isInFolder(root, path) || pointedFolders(pc, root).some(kept => isInFolder(path, kept) || isInFolder(kept, path));
  const doomed = paths.map(win32.normalize).filter(path => isInFolder(path, root) && !isKept(path));
  const free = doomed.filter(path => !pc.processes.isRunningFrom(path));
  const isClean = free.length === doomed.length;
  for (const path of isClean ? [...free, manifest] : free) rmSync(pc.locate(path), { recursive: true, force: true });
  return { code: isClean ? 0 : 1 };
}

/** The hub's own small tool, where it asks the system for what PowerShell answers slowly or not at all. */
function hostTool(pc: PcParts, [verb, path = '']: readonly string[]): Answer {
  const { processes, locate } = pc;
  if (verb === 'cleanup') return cleanUp(pc, path);
  if (verb === 'stamp-shortcut') return { code: existsSync(locate(path)) ? 0 : 1 };
  if (verb !== 'list-processes') return { code: 1 };
  const rows = processes.list().map(({ pid, parent, path, name, args = [], unreadable }) => ({
    pid,
    ppid: parent,
    name,
    exePath: unreadable ? '' : path,
    args: unreadable ? '' : [`"${path}"`, ...args].join(' '),
  }));
  writeFileSync(locate(path), JSON.stringify({ ok: true, processes: rows }));
  return {};
}

export function createTools(pc: PcParts): Record<string, Tool> {
  return {
    reg: args => pc.registry.command(args),

    wmic(args) {
      if (args[0] !== 'logicaldisk') return { code: 44_135, stderr: 'Invalid Verb.\r\n' };
      const { name, drives } = pc.machine.read();
      const rows = Object.entries(drives).map(([letter, label]) => `${name},${letter}:,${label}`);
      return text(['', 'Node,Name,VolumeName', ...rows], '\r\r\n');
    },

    powershell: args => powershell(pc, args[args.indexOf('-Command') + 1] ?? ''),

    winget: args => winget(pc.machine.read().catalog, args),

    wscript(args) {
      runScript(pc, args[0] ?? '');
      return {};
    },

    icacls: ([path = '']) => ({ code: existsSync(pc.locate(path)) ? 0 : 2 }),

    'brisvale-host': args => hostTool(pc, args),

    /** Its exit code says failure even when what it was asked for opens. */
    explorer(args) {
      pc.openWithShell(args[0] ?? '');
      return { code: 1 };
    },
  };
}

export const toolName = (program: string) =>
  win32
    .basename(program)
    .toLowerCase()
    .replace(/\.exe$/, '');
