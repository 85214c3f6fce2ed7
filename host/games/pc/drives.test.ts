import assert from 'node:assert/strict';
import { test } from 'node:test';
import { freshPc } from '../../../platform/standin/pc/testing.ts';
import { listDrives, parsePsDriveList, parseWmicCsv } from './drives.ts';

test('drives are read from either tool', () => {
  const drives = [
    { letter: 'C:', label: 'Windows' },
    { letter: 'D:', label: 'D:' },
  ];
  assert.deepEqual(
    parseWmicCsv('\r\r\nNode,Name,VolumeName\r\r\nPC,c:, Windows \r\r\nPC,D:,\r\r\nPC,E:\r\r\n'),
    drives,
  );
  assert.deepEqual(parsePsDriveList('c:,Windows,old\r\nD:,\r\nE:\r\nnonsense,x\r\n\r\n'), drives);
});

test('the slower tool answers where the quick one is missing; without both there is a sentence', async t => {
  const pc = freshPc(t);
  pc.script(tool => (tool === 'wmic' ? { missing: true } : undefined));
  pc.script(tool => (tool === 'powershell' ? { stdout: 'F:,Games\r\n' } : undefined));
  assert.deepEqual(await listDrives(pc), { ok: true, drives: [{ letter: 'F:', label: 'Games' }] });
  pc.script(tool => (tool === 'powershell' ? { stdout: 'F:,Games\r\n', hangs: true } : undefined));
  assert.deepEqual(await listDrives(pc), { ok: false, error: 'Could not list drives.' });
  assert.deepEqual(await listDrives({ ...pc, os: 'other' }), {
    ok: false,
    error: 'Drive listing is only available on Windows.',
  });
});
