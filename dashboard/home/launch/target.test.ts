import assert from 'node:assert/strict';
import { test } from 'node:test';
import { gameFromCustom, gameFromSteam } from '../../core/stores/library.ts';
import type { CustomGameRecord, GameOverrides, LibraryGame } from '../../core/stores/model.ts';
import { overrides } from '../../core/stores/overrides.ts';
import { launchRequest, launchTarget, platformSub } from './target.ts';

const custom = (fields: Partial<CustomGameRecord>) => gameFromCustom({ id: 'a', name: 'Orbit', ...fields });
const steam = (fields: Partial<LibraryGame> = {}) => ({
  ...gameFromSteam({ appid: 70, title: 'Orbit', hours: '' }),
  ...fields,
});
const exe = 'D:\\Orbit\\Orbit.exe';
const url = 'https://play.example/orbit';
const launch = { url: 'com.epicgames.launcher://apps/a%3Ab%3AFern' };
const scanned = { platform: 'epic', exe, launch, importSource: 'epic-manifest' };

test('a game is started by the first target that it has, by that one alone, and the hub says so', () => {
  const cases: [LibraryGame, target: object | null, line: string, chosen?: GameOverrides][] = [
    [steam({ exe, launchUrl: url }), { exe }, 'Launches its executable'],
    [steam({ launchUrl: url }), { url }, 'Launches through Steam'],
    [steam(), { appid: 70 }, 'Launches through Steam'],
    [steam({ steamLocalOnly: true }), { appid: 70 }, 'Installed on this PC'],
    [custom({ platform: 'gog', exe, launchUrl: url }), { exe }, 'Launches its executable'],
    [custom({ platform: 'gog', launchUrl: url }), { url }, 'Opens its launch link'],
    // It borrows the art of a Steam game that it is not.
    [custom({ platform: 'gog', steamAppid: 70 }), null, 'Added by hand. No launch link yet'],
    [custom({ platform: 'xbox', importSource: 'xbox-windowsapps' }), null, 'No launch link yet'],

    [custom(scanned), launch, 'Opens the Epic Games Launcher'],
    [custom(scanned), launch, 'Opens the Epic Games Launcher', { exePath: exe }],
    [custom(scanned), { exe: 'D:\\mod.exe' }, 'Launches its executable', { exePath: 'D:\\mod.exe', launchUrl: url }],
    [custom(scanned), { url }, 'Opens its launch link', { exePath: exe, launchUrl: url }],
    [
      custom({ ...scanned, platform: 'gog', launch: { exe, args: '-x' } }),
      { exe, args: '-x' },
      'Launches its executable',
    ],

    [
      custom({ ...scanned, platform: 'battlenet', launch: { exe: 'C:\\Battle.net.exe', args: '-x' } }),
      { exe: 'C:\\Battle.net.exe', args: '-x' },
      'Opens in Battle.net',
    ],

    // Found before scans noted how a launcher starts its games.
    [custom({ ...scanned, launch: undefined, epicAppName: 'Fern' }), { exe }, 'Launches its executable'],
    [
      custom({ platform: 'epic', epicAppName: 'Fern' }),
      { url: 'com.epicgames.launcher://apps/Fern?action=launch' },
      'Opens the Epic Games Launcher',
    ],
  ];
  for (const [at, [game, expected, line, chosen = {}]] of cases.entries()) {
    overrides[game.key] = chosen;
    const target = launchTarget(game);
    const request = target && launchRequest(game, target);
    assert.deepEqual(request, expected && { appid: null, url: null, exe: null, name: 'Orbit', ...expected }, `${at}`);
    assert.equal(platformSub(game), line, `${at}`);
  }
});
