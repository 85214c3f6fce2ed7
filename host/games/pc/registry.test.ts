import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Answer } from '../../../platform/standin/pc/index.ts';
import { freshPc } from '../../../platform/standin/pc/testing.ts';
import { parseRegOutput, readSubkeys, regQueryValue } from './registry.ts';

const KEY = 'HKCU\\Software\\Zolvarin test';

test('a listing becomes one record per key, with every value as text', () => {
  const listing = [
    'before any key    REG_SZ    x',
    '',
    'HKEY_CURRENT_USER\\Software\\Games',
    '    (Default)    REG_SZ    ',
    '    Install Dir    REG_SZ    D:\\Games\\The  REG_SZ Game',
    '    Flags    REG_DWORD    0x1',
    '    Flags    REG_DWORD    0x2',
    '    Home    REG_EXPAND_SZ    %USERPROFILE%\\Games',
    'a line from inside a text    REG_SZ    x',
    `    ${' '.repeat(100_000)}`,
    'HKEY_CURRENT_USER\\Software\\Games\\Empty',
    '',
    'End of search: 4 match(es) found.',
  ].join('\r\n');
  const [games, empty, ...more] = parseRegOutput(listing);
  assert.equal(games?.key, 'HKEY_CURRENT_USER\\Software\\Games');
  const values = {
    '(Default)': '',
    'Install Dir': 'D:\\Games\\The  REG_SZ Game',
    FLAGS: '0x2',
    home: '%USERPROFILE%\\Games',
  };
  assert.equal(games.values.size, Object.keys(values).length);
  for (const [name, data] of Object.entries(values)) assert.equal(games.values.get(name), data, 'in any letter case');
  assert.deepEqual([empty?.key, empty?.values.size, more.length], ['HKEY_CURRENT_USER\\Software\\Games\\Empty', 0, 0]);
});

test('the asked key itself is left out, and no other', async t => {
  const pc = freshPc(t);
  pc.registry.set(`${KEY}\\One`, { path: 'C:\\One' });
  pc.registry.set(`${KEY}\\Two`, { path: 'C:\\Two' });
  const names = async () => (await readSubkeys(pc, KEY)).map(({ key }) => key.split('\\').at(-1));
  assert.deepEqual(await names(), ['One', 'Two'], 'a key without values of its own is not listed');
  pc.registry.set(KEY, { version: '3' });
  assert.deepEqual(await names(), ['One', 'Two']);
  assert.deepEqual(await readSubkeys(pc, `${KEY}\\Missing`), []);
});

test('one value is read by its name', async t => {
  const pc = freshPc(t);
  pc.registry.set(`${KEY}\\One`, { Missing: 'not here' });
  assert.equal(await regQueryValue(pc, KEY, 'Missing'), '', 'a key without values of its own');
  pc.registry.set(KEY, { 'Steam Path': 'c:/program files (x86)/steam', Empty: '' });
  assert.equal(await regQueryValue(pc, KEY, 'Steam Path'), 'c:/program files (x86)/steam');
  for (const name of ['Empty', 'Missing']) assert.equal(await regQueryValue(pc, KEY, name), '', name);
  assert.equal(await regQueryValue(pc, `${KEY}\\No\\Key`, 'path'), '');
});

test('only a missing key reads as empty: half a listing and a refusal are failures', async t => {
  const pc = freshPc(t);
  pc.registry.set(`${KEY}\\One`, { path: 'C:\\One' });
  const failures: [answer: Answer, reason: string][] = [
    [{ stdout: 'HKEY_CURRENT_USER\\Software\\Half\r\n', hangs: true }, 'reg.exe did not answer in time.'],
    [{ code: 1, stderr: 'FEHLER: Zugriff verweigert\r\n' }, 'FEHLER: Zugriff verweigert'],
  ];
  for (const [answer, message] of failures) {
    pc.script((tool, args) => (tool === 'reg' && args[1]?.startsWith(KEY) ? answer : undefined));
    await assert.rejects(readSubkeys(pc, KEY), { message });
    await assert.rejects(regQueryValue(pc, `${KEY}\\One`, 'path'), { message });
  }
  assert.deepEqual(await readSubkeys(pc, `${KEY}\\Missing`), []);
});
