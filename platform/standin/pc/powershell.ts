// What PowerShell answers on the pretend PC. A text is known by the word that only its kind contains.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Answer, PcParts } from './parts.ts';
import type { PcProcess } from './processes.ts';
import { shortcutFile } from './shortcuts.ts';

const lines = (rows: readonly string[]): Answer => ({ stdout: rows.map(row => `${row}\r\n`).join('') });

const NOTHING: Answer = {};

// PowerShell takes the curly single quotes for plain ones.
const QUOTED = "['‘-‛](?:[^'‘-‛]|['‘-‛]{2})*['‘-‛]";

/** The texts in single quotes right after a name, each doubled quote read as one. */
function quotedAfter(script: string, name: string): string[] {
  const [, list = ''] = new RegExp(`${name}[ =(]*(${QUOTED}(?:\\s*,\\s*${QUOTED})*)`).exec(script) ?? [];
  return [...list.matchAll(new RegExp(QUOTED, 'g'))].map(([text]) =>
    text.slice(1, -1).replace(/(['‘-‛])['‘-‛]/g, '$1'),
  );
}

const path = ({ path, unreadable }: PcProcess) => (unreadable ? '' : path);

const SYSTEM: PcProcess = { pid: 4, parent: 0, path: '', name: 'System' };
const IDLE: PcProcess = { pid: 0, parent: 0, path: '', name: 'System Idle Process' };

export function powershell(pc: PcParts, script: string): Answer {
  const { desktop, processes } = pc;
  const named = () => {
    const numbers = new Set(script.match(/\d+/g)?.map(Number));
    return processes.list().filter(({ pid }) => numbers.has(pid));
  };

  const kinds: [word: string, answer: () => Answer][] = [
    [
      'Win32Enum',
      () =>
        lines(
          desktop
            .list()
            .map(({ handle, pid, visible, minimised, title, width, height }) =>
              [handle, pid, Number(visible), Number(minimised), title.length, width * height].join(' '),
            ),
        ),
    ],
    [
      'Win32FgAct',
      () => {
        const handle = Number([...script.matchAll(/Activate\D*?(-?\d+)\D*?\)/g)].at(-1)?.[1]);
        if (!desktop.toFront(handle)) return lines(['gone']);
        const front = desktop.front()?.handle;
        return lines([front === handle ? 'ok' : `fail:${front ?? 0}`]);
      },
    ],
    [
      'Win32FgH',
      () => {
        const front = desktop.front();
        return front ? lines([`${front.handle} ${front.pid}`]) : NOTHING;
      },
    ],
    [
      'Win32Fg',
      () => {
        const { pid = 0, width = 0, height = 0 } = desktop.front() ?? {};
        return lines([`${pid} ${width} ${height}`]);
      },
    ],
    [
      'CreateShortcut',
      () => {
        const [link = ''] = quotedAfter(script, 'CreateShortcut');
        const [target = ''] = quotedAfter(script, 'TargetPath');
        const [workingFolder] = quotedAfter(script, 'WorkingDirectory');
        const file = pc.locate(link);
        mkdirSync(dirname(file), { recursive: true });
        writeFileSync(file, shortcutFile({ target, workingFolder }));
        return NOTHING;
      },
    ],
    [
      'Start-Process',
      () => {
        // A script that catches the failure prints its bare message.
        const reporter = script.includes('$_.Exception.Message') ? '' : 'Start-Process : ';
        const refused = (reason: string): Answer => ({
          code: 1,
          stderr: `${reporter}This command cannot be run due to the error: ${reason}\r\n`,
        });
        if (/RunAs/i.test(script) && !pc.elevation.allowed) return refused('The operation was canceled by the user.');
        const [program = ''] = quotedAfter(script, '-FilePath');
        const [cwd] = quotedAfter(script, '-WorkingDirectory');
        try {
          processes.start(program, { args: quotedAfter(script, '-ArgumentList'), cwd });
          return NOTHING;
        } catch {
          return refused('The system cannot find the file specified.');
        }
      },
    ],
    [
      'CloseMainWindow',
      () => {
        for (const { pid } of named()) processes.askToClose(pid);
        return lines(['done']);
      },
    ],
    [
      'Stop-Process',
      () => {
        for (const { pid } of named()) processes.end(pid);
        return lines(['done']);
      },
    ],
    ['Get-AppxPackage', () => lines(pc.storePackages().filter(name => name.startsWith(`${appxName(script)}_`)))],
    [
      'Win32_LogicalDisk',
      () => lines(Object.entries(pc.machine.read().drives).map(([letter, label]) => `${letter}:,${label}`)),
    ],
    [
      'Win32_Process',
      () => {
        const withParent = script.includes('ParentProcessId');
        return lines(
          [IDLE, SYSTEM, ...processes.list()].map(process =>
            [process.pid, ...(withParent ? [process.parent] : []), path(process), process.name].join('\t'),
          ),
        );
      },
    ],
    [
      'Get-Process',
      () =>
        lines(
          [SYSTEM, ...processes.list()].map(process =>
            [process.pid, path(process), `${process.name.replace(/\.exe$/i, '')}.exe`].join('\t'),
          ),
        ),
    ],
  ];

  const kind = kinds.find(([word]) => new RegExp(`(?<!\\w)${word}(?!\\w)`).test(script));
  return kind
    ? kind[1]()
    : { code: 1, stderr: 'The pretend PC does not know this PowerShell text. Teach it in powershell.ts.\r\n' };
}

const appxName = (script: string) => /-Name\s+['"]?([\w.]+)/.exec(script)?.[1] ?? '';
