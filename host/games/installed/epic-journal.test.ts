/*
 * Checks which games scanEpicJournal reads from the launcher's journal, a file with one JSON
 * change on each line. The tests lay a journal and the game folders on a fresh PC, then vary one
 * thing at a time: the changes, the places a name can come from, and how much of the file has been
 * written.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { freshPc, lay } from '../../../platform/standin/pc/testing.ts';
import { scanEpicJournal } from './epic-journal.ts';

const HOME = 'C:\\Users\\Player\\AppData\\Local\\com.epicgames.eglv2';
const JOURNAL = `${HOME}\\installations.jsonl`;
const DIR = 'D:\\Epic\\EmberTide29u4MZ';

/**
 * A finished install that counts as a game; the cases override single members of it. The "&" in
 * the namespace shows whether the launch address is encoded.
 */
const install = {
  installationId: 'A1',
  complete: true,
  dir: DIR,
  namespace: 'a&b',
  itemId: '4f2',
  artifactId: 'Tern',
  launchExecutable: 'Binaries/Win64/Tide.exe',
};

const journal = (...changes: object[]) =>
  [{ version: 1, entries: changes.length }, ...changes].map(change => `${JSON.stringify(change)}\n`).join('');

test('the last line about an installation says whether it is a game that is there', async t => {
  const pc = freshPc(t);
  lay(pc, { [`${DIR}\\`]: 0 });
  // The third and fourth cases differ only in version: with one installed a pending update leaves
  // the game there, without one it is still a first download. Deletion outweighs a version.
  const cases: [changes: object[], isGame: boolean][] = [
    [[install], true],
    [[{ ...install, complete: false }, install], true],
    [[install, { ...install, complete: false, pendingVersion: '2' }], false],
    [[install, { ...install, complete: false, version: '1', pendingVersion: '2' }], true],
    [[{ ...install, complete: false, version: '1', deleted: true }], false],
    [[install, { installationId: 'A1', deleted: true }], false],
    [[{ ...install, deleted: true }], false],
    [[{ ...install, dir: 'D:\\Epic\\Gone' }], false],
    [[{ ...install, parentInstallationId: 'A0' }], false],
    [[{ ...install, namespace: 'ue' }], false],
    [[{ ...install, namespace: 'steam' }], false],
    [[{ installationId: 'A1', complete: true }], false],
  ];
  for (const [changes, isGame] of cases) {
    lay(pc, { [JOURNAL]: journal(...changes) });
    assert.equal((await scanEpicJournal(pc)).length, Number(isGame), JSON.stringify(changes));
  }
});

test('the name stands elsewhere, and the launcher starts the game', async t => {
  const pc = freshPc(t);
  lay(pc, { [`${DIR}\\`]: 0, [JOURNAL]: journal(install) });
  // Each step adds a better source and leaves the earlier ones in place, so every assertion also
  // proves which wins: folder name, item file, catalog, then uninstall entry. They are found by
  // installation, item and artifact id.
  const nameNow = async () => (await scanEpicJournal(pc))[0]?.name;
  assert.equal(await nameNow(), 'EmberTide29u4MZ');
  lay(pc, { [`${HOME}\\import-scan\\v1-items\\A1.item`]: '{"DisplayName":"Ember Tide (old)"}' });
  assert.equal(await nameNow(), 'Ember Tide (old)');
  lay(pc, { [`${HOME}\\cache\\prod\\catalog-cache.json`]: '{"items":{"4f2":{"item":{"title":"Ember Tide"}}}}' });
  assert.equal(await nameNow(), 'Ember Tide');
  pc.registry.set('HKCU\\SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\EpicGames-Tern', {
    DisplayName: 'Ember Tide: Reborn',
  });
  assert.deepEqual(await scanEpicJournal(pc), [
    {
      launcher: 'epic',
      name: 'Ember Tide: Reborn',
      appid: null,
      installDir: DIR,
      exe: `${DIR}\\Binaries\\Win64\\Tide.exe`,
      launch: { url: 'com.epicgames.launcher://apps/a%26b%3A4f2%3ATern?action=launch&silent=true' },
      epicAppName: 'Tern',
      source: 'epic-journal',
    },
  ]);
});

test('a journal that is being written loses no game', async t => {
  const pc = freshPc(t);
  const moons = { ...install, installationId: 'B2', dir: 'D:\\Epic\\Moons' };
  lay(pc, { [`${DIR}\\`]: 0, 'D:\\Epic\\Moons\\': 0, [`${JOURNAL}.prev`]: journal(install, moons) });
  // A last line without its line break still counts. Only a broken line or an empty file brings in
  // the previous journal, and there the newer text wins: a game it deletes does not come back.
  const cases: [text: string, folders: string[]][] = [
    [journal(install).trimEnd(), ['EmberTide29u4MZ']],
    [`${journal(install)}{"installationId":"B2","comp`, ['EmberTide29u4MZ', 'Moons']],
    [`${journal({ ...install, deleted: true })}{"insta`, ['Moons']],
    ['', ['EmberTide29u4MZ', 'Moons']],
  ];
  for (const [text, folders] of cases) {
    lay(pc, { [JOURNAL]: text });
    const found = (await scanEpicJournal(pc)).map(({ name }) => name);
    assert.deepEqual(found, folders, text);
  }
  // This takes away both journals, and the scan must answer with an empty list instead of failing.
  pc.blockingFiles.remove(HOME);
  assert.deepEqual(await scanEpicJournal(pc), []);
});
