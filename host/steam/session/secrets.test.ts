/*
 * Searches all that a session gives out for secrets, after using it in as many ways as it can. The
 * first half signs in with mistakes, restores, and puts every request through good answers, odd
 * pages and failures, gathering answers and file contents in `seen`. The second half checks which
 * host got which cookie, then looks for each known secret in the answers, log, statuses and files.
 */
import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { test } from 'node:test';
import { PLAYER } from '../../../platform/standin/catalog.ts';
import { redirect } from '../../../platform/standin/internet/answers.ts';
import { GUARD, PRETEND_LOGIN } from '../../../platform/standin/internet/services/steam-people/state.ts';
import { isTokenFor } from '../../../platform/standin/internet/services/steam-people/tokens.ts';
import { good, steamFor } from '../testing.ts';

const KEY = 'C0FFEE0123456789C0FFEE0123456789';
/**
 * The usual shape of a JSON web token: three parts joined by dots, the first starting with `ey`.
 */
const TOKENS = /ey[\w-]+\.[\w-]+\.[\w-]+/g;

test('no secret leaves the session, and every cookie goes to its own host only', async t => {
  const steam = await steamFor(t);
  const { internet, pretend } = steam;
  const seen: unknown[] = [];
  // Latin-1 turns each byte into one character, so encrypted files and pictures can be searched as
  // text too.
  const readFiles = () => readdirSync(steam.dataFile('')).map(name => readFileSync(steam.dataFile(name), 'latin1'));

  async function useEverything(host: ReturnType<typeof steam.start>) {
    for (const key of ['', KEY]) {
      const who = { key, profile: 'Mara', steamid: '' };
      // Accepting may use up the requests received, so the player's own ID stands in when none is
      // left.
      const friend = { key, steamid: pretend.received[0]?.steamid ?? PLAYER.steamId };
      const answers = await Promise.all([
        host.fetchSteamLibrary(who),
        host.steamSessionLibrary(),
        host.fetchAchievements({ ...who, appid: 9_100_010 }),
        host.fetchFriends(who),
        host.fetchWishlist({ ...who, viaSession: true }),
        host.steamFriendsThatPlay({ key, appid: 9_100_020 }),
        host.steamFriendProfile(friend),
        host.steamFriendRequests({ key }),
        host.steamFriendRequestAction({ ...friend, action: 'accept' }),
        host.status(),
      ]);
      seen.push(answers);
    }
  }

  pretend.guards = [GUARD.emailCode, GUARD.machineToken];
  // The wrong password and the wrong code are secrets as well, and the answers to them are
  // searched like the rest.
  seen.push(await steam.steamLoginCredentials({ ...PRETEND_LOGIN, password: 'not-my-password' }));
  seen.push(await steam.steamLoginCredentials(PRETEND_LOGIN), await steam.steamLoginGuard({ code: 'XXXXX' }));
  good(await steam.steamLoginGuard({ code: PRETEND_LOGIN.guardCode }));
  await steam.settled();
  await useEverything(steam);
  const next = steam.start();
  await next.beginStoredLogin();
  await next.settled();

  // Pages that are kept because they cannot be read, and a redirect to a stranger.
  const home = `https://steamcommunity.com/profiles/${PLAYER.steamId}`;
  for (const page of ['games', 'games?tab=all', 'stats/9100010/?xml=1']) {
    internet.serve(`${home}/${page}`, redirect(`${home}/friends`));
  }
  internet.serve('https://steamcommunity.com/my/friends/pending?l=english', redirect('https://www.gog.com/'));
  await useEverything(next);
  // The kept page still has the attribute that held a token. This shows that there was something
  // to remove, and the last check shows that the value is gone.
  assert.match(readFileSync(steam.dataFile('last-import-response.html'), 'utf8'), /data-token=/);
  assert.match(readFileSync(steam.dataFile('last-achievements-response.xml'), 'utf8'), /data-token=/);
  // Collected now, because the failures below may replace or delete these files.
  seen.push(readFiles());

  for (const failure of [500, 'dropped', 'cut', 'circle', 403] as const) {
    internet.fail('steam', failure);
    await useEverything(next);
    await steam.start().beginStoredLogin();
  }
  const cookies = internet.visits.flatMap(({ url, headers }) =>
    (headers.cookie?.split('; ') ?? []).map(pair => ({ host: url.hostname, pair })),
  );
  // Without a visit to the stranger and at least one cookie, the loop below would pass without
  // testing anything.
  assert.ok(steam.visitsTo('gog.com').length && cookies.length);
  for (const { host, pair } of cookies) {
    assert.match(host, /^(steamcommunity|store\.steampowered)\.com$/);
    // Apart from the session ID, a cookie's last part must be a token made for the very host that
    // received it.
    assert.ok(pair.startsWith('sessionid=') || isTokenFor(pair.split('%7C').at(-1) ?? '', `web:${host}`), pair);
  }

  const everything = JSON.stringify([seen, steam.log, steam.statuses, readFiles()]);
  const { password, guardCode, accountName } = PRETEND_LOGIN;
  const cookieValues = new Set(cookies.map(({ pair }) => pair.split('=')[1] ?? ''));
  for (const secret of [password, 'not-my-password', guardCode, 'XXXXX', KEY, `"${accountName}`, ...cookieValues]) {
    // Encrypted bytes and pictures spell short words by chance.
    assert.ok(!everything.replace(/[\w+/]{200,}/g, '').includes(secret), secret);
  }
  // Also finds tokens that were never sent as cookies, which the list of known secrets would miss.
  assert.deepEqual(everything.match(TOKENS), null);
});
