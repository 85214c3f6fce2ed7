import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Desktop } from '../bridge/desktop.ts';
import { installApp, installLauncher } from '../platform/standin/pc/install/apps.ts';
import { installGogGame, installSteamGame } from '../platform/standin/pc/install/games.ts';
import { openHub } from './hub.ts';

/** The page's own, inside `evaluate`. */
declare const desktop: Desktop;

test('the dashboard learns what is installed', async () => {
  const hub = await openHub({
    prepare({ pc }) {
      installSteamGame(pc, { appid: 70_001, name: 'Orbit' });
      installGogGame(pc, { id: 1_207_650_001, name: 'Ember Tide' });
      installApp(pc, { name: 'Brushmere', packageId: 'Brush.Mere', homepage: 'https://www.brushmere.example/' });
      installLauncher(pc, 'gog');
    },
  });
  try {
    const found = await hub.page.evaluate(async () => {
      const games = await desktop.scanGames();
      const apps = await desktop.scanApps({ knownGames: games.ok ? games.games : [] });
      const launchers = await desktop.detectLaunchers();
      const brand = await desktop.lookupAppBrand({ name: 'brushmere' });
      return {
        games: games.ok && games.games.map(({ name }) => name),
        apps: apps.ok && apps.apps.map(({ name }) => name),
        steam: await desktop.steamInstalledAppids(),
        launchers: launchers.ok && launchers.launchers.filter(({ installed }) => installed).map(({ id }) => id),
        domain: brand.ok && brand.domain,
      };
    });
    const installDir = 'c:\\program files (x86)\\steam\\steamapps\\common\\Orbit';
    assert.deepEqual(found, {
      games: ['Orbit', 'Ember Tide'],
      apps: ['Brushmere', 'GOG GALAXY'],
      steam: { ok: true, appids: [70_001], games: [{ appid: 70_001, name: 'Orbit', installDir }] },
      launchers: ['steam', 'gog'],
      domain: 'brushmere.example',
    });
  } finally {
    await hub.close();
  }
});
