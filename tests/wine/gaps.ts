// What Wine lacks, made up for inside the program under test, just before it starts PowerShell or the script host.
import childProcess from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { basename } from 'node:path';
import { attempt } from '../../common/attempt.ts';
import { quotedAfter } from '../../platform/standin/pc/commands/powershell.ts';
import { shortcutFile } from '../../platform/standin/pc/shortcuts.ts';

/** Wine's PowerShell ends at once and does nothing. Links and stops are done in its place; its process list stays empty. */
function actForPowerShell(script: string) {
  const [link] = quotedAfter(script, 'CreateShortcut');
  const [target = ''] = quotedAfter(script, 'TargetPath');
  if (link) writeFileSync(link, shortcutFile({ target }));
  for (const [, pid] of script.matchAll(/Stop-Process -Id (\d+)/g)) attempt(() => process.kill(Number(pid)));
}

const LETTERS = 'C:\\letters.txt';
const MISSING_FUNCTIONS = `
Sub Nap(ms)
CreateObject("WScript.Shell").Run "ping -n 2 127.0.0.1", 0, True
End Sub
Function Letter(n)
Letter = Mid(CreateObject("Scripting.FileSystemObject").OpenTextFile("${LETTERS}", 1, False, -1).ReadAll, n - 127, 1)
End Function
`.replaceAll('\n', '\r\n');

/** Wine's script host runs the script itself, but knows neither `WScript.Sleep` nor `ChrW`. */
function completeScript(file: string) {
  const letters = Array.from({ length: 0x2000 }, (_, index) => String.fromCharCode(128 + index));
  writeFileSync(LETTERS, `\ufeff${letters.join('')}`, 'utf16le');
  const script = readFileSync(file, 'latin1').replaceAll('WScript.Sleep', 'Nap').replaceAll('ChrW(', 'Letter(');
  writeFileSync(file, script + MISSING_FUNCTIONS, 'latin1');
}

/**
 * Wine's `reg` ignores `chcp`, and a console is one more slow process. Without both, each of the Setup's
 * hundred registry calls is one process in place of four, and prints the same.
 */
function withoutConsole(program: string, args: string[], options: object): [string, string[], object] {
  const [tool = '', ...rest] = args.includes('chcp') ? args.slice(args.indexOf('&') + 1) : [program, ...args];
  return [tool, rest, { ...options, detached: true }];
}

export function fillWinesGaps() {
  const { spawn, spawnSync } = childProcess;
  Object.assign(childProcess, {
    spawn(program: string, args: string[], options: object) {
      const tool = basename(program, '.exe');
      if (tool === 'powershell') actForPowerShell(args.at(-1) ?? '');
      if (tool === 'wscript') completeScript(args[0] ?? '');
      return spawn(...withoutConsole(program, args, options));
    },
    spawnSync: (...call: Parameters<typeof withoutConsole>) => spawnSync(...withoutConsole(...call)),
  });
}
