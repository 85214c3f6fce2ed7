/*
 * Checks how the Windows adapter finds an installed copy, using a fake reg that answers from a
 * table and notes each key it is asked for. The first two tests cover the two routes, the
 * program's own key and the traces of older installers; the last feeds dirFromPathValue directly.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SetupMachine } from '../machine.ts';
import { dirFromPathValue } from './folder-value.ts';
import { createWindowsAdapter } from './windows.ts';

const UNINSTALL = 'Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall';

/** Answers as `reg query <key>` does. */
function registry(keys: Record<string, Record<string, string>>) {
  const asked: string[] = [];
  const runBlocking = (_program: string, [, key = '']: readonly string[]) => {
    asked.push(key);
    const rows = Object.entries(keys[key] ?? {}).map(([name, data]) => `    ${name}    REG_SZ    ${data}\r\n`);
    // The key's own line and the subkey line are not indented, as in real output, so the parser
    // must skip them and take only the indented rows.
    const stdout = `\r\n${key}\r\n${rows.join('')}\r\n${key}\\Below\r\n`;
    return key in keys ? { ok: true, stdout } : { ok: false, stdout: '' };
  };
  // Only runBlocking exists here, so only the adapter's synchronous readers can be called.
  return { adapter: createWindowsAdapter({ commands: { runBlocking } } as unknown as SetupMachine), asked };
}

test('an installed copy is known from its own key alone', () => {
  const { adapter, asked } = registry({
    'HKCU\\Software\\Zolvarin': {
      InstallDir: 'D:\\My Games\\Zolvarin',
      Layout: 'versioned',
      CurrentVersion: '',
      StubDeferred: '0',
    },
  });
  // An empty CurrentVersion is left out of the record, while "0" is a text with content and comes
  // back as false.
  assert.deepEqual(adapter.readRecordSync(), {
    installDir: 'D:\\My Games\\Zolvarin',
    layout: 'versioned',
    stubDeferred: false,
  });
  assert.deepEqual(asked, ['HKCU\\Software\\Zolvarin'], 'each run delays the start');
});

test('without it, what older installers wrote names the folder, each one once', () => {
  const { adapter } = registry({
    'HKLM\\Software\\Zolvarin': { InstallDir: 'C:\\A' },
    [`HKCU\\${UNINSTALL}\\com.dunmarrow.brisvalegamehub`]: {
      UninstallString: '"C:\\B\\Uninstall Zolvarin.exe" /S',
      DisplayIcon: 'C:\\B\\Zolvarin.exe,0',
    },
  });
  // The machine-wide product key is read before any uninstall entry, so C:\A leads. Both texts of
  // the entry lead to C:\B, which is listed once.
  assert.deepEqual(adapter.readInstallCandidatesSync(), ['C:\\A', 'C:\\B']);
  // Found this way, a record has only the folder, taken from the first candidate.
  assert.deepEqual(adapter.readRecordSync(), { installDir: 'C:\\A' });
  assert.equal(registry({}).adapter.readRecordSync(), null);
});

test('a registry text of a program or an icon gives its folder', () => {
  const cases: Record<string, string> = {
    '"C:\\My Hub\\Uninstall Zolvarin.exe" --brisvale-uninstall': 'C:\\My Hub',
    ' C:\\Hub\\Zolvarin.exe,0 ': 'C:\\Hub',
    'C:\\Hub\\Zolvarin.EXE /S': 'C:\\Hub',
    'C:\\Hub\\uninstallerIcon.ico': 'C:\\Hub',
    'C:\\Hub\\readme.txt': '',
    '': '',
  };
  for (const [value, folder] of Object.entries(cases)) assert.equal(dirFromPathValue(value), folder, value);
});
