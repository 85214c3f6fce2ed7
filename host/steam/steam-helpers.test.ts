/*
 * Covers the signed-in account read from disk and the address made from an achievement icon. The
 * first test adds Steam folders to a made-up platform one by one and asks again after each, so its
 * steps depend on their order. The second runs a table of icons through one function.
 */
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { makeUpPlatform } from '../../tests/made-up-platform.ts';
import { normalizeAchIcon } from './achievement-icons.ts';
import { createLocalSteamClient } from './local-client.ts';

test('the local Steam user is the most recent one of the first folder that knows any', async t => {
  const { platform, root, calls } = makeUpPlatform(t);
  // ZOLVARIN_STEAM_ROOT names a Steam folder itself, while the program folders are parents in
  // which `Steam` is looked up.
  const folders = { ZOLVARIN_STEAM_ROOT: join(root, 'other'), ProgramFiles: join(root, 'pf') };
  Object.assign(platform.env, folders, { 'ProgramFiles(x86)': join(root, 'pf86') });
  const { steamLocalIdentity, openSteamFriends } = createLocalSteamClient(platform);
  assert.deepEqual(await steamLocalIdentity(), { ok: false });

  const signIn = (folder: string, users: string) => {
    mkdirSync(join(root, folder, 'config'), { recursive: true });
    writeFileSync(join(root, folder, 'config', 'loginusers.vdf'), `"users"\n{\n${users}\n}`);
  };
  // The exact comparisons below also prove that the account name stays out of the answer.
  const user = (id: string, recent: number) => `"${id}" { "AccountName" "secret" "MostRecent" "${recent}" }`;
  signIn('pf/Steam', `${user('76561197960265729', 0)}\n${user('76561197960265730', 1)}`);
  // A file without users must not count as a folder that knows one.
  signIn('pf86/Steam', '');
  assert.deepEqual(await steamLocalIdentity(), { ok: true, steamId: '76561197960265730' });
  // This lone user wins with a MostRecent of 0: the order of the folders comes before the flag.
  signIn('other', user('76561197960265731', 0));
  assert.deepEqual(await steamLocalIdentity(), { ok: true, steamId: '76561197960265731' });

  assert.deepEqual(await openSteamFriends(), { ok: true });
  assert.deepEqual(calls, ['open steam://open/friends']);
});

test('achievement icons lead to where they are served', () => {
  const served = 'https://shared.steamstatic.com/community_assets/images/apps';
  // A bare name is put under the app id passed in, 570, and gets ".jpg" unless it has an ending.
  // An address with a known community path keeps its own app id, here 70, and any other address is
  // only raised to https.
  const cases: [string | null, string][] = [
    ['http://media.steampowered.com/steamcommunity/public/images/apps/70/ab.jpg?t=1', `${served}/70/ab.jpg`],
    ['https://cdn.example/community_assets/images/apps/70/a.b.PNG', `${served}/70/a.b.PNG`],
    [' abc123 ', `${served}/570/abc123.jpg`],
    ['abc123.PNG', `${served}/570/abc123.PNG`],
    ['HTTP://img.example/icon.gif', 'https://img.example/icon.gif'],
    ['https://img.example/apps/70/icon.gif', 'https://img.example/apps/70/icon.gif'],
    ['', ''],
    [null, ''],
  ];
  for (const [icon, address] of cases) assert.equal(normalizeAchIcon(icon, 570), address);
});
