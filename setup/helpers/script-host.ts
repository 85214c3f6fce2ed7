// Small VBScript programs do what a process cannot do for itself once it has quit. They open no window.
import { attempt } from '../../common/attempt.ts';
import type { SetupMachine } from '../machine.ts';
import { sanitizedEnv } from './environment.ts';

/** The script host reads its files in the system's code page, so all but plain ASCII is written by number. */
export const vbsText = (text: string) =>
  `"${text.replaceAll('"', '""').replace(/[^ -~]/g, letter => `" & ChrW(${letter.charCodeAt(0)}) & "`)}"`;

export const inQuotes = (word: string) => `"${word.replaceAll('"', '""')}"`;

interface ScriptParts {
  purpose: string;
  scriptPath: string;
  variables: string[];
  body: string[];
}

/** The body finds `fso` and `shell` ready; after it the script removes its own file. */
export const vbsScript = ({ purpose, scriptPath, variables, body }: ScriptParts) =>
  [
    `' ${purpose}`,
    'Option Explicit',
    `Dim ${['fso', 'shell', 'removeScript', ...variables].join(', ')}`,
    'Set fso = CreateObject("Scripting.FileSystemObject")',
    'Set shell = CreateObject("WScript.Shell")',
    `removeScript = ${vbsText(`cmd /c del ${inQuotes(scriptPath)}`)}`,
    ...body,
    'On Error Resume Next',
    'shell.Run removeScript, 0, False',
    'WScript.Quit 0',
    '',
  ].join('\r\n');

/** A Windows without VBScript starts its script host all the same, which then only shows an error. */
async function tryScripts({ blockingFiles, commands }: SetupMachine, trialPath: string) {
  const removeItself = 'CreateObject("Scripting.FileSystemObject").DeleteFile file';
  blockingFiles.write(trialPath, `file = ${vbsText(trialPath)}\r\n${removeItself}\r\n`);
  const { error } = await commands.run('wscript.exe', [trialPath, '//B'], { timeoutMs: 20_000 });
  if (!blockingFiles.exists(trialPath)) return;
  attempt(() => blockingFiles.remove(trialPath));
  throw new Error(error || 'The script host runs no scripts.');
}

/** Writes the script and starts it detached. Rejects when either fails, or when no script would run. */
export async function startScript(machine: SetupMachine, scriptPath: string, text: string) {
  const { blockingFiles, commands, env, app } = machine;
  await tryScripts(machine, scriptPath.replace(/\.vbs$/, '-trial.vbs'));
  blockingFiles.write(scriptPath, text);
  // A working folder cannot be removed, and ours may lie in the install.
  await commands.start('wscript.exe', [scriptPath], { hidden: true, cwd: app.folders.temp, env: sanitizedEnv(env) });
}
