import assert from 'node:assert/strict';
import { test } from 'node:test';
import { gameFromCustom, gameFromSteam } from '../../core/stores/library.ts';
import type { CustomGameRecord, LibraryGame } from '../../core/stores/model.ts';
import { launchRequest, launchTarget, platformSub } from './target.ts';

const custom = (fields: Partial<CustomGameRecord>) => gameFromCustom({ id: 'a', name: 'Orbit', ...fields });
const steam = (fields: Partial<LibraryGame> = {}) => ({
  ...gameFromSteam({ appid: 70, title: 'Orbit', hours: '' }),
  ...fields,
});
const exe = 'D:\\Orbit\\Orbit.exe';
const url = 'https://play.example/orbit';

test('a game is started by the first target that it has, and by that one alone', () => {
  const cases: [LibraryGame, object | null][] = [
    [steam({ exe, launchUrl: url }), { exe }],
    [steam({ launchUrl: url }), { url }],
    [steam(), { appid: 70 }],
    [custom({ platform: 'epic', epicAppName: 'Fern' }), { url: 'com.epicgames.launcher://apps/Fern?action=launch' }],
    [custom({ platform: 'epic' }), null],
    // It borrows the art of a Steam game that it is not.
    [custom({ platform: 'gog', steamAppid: 70 }), null],
  ];
  for (const [game, chosen] of cases) {
    const target = launchTarget(game);
    const request = target && launchRequest(game, target);
    assert.deepEqual(request, chosen && { appid: null, url: null, exe: null, name: 'Orbit', ...chosen });
  }
});

test('the hub says how Play opens a game', () => {
  const cases: [LibraryGame, string][] = [
    [steam({ steamLocalOnly: true, exe }), 'Installed on this PC'],
    [steam({ launchUrl: url }), 'Launches through Steam'],
    [custom({ platform: 'gog', exe, launchUrl: url }), 'Opens its launch link'],
    [custom({ platform: 'gog', exe }), 'Launches its executable'],
    [custom({ platform: 'gog' }), 'Opens in GOG Galaxy'],
    [custom({ platform: 'standalone' }), 'Added by hand. No launch link yet'],
  ];
  for (const [game, line] of cases) assert.equal(platformSub(game), line);
});
