import assert from 'node:assert/strict';
import { test } from 'node:test';
import { writeProgram } from '../install/program.ts';
import { freshPc } from '../testing.ts';

test('a left-behind script starts its program or deletes its files, and then itself', async t => {
  const pc = freshPc(t);
  const { commands, blockingFiles: files, env } = pc;
  const script = `${env.TEMP}\\later.vbs`;
  const run = async (...lines: string[]) => {
    const goodbye = `shell.Run "cmd /c del """ & "${script}" & """", 0, False`;
    files.write(script, ['Option Explicit', ...lines, 'On Error Resume Next', goodbye].join('\r\n'));
    await commands.start('wscript.exe', [script], { hidden: true });
    assert.equal(files.exists(script), false);
  };

  writeProgram(pc, 'D:\\Café\\Hub.exe');
  await run('target = "D:\\Caf" & ChrW(233) & "\\Hub.exe"', 'shell.Run """" & target & """ --updated", 1, False');
  assert.equal(pc.desktop.front()?.title, 'Hub');

  writeProgram(pc, 'D:\\Old hub\\resources\\app.exe');
  await run(
    'Const folder = "D:\\Old hub"',
    'Do While fso.FolderExists(folder)',
    '  fso.DeleteFolder folder, True',
    'Loop',
  );
  assert.equal(files.exists('D:\\Old hub'), false);
});
