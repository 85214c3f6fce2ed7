import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Desktop } from '../bridge/desktop.ts';
import { PRETEND_LOGIN } from '../platform/standin/internet/services/steam-people/state.ts';
import { openHub } from './hub.ts';
import { until } from './until.ts';

/** The page's own, inside `evaluate`. */
declare const desktop: Desktop;

test('a Steam sign-in reaches the page as a push, and is back after a restart of the hub', async () => {
  const first = await openHub();
  const pushedName = await first.page.evaluate(async login => {
    const named = new Promise(resolve =>
      desktop.onSteamStatus(({ personaName }) => personaName && resolve(personaName)),
    );
    await desktop.steamLoginCredentials(login);
    const guard = await desktop.steamLoginGuard({ code: login.guardCode });
    return guard.ok ? named : guard.error;
  }, PRETEND_LOGIN);
  assert.equal(pushedName, 'Mara');
  await first.close({ keepPc: true });

  const { page } = await openHub({ pcFolder: first.pcFolder });
  await until(() => page.evaluate(async () => (await desktop.steamSessionLibrary({})).ok));
});
