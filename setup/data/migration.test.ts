import assert from 'node:assert/strict';
import { symlinkSync } from 'node:fs';
import { test } from 'node:test';
import { contentsOf, layIn, setupOnPc } from '../testing.ts';
import { migrateDataFolder } from './migration.ts';

const APPDATA = 'D:\\Roaming';
const CURRENT = `${APPDATA}\\Zolvarin`;
const PREVIOUS = 'com.dunmarrow.zolvarin';
const PROGRAM = `${APPDATA}\\Hub\\versions\\0.7.0`;
const LIBRARY = 'Local Storage/leveldb/000003.log';

type Files = Record<string, string>;
const CASES: Record<string, [before: Files, after: Files, from?: string]> = {
  'nothing anywhere': [{}, {}],
  'data in place supersedes what is older': [
    { 'Zolvarin/a': 'new', [`${PREVIOUS}/a`]: 'old' },
    { 'Zolvarin/a': 'new' },
  ],
  'the Setup’s records and a lock are no data': [
    { 'Zolvarin/update-handoff.json': '', 'Zolvarin/SingletonLock': '', [`${PREVIOUS}/a`]: 'old' },
    { 'Zolvarin/update-handoff.json': '', 'Zolvarin/SingletonLock': '', 'Zolvarin/a': 'old' },
    PREVIOUS,
  ],
  'only the most recent source is taken': [
    { 'com.dunmarrow.brisvalegamehub/a': 'older', 'zolvarin-hub/b': 'oldest' },
    { 'Zolvarin/a': 'older' },
    'com.dunmarrow.brisvalegamehub',
  ],
  'a folder that a marker names comes first, and stays': [
    { [`${PREVIOUS}/data-location.txt`]: ` ${APPDATA}\\Moved\r\n`, [`${PREVIOUS}/a`]: 'stale', 'Moved/a': 'mine' },
    { 'Zolvarin/a': 'mine', 'Moved/a': 'mine' },
    'Moved',
  ],
  'an update has moved the program away from the library beside it': [
    {
      [`Hub/data/${LIBRARY}`]: 'zolvarin-mine',
      [`${PREVIOUS}/data-location.txt`]: 'C:\\Renamed\\data',
      'zolvarin-hub/cache': '',
    },
    { [`Hub/data/${LIBRARY}`]: 'zolvarin-mine', [`Zolvarin/${LIBRARY}`]: 'zolvarin-mine' },
    'Hub\\data',
  ],
  'a library beside the program is older than any other': [
    { [`Hub/data/${LIBRARY}`]: 'zolvarin-old', [`${PREVIOUS}/${LIBRARY}`]: 'mine' },
    { [`Hub/data/${LIBRARY}`]: 'zolvarin-old', [`Zolvarin/${LIBRARY}`]: 'mine' },
    PREVIOUS,
  ],
  'another program’s profile beside the program or its versions': [
    { [`Hub/data/${LIBRARY}`]: 'theirs', [`Hub/versions/0.7.0/data/${LIBRARY}`]: 'theirs' },
    { [`Hub/data/${LIBRARY}`]: 'theirs', [`Hub/versions/0.7.0/data/${LIBRARY}`]: 'theirs' },
  ],
  'an unfinished copy whose source is gone is kept': [
    { 'Zolvarin/data-move-unfinished.txt': 'D:\\Gone', 'Zolvarin/a': 'all there is' },
    { 'Zolvarin/a': 'all there is' },
  ],
};

test('the data ends up in the current folder', t => {
  const { files } = setupOnPc(t);
  for (const [name, [before, after, from]] of Object.entries(CASES)) {
    files.remove(APPDATA);
    layIn(files, APPDATA, before);
    const { ok, dataDir, migratedFrom } = migrateDataFolder(files, APPDATA, PROGRAM);
    assert.deepEqual([ok, dataDir, migratedFrom], [true, CURRENT, from ? `${APPDATA}\\${from}` : null], name);
    assert.deepEqual(contentsOf(files, APPDATA), after, name);
  }
});

test('after a copy that came out short, the hub runs on the source and nothing is removed', t => {
  const { files, machine } = setupOnPc(t);
  layIn(files, APPDATA, { [`${PREVIOUS}/library`]: 'mine', 'zolvarin-hub/cache': '' });
  machine.blockingFiles.copy = (_from, to) => files.write(to, 'mi');
  const { dataDir, fellBackToPrevious, migrationError } = migrateDataFolder(machine.blockingFiles, APPDATA, null);
  assert.deepEqual([dataDir, fellBackToPrevious], [`${APPDATA}\\${PREVIOUS}`, true]);
  assert.equal(migrationError, `copy from ${dataDir} could not be verified`);
  assert.deepEqual([files.exists(`${APPDATA}\\zolvarin-hub`), files.exists(`${CURRENT}\\library`)], [true, false]);
});

test('a current folder that is only a link to the old one keeps the library', t => {
  const { pc, files } = setupOnPc(t);
  layIn(files, `${APPDATA}\\${PREVIOUS}`, { library: 'mine' });
  symlinkSync(pc.locate(`${APPDATA}\\${PREVIOUS}`), pc.locate(CURRENT));
  for (const _start of [1, 2]) assert.equal(migrateDataFolder(files, APPDATA, null).dataDir, CURRENT);
  assert.deepEqual(contentsOf(files, CURRENT), { library: 'mine' });
});

test('of an old folder that was linked to another drive, only the link goes', t => {
  const { pc, files } = setupOnPc(t);
  layIn(files, 'C:\\Big', { library: 'mine' });
  files.makeDir(APPDATA);
  symlinkSync(pc.locate('C:\\Big'), pc.locate(`${APPDATA}\\${PREVIOUS}`));
  assert.equal(migrateDataFolder(files, APPDATA, null).retiredPrevious, true);
  assert.deepEqual(
    [contentsOf(files, CURRENT), contentsOf(files, 'C:\\Big')],
    [{ library: 'mine' }, { library: 'mine' }],
  );
});
