import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Platform } from '../../platform/platform.ts';
import { freshPc } from '../../platform/standin/pc/testing.ts';
import { createLookups, wingetRows } from './lookups.ts';
import { lay } from './testing.ts';

const lookupsOn = (pc: ReturnType<typeof freshPc>) => createLookups({ platform: pc as unknown as Platform });

test('well-known applications are found at their usual places', t => {
  const pc = freshPc(t);
  assert.deepEqual(lookupsOn(pc).detectAppPaths(), { ok: true, paths: {} });
  const local = 'C:\\Users\\Player\\AppData\\Local';
  lay(pc, {
    [`${local}\\Google\\Chrome\\Application\\chrome.exe`]: 1,
    'C:\\Program Files (x86)\\Google\\Chrome\\Application\\chrome.exe': 1,
    'C:\\Program Files\\Blender Foundation\\Blender 3\\readme.txt': 1,
    'C:\\Program Files\\Blender Foundation\\Blender 4\\blender.exe': 1,
    'C:\\Program Files\\Blender Foundation\\Blender 5\\blender.exe': 1,
  });
  assert.deepEqual(lookupsOn(pc).detectAppPaths().paths, {
    'Google Chrome': `${local}\\Google\\Chrome\\Application\\chrome.exe`,
    Blender: 'C:\\Program Files\\Blender Foundation\\Blender 4\\blender.exe',
  });
});

test('a file has an icon or a sentence', async t => {
  const pc = freshPc(t);
  lay(pc, { 'C:\\a.exe': 1, 'C:\\b.exe': 1 });
  const system = { ...pc.system, fileIcon: async (path: string) => (path === 'C:\\a.exe' ? 'data:image/png,' : null) };
  const { getFileIcon } = lookupsOn({ ...pc, system });
  assert.deepEqual(await getFileIcon({ path: ' C:\\a.exe ' }), { ok: true, icon: 'data:image/png,' });
  assert.deepEqual(await getFileIcon({ path: 'C:\\b.exe' }), { ok: false, error: 'No icon in this file.' });
  for (const path of ['C:\\c.exe', ' ', undefined])
    assert.deepEqual(await getFileIcon({ path }), { ok: false, error: 'File not found.' });
});

test('the package table is read by its columns', () => {
  const table = [
    '   -    \r   \\    \rName          Id              Version',
    '-----------------------------------------',
    'Foo Player    Foo.Player      1.0    winget',
    'No package found matching input criteria.',
    'Foo  Foo.Foo',
    '2 upgrades available.',
  ].join('\n');
  const rows = [{ name: 'Foo Player', id: 'Foo.Player' }];
  assert.deepEqual(wingetRows(table), rows);
  assert.deepEqual(wingetRows(table.replace(/.*\rName {10}Id/, 'Nom           ID')), rows, 'on French Windows');
  assert.deepEqual(wingetRows('Name  Id  Version\n Foo Player  Foo.Player  1.0'), rows, 'without a rule');
});

test('a brand comes from the package that is named so', async t => {
  const pc = freshPc(t);
  const asked: string[] = [];
  let homepage = 'Homepage: https://www.discord.com/app';
  pc.script((tool, args) => {
    if (tool !== 'winget') return undefined;
    asked.push(args.join(' '));
    if (args[0] === 'show') return { stdout: ` Publisher Url: x\r\n  publisher: Discord Inc.\r\n${homepage}\r\n` };
    return args[1] === 'discord' ? { stdout: 'Discord PTB  D.PTB  1\r\nDiscord  D.D  1\r\n' } : { code: 1 };
  });
  const { lookupAppBrand } = lookupsOn(pc);
  const found = { ok: true, name: 'Discord', id: 'D.D', publisher: 'Discord Inc.' };
  assert.deepEqual(await lookupAppBrand({ name: ' --discord ' }), {
    ...found,
    homepage: 'https://www.discord.com/app',
    domain: 'discord.com',
    logoUrls: ['https://logo.clearbit.com/discord.com', 'https://unavatar.io/discord.com'],
  });
  assert.deepEqual(asked, [
    'search discord --source winget --accept-source-agreements',
    'show --id D.D --source winget --accept-source-agreements',
  ]);
  homepage = 'Homepage: discord.com';
  assert.deepEqual(await lookupAppBrand({ name: 'discord' }), {
    ...found,
    homepage: 'discord.com',
    domain: '',
    logoUrls: [],
  });
  assert.deepEqual(await lookupAppBrand({ name: 'Unheard' }), { ok: false, error: 'Not found in Winget.' });
  assert.deepEqual(await lookupAppBrand({ name: ' ' }), { ok: false, error: 'No name to look up.' });
});
