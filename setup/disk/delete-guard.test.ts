import assert from 'node:assert/strict';
import { symlinkSync } from 'node:fs';
import { test } from 'node:test';
import { allOwnRegistryKeys, guardedRegDelete } from '../registration/keys.ts';
import { layIn, ROOT, setupOnPc } from '../testing.ts';
import { createDeleteGuard } from './delete-guard.ts';

test('the guard deletes what it owns and nothing near it', t => {
  const { pc, files } = setupOnPc(t);
  layIn(files, 'C:\\Dunmarrow', { 'Zolvarin/old/a': '', 'Zolvarin2/b': '', 'Games/save': 'mine', 'Zolvarin.exe': '' });
  symlinkSync(pc.locate('C:\\Dunmarrow\\Games'), pc.locate(`${ROOT}\\link`));
  const guard = createDeleteGuard(files, { dirs: [`${ROOT}\\`, ''], files: ['C:\\Dunmarrow\\Zolvarin.exe'] });

  const foreign = ['', 'C:\\Dunmarrow', `${ROOT}2`, `${ROOT}\\..\\Games`, `${ROOT}\\link\\save`, `${ROOT}.exe\\below`];
  for (const target of foreign) assert.deepEqual(guard.delete(target), { ok: false, refused: true, target });
  const own = ['c:/dunmarrow/ZOLVARIN/old/', `${ROOT}\\absent`, `${ROOT}.exe`, ROOT];
  for (const target of own) assert.deepEqual(guard.delete(target), { ok: true, target });

  assert.deepEqual([guard.refusals, guard.deleted], [foreign, own]);
  assert.deepEqual(
    files.list('C:\\Dunmarrow').map(({ name }) => name),
    ['Games', 'Zolvarin2'],
  );
  assert.equal(files.readText('C:\\Dunmarrow\\Games\\save'), 'mine');
});

test('only our own registry keys are deleted', async () => {
  const own = [...allOwnRegistryKeys(), 'hkey_current_user/software/zolvarin/'];
  const foreign = [
    'HKCU\\Software',
    'HKCU\\Software\\Zolvarin\\Below',
    'HKCR\\Software\\Zolvarin',
    'HKCU\\\\Software\\Zolvarin',
    '',
  ];
  const [deleted, refusals]: [string[], string[]] = [[], []];
  for (const key of [...own, ...foreign]) await guardedRegDelete(key, key => deleted.push(key), refusals);
  assert.deepEqual([deleted, refusals], [own, foreign]);
});
