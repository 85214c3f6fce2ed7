/*
 * Runs the lookups against a simulated PC whose files, icons and command answers each test sets up
 * itself. Installed programs are files laid at the paths that detection checks, and winget is a
 * script that returns prepared text. The table reader is also tested alone, since the brand lookup
 * takes its package id from those rows before it asks for details.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Platform } from '../../../platform/platform.ts';
import { freshPc, lay } from '../../../platform/standin/pc/testing.ts';
import { processorMs } from '../../../tests/processor-time.ts';
import { createLookups } from './lookups.ts';
import { wingetRows } from './winget-table.ts';

const lookupsOn = (pc: ReturnType<typeof freshPc>) => createLookups({ platform: pc as unknown as Platform });

test('well-known applications are found at their usual places', t => {
  const pc = freshPc(t);
  // Strict equality also proves that no args key is present while Discord is missing.
  assert.deepEqual(lookupsOn(pc).detectAppPaths(), { ok: true, paths: {} });
  const local = 'C:\\Users\\Player\\AppData\\Local';
  // The per-user Chrome wins because that folder is tried before the 32-bit one. Blender 3 has no
  // blender.exe, so the search passes on to 4 and stops there.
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
  lay(pc, { [`${local}\\Discord\\Update.exe`]: 1 });
  assert.deepEqual(lookupsOn(pc).detectAppPaths().args, { Discord: '--processStart Discord.exe' });
});

test('a file has an icon or a sentence', async t => {
  const pc = freshPc(t);
  lay(pc, { 'C:\\a.exe': 1, 'C:\\b.exe': 1, 'C:\\Tile.PNG': 'x' });
  // b.exe exists but gets null, which separates a file without an icon from a missing file.
  const system = { ...pc.system, fileIcon: async (path: string) => (path === 'C:\\a.exe' ? 'data:image/png,' : null) };
  const { getFileIcon } = lookupsOn({ ...pc, system });
  assert.deepEqual(await getFileIcon({ path: ' C:\\a.exe ' }), { ok: true, icon: 'data:image/png,' });
  // The one byte "x" becomes eA== in base64. The replaced fileIcon would give null here, so the
  // picture must come from the file itself.
  assert.deepEqual(await getFileIcon({ path: 'C:\\Tile.PNG' }), { ok: true, icon: 'data:image/png;base64,eA==' });
  assert.deepEqual(await getFileIcon({ path: 'C:\\b.exe' }), { ok: false, error: 'No icon in this file.' });
  for (const path of ['C:\\c.exe', ' ', undefined])
    assert.deepEqual(await getFileIcon({ path }), { ok: false, error: 'File not found.' });
});

test('the package table is read by its columns', () => {
  const rule = '-'.repeat(30);
  const player = ['Foo Player', 'Foo.Player'];
  // Columns are counted in screen cells: 名称 fills four cells with two characters, so ID starts at
  // cell 11 but at index 9. Names may hold double spaces, so splitting on gaps would fail.
  const cases: Record<string, [lines: string[], rows: string[][]]> = {
    'a single hit': [
      ['   -    \r   \\    \rName       Id         Version', rule, 'Foo Player Foo.Player 1.0'],
      [player],
    ],
    'French, with a notice': [
      ['Nom        ID         Version', rule, 'Foo Player Foo.Player 1.0', '<plus de résultats non affichés>'],
      [player],
    ],
    'wide letters': [
      ['名称       ID         版本', rule, 'Foo Player Foo.Player 1.0', '星旅  Go   Star.Go    2 beta'],
      [player, ['星旅  Go', 'Star.Go']],
    ],
    'no hit': [['No package found matching input criteria.'], []],
  };
  for (const [name, [lines, rows]] of Object.entries(cases))
    assert.deepEqual(wingetRows(lines.join('\r\n')).map(Object.values), rows, name);

  // Work that grew with the square of the row's length would take some 40 billion steps here.
  const endlessRow = `Name       Id\n${rule}\nFoo Player ${'.'.repeat(200_000)}`;
  assert.ok(processorMs(() => wingetRows(endlessRow)) < 1000, 'an endless row must not hold the host up');
});

test('a brand comes from the package that is named so', async t => {
  const pc = freshPc(t);
  const asked: string[] = [];
  // The script reads this variable at each call, so a later assignment changes the answer.
  let homepage = 'Homepage: https://www.discord.com/app';
  pc.script((tool, args) => {
    if (tool !== 'winget') return undefined;
    asked.push(args.join(' '));
    if (args[0] === 'show') return { stdout: ` Publisher Url: x\r\n  publisher: Discord Inc.\r\n${homepage}\r\n` };
    // The exact name stands second, so taking the first row would give D.PTB.
    return args[1] === 'discord'
      ? { stdout: 'Name        Id    Version\r\n---\r\nDiscord PTB D.PTB 1\r\nDiscord     D.D   1\r\n' }
      : { code: 1 };
  });
  const { lookupAppBrand } = lookupsOn(pc);
  const found = { ok: true, name: 'Discord', id: 'D.D', publisher: 'Discord Inc.' };
  assert.deepEqual(await lookupAppBrand({ name: ' --discord ' }), {
    ...found,
    homepage: 'https://www.discord.com/app',
    domain: 'discord.com',
    logoUrls: ['https://unavatar.io/discord.com?fallback=false', 'https://discord.com/apple-touch-icon.png'],
  });
  assert.deepEqual(asked, [
    'search discord --source winget --accept-source-agreements',
    'show --id D.D --source winget --accept-source-agreements',
  ]);
  // Without a scheme the address does not parse: the homepage is passed on, but there is no domain
  // and hence no logo.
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
