// Runs the small scripts that programs leave behind for Windows' script host:
// to start a program once they are gone, or to delete files they cannot delete themselves.
import { existsSync, readFileSync, rmSync } from 'node:fs';
import type { PcParts } from '../parts.ts';

interface Step {
  kind: 'start' | 'delete';
  /** A command line, or the file or folder. */
  text: string;
}

/** The value of `"a" & ChrW(233) & name`. */
function evaluate(expression: string, names: ReadonlyMap<string, string>): string {
  const parts = expression.matchAll(/"((?:[^"]|"")*)"|ChrW?\((\d+)\)|([a-z_]\w*)/gi);
  return [...parts]
    .map(([, text, code, name]) => {
      if (text !== undefined) return text.replaceAll('""', '"');
      return code ? String.fromCharCode(Number(code)) : (names.get(name?.toLowerCase() ?? '') ?? '');
    })
    .join('');
}

/** What a script is for; how long it waits and what it logs is left out. */
function readSteps(script: string): Step[] {
  const names = new Map<string, string>();
  const steps: Step[] = [];
  for (const line of script.split(/\r?\n/)) {
    const [, name, value] = /^\s*(?:Const\s+)?(\w+)\s*=\s*(.+)$/i.exec(line) ?? [];
    if (name && value) names.set(name.toLowerCase(), evaluate(value, names));
    const [, verb = '', argument = ''] = /\.(Run|Exec|DeleteFile|DeleteFolder)\b\s*\(?([^,]*)/i.exec(line) ?? [];
    const text = evaluate(argument, names);
    if (!text) continue;
    const [, deleted] = /^cmd(?:\.exe)? \/c del (?:\/\w )*"?([^"]+)/i.exec(text) ?? [];
    if (deleted) steps.push({ kind: 'delete', text: deleted });
    else steps.push({ kind: /^delete/i.test(verb) ? 'delete' : 'start', text });
  }
  return steps;
}

export function runScript({ locate, processes }: PcParts, file: string) {
  if (!existsSync(locate(file))) return;
  // The script host knows no UTF-8: it reads each byte as one letter.
  const steps = readSteps(readFileSync(locate(file), 'latin1'));
  const act = () => {
    for (const { kind, text } of steps) {
      if (kind === 'delete') rmSync(locate(text), { recursive: true, force: true });
      else {
        const [, quoted, bare, rest = ''] = /^(?:"([^"]+)"|(\S+))\s*(.*)$/s.exec(text) ?? [];
        const args = [...rest.matchAll(/"([^"]*)"|(\S+)/g)].map(([, inQuotes, plain]) => inQuotes ?? plain ?? '');
        try {
          processes.start(quoted ?? bare ?? '', { args });
        } catch {
          // The script host has no one to tell.
        }
      }
    }
  };
  // What runs cannot be deleted: the script waits for the program that left it behind.
  const isInUse = steps.some(({ kind, text }) => kind === 'delete' && processes.isRunningFrom(text));
  if (isInUse) process.once('exit', act);
  else act();
}
