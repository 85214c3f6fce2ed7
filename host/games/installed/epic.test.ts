import assert from 'node:assert/strict';
import { test } from 'node:test';
import { freshPc, lay } from '../../../platform/standin/pc/testing.ts';
import { scanEpic } from './epic.ts';

const FOLDER = 'C:\\ProgramData\\Epic\\EpicGamesLauncher\\Data\\Manifests';

test('a manifest is a game unless it is the launcher, an add-on, an engine or a tool', t => {
  const pc = freshPc(t);
  const game = { DisplayName: 'Ember Tide™', InstallLocation: 'D:\\Epic\\EmberTide', AppName: 'Tern' };
  const cases: [change: object, isGame: boolean][] = [
    [{}, true],
    [{ AppCategories: ['public', 'games'] }, true],
    [{ AppCategories: ['addons', 'addons/launchable'] }, true],
    [{ AppCategories: ['Addons'] }, false],
    [{ AppCategories: ['games', 'addons'] }, false],
    [{ AppCategories: ['engines/ue5', 'engines'] }, false],
    [{ AppCategories: [] }, false],
    [{ AppCategories: ['plugins'] }, false],
    [{ AppCategories: ['Plugins/Engine'] }, false],
    [{ CompatibleApps: ['UE_5.3'] }, false],
    [{ CompatibleApps: ['ue_5.3'] }, true],
    [{ TechnicalType: 'Plugins/Engine,games' }, false],
    [{ DisplayName: 'The EPIC Games Launcher 2' }, false],
    [{ AppName: 'EpicGamesLauncher' }, false],
    [{ bIsIncompleteInstall: true }, false],
    [{ bIsIncompleteInstall: false }, true],
    [{ DisplayName: '' }, false],
    [{ InstallLocation: undefined }, false],
    [{ DisplayName: { toString: 1, valueOf: 1 } }, false],
  ];
  cases.forEach(([change, isGame], index) => {
    const file = `${FOLDER}\\one.item`;
    lay(pc, { [file]: JSON.stringify({ ...game, ...change }) });
    assert.equal(scanEpic(pc, FOLDER).length, Number(isGame), `case ${index}`);
  });
});

test('each readable manifest gives a record, in the order of the folder', t => {
  const pc = freshPc(t);
  lay(pc, {
    [`${FOLDER}\\B.ITEM`]: `\ufeff${JSON.stringify({ DisplayName: 'Paper Moons', InstallLocation: 'D:\\Moons' })}`,
    [`${FOLDER}\\a.item`]: JSON.stringify({
      DisplayName: 'Ember Tide™',
      InstallLocation: 'D:\\Epic\\EmberTide',
      LaunchExecutable: 'Binaries/Win64/Tide.exe',
      AppName: 'Tern',
      CatalogNamespace: 'a&b',
      CatalogItemId: '4f2',
    }),
    [`${FOLDER}\\c.item`]: '{"DisplayName": "Cut o',
    [`${FOLDER}\\d.item`]: 'null',
    [`${FOLDER}\\e.item\\`]: 0,
    [`${FOLDER}\\f.item.bak`]: JSON.stringify({ DisplayName: 'Old', InstallLocation: 'D:\\Old' }),
  });
  const record = { launcher: 'epic', appid: null, source: 'epic-manifest' };
  assert.deepEqual(scanEpic(pc, FOLDER), [
    {
      ...record,
      name: 'Ember Tide™',
      installDir: 'D:\\Epic\\EmberTide',
      exe: 'D:\\Epic\\EmberTide\\Binaries\\Win64\\Tide.exe',
      launch: { url: 'com.epicgames.launcher://apps/a%26b%3A4f2%3ATern?action=launch&silent=true' },
      epicAppName: 'Tern',
    },
    { ...record, name: 'Paper Moons', installDir: 'D:\\Moons', exe: '', launch: undefined, epicAppName: '' },
  ]);
  assert.deepEqual(scanEpic(pc, 'C:\\Nowhere'), []);
});
