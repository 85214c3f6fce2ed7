// Stands in for the pretend PC where there is a real Windows: the same tests then run on
// its own drives, with its own `reg.exe`. What a test leaves behind is removed after it.
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join, win32 } from 'node:path';
import { resultOf } from '../platform/node/commands.ts';
import { createBlockingFiles } from '../platform/node/files.ts';
import type { BlockingFiles, Commands } from '../platform/platform.ts';
import type { Answer, Script } from '../platform/standin/pc/index.ts';
import { createWindowsCommands } from '../platform/windows/commands.ts';

export { lay } from '../platform/standin/pc/lay.ts';

const HOME = 'C:\\Users\\Player';
const HIVES: Record<string, string> = { HKLM: 'HKEY_LOCAL_MACHINE', HKCU: 'HKEY_CURRENT_USER' };
const REG_FILE = 'C:\\windows\\temp\\test.reg';

/**
 * Files for `reg import` need the long hive names: `HKCU\Software\X` becomes
 * `HKEY_CURRENT_USER\Software\X`. A first word that HIVES does not have stays, so a full key
 * passes through unchanged.
 */
const fullKey = (key: string) => key.replace(/^\w+/, hive => HIVES[hive] ?? hive);
/**
 * Inside quotes, a .reg file wants backslashes and quotes escaped: `C:\a` is written as `"C:\\a"`.
 */
const regText = (text: string) => `"${text.replace(/[\\"]/g, '\\$&')}"`;
/**
 * Numbers become eight hex digits, so 10 gives `dword:0000000a`.
 */
const regData = (data: string | number) =>
  typeof data === 'number' ? `dword:${data.toString(16).padStart(8, '0')}` : regText(data);

/**
 * Files and keys go to the real system, while `answer` makes up what programs say: only without an
 * answer from it does the real one start. `made` and `keys` gather what the after-hook removes.
 */
export function freshPc(test: { after(done: () => void): void }, { drives = { C: 'Windows', D: '' } } = {}) {
  const real = createWindowsCommands();
  const files = createBlockingFiles();
  const made: string[] = [];
  const denied: string[] = [];
  const scripts: Script[] = [];
  const keys = new Set<string>();
  const newKeys: string[] = [];

  /** One run of `reg` for all that was set since the last one: a start takes longer than the tests. */
  function importKeys(lines: string[]): void {
    if (lines.length === 0) return;
    const content = ['Windows Registry Editor Version 5.00', ...lines, ''].join('\r\n\r\n');
    // The byte order mark and UTF-16 belong to this version of the format, and keep names beyond
    // ASCII intact.
    writeFileSync(REG_FILE, Buffer.from(`\ufeff${content}`, 'utf16le'));
    const { ok, error } = real.runBlocking('reg.exe', ['import', REG_FILE]);
    if (!ok) throw new Error(`The registry did not take the test's keys: ${error}`);
  }

  // True for a key set here, its parents and its children. The closing backslash keeps
  // `Software\Foo` from matching `Software\Foobar`, and lower case is compared because the
  // registry ignores case.
  function isAnyKeyNear(asked: string): boolean {
    const path = `${fullKey(asked)}\\`.toLowerCase();
    return [...keys].map(key => `${key}\\`.toLowerCase()).some(key => key.startsWith(path) || path.startsWith(key));
  }

  test.after(() => {
    // Backwards, so that what was made inside an earlier folder goes before that folder; `force`
    // tolerates paths that are already gone.
    for (const path of made.reverse()) rmSync(path, { recursive: true, force: true });
    importKeys([...keys].map(key => `[-${key}]`));
  });

  function answer(tool: string, args: readonly string[]): Answer | undefined {
    for (const script of scripts) {
      const found = script(tool, args);
      if (found) return found;
    }
    // Without keys of this test there, `reg` would only start to say so.
    if (tool === 'reg') return isAnyKeyNear(args[1] ?? '') ? undefined : {};
    // The rest of Windows' tools is missing or empty here.
    const rows = Object.entries(drives).map(([letter, label]) => `PC,${letter}:,${label}\r\n`);
    return tool === 'wmic' ? { stdout: rows.join('') } : {};
  }

  return {
    os: 'windows' as const,
    env: {
      ...process.env,
      APPDATA: `${HOME}\\AppData\\Roaming`,
      LOCALAPPDATA: `${HOME}\\AppData\\Local`,
      SystemDrive: 'C:',
    },
    blockingFiles: {
      ...files,
      list(folder) {
        if (!denied.includes(win32.normalize(folder))) return files.list(folder);
        throw Object.assign(new Error('EPERM: operation not permitted'), { code: 'EPERM' });
      },
      makeDir(path) {
        // Gives the topmost folder that had to be created, or undefined if all were there, so
        // removing that one takes the rest with it.
        const first = mkdirSync(path, { recursive: true });
        if (first) made.push(first);
      },
      write(path, data) {
        // Asked before the write, since afterwards the file exists either way. A file that was
        // there before is not removed at the end.
        if (!existsSync(path)) made.push(path);
        files.write(path, data);
      },
    } satisfies BlockingFiles,
    commands: {
      ...real,
      async run(program, args, options) {
        const tool = program.replace(/\.exe$/, '');
        // Code -1 stands for "no made-up answer" and leads on to the real program.
        const { code = 0, stdout = '', stderr = '', hangs, missing } = answer(tool, args) ?? { code: -1 };
        if (missing) return resultOf(program, '', '', { startError: Object.assign(new Error(), { code: 'ENOENT' }) });
        if (code !== -1) return resultOf(program, stdout, stderr, hangs ? { cutOff: 'time' } : { code });
        // Queued keys must be in the registry before the real program looks; `splice` empties the
        // queue, so none is imported twice.
        importKeys(newKeys.splice(0));
        return real.run(program, args, options);
      },
    } satisfies Commands,
    registry: {
      set(key: string, values: Record<string, string | number>) {
        const full = fullKey(key);
        // Noted at once and kept even after `remove`, so that the real `reg` is still asked about
        // this key.
        keys.add(full);
        const lines = Object.entries(values).map(([name, data]) => `${regText(name)}=${regData(data)}`);
        newKeys.push([`[${full}]`, ...lines].join('\r\n'));
      },
      remove: (key: string) => void newKeys.push(`[-${fullKey(key)}]`),
    },
    machine: { change: (edit: (machine: { denied: string[] }) => void) => edit({ denied }) },
    // The newest script is asked first, so it can override earlier ones.
    script: (script: Script) => void scripts.unshift(script),
    locate: (path: string) => path,
    system: {},
    link() {},
    folder: join('C:\\'),
  };
}
