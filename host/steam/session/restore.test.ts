/*
 * Plays a stored sign-in against a pretend Steam: its return at the next start, retries, refusals,
 * and races with a newer sign-in or a logout. Most tests sign in once to fill the store, then call
 * `steam.start()` for a fresh host on the same data, and judge it by its status, the log, the
 * visits and the files left behind. Calls that are held back put overlapping steps into a fixed
 * order. The last two tests feed tables straight to the error classes and the cookie matching.
 */
import assert from 'node:assert/strict';
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { test } from 'node:test';
import { createSteamSignIn } from '../../../platform/node/steam-sign-in.ts';
import type { SteamTokens } from '../../../platform/platform.ts';
import { PLAYER } from '../../../platform/standin/catalog.ts';
import { json } from '../../../platform/standin/internet/answers.ts';
import type { Failure } from '../../../platform/standin/internet/index.ts';
import { until } from '../../../tests/until.ts';
import { good, heldBack, signedInFor, type steamFor } from '../testing.ts';
import { failure } from '../web-api.ts';
import { cookieHeaderForHost } from './cookies.ts';
import { classifyRestoreError, restoreHttpStatus } from './failures.ts';

const STORE = 'steam-session.dat';
const FRIENDS_LIST = 'https://steamcommunity.com/textfilter/ajaxgetfriendslist';

type Steam = Awaited<ReturnType<typeof steamFor>>;

/**
 * The file is JSON whose `data` holds the encrypted record in base64. Where the platform has no
 * secrets the empty text fails to parse, so the test stops instead of comparing nothing.
 */
async function storedRecord({ platform, dataFile }: Steam) {
  const { data } = JSON.parse(readFileSync(dataFile(STORE), 'utf8'));
  return JSON.parse((await platform.secrets?.reveal(Buffer.from(data, 'base64'))) ?? '');
}

/** Lets a test come between the host and the tokens of a restored sign-in. */
function changeRestoredTokens({ platform }: Steam, change: (tokens: SteamTokens) => void) {
  const { fromToken } = platform.steam;
  // The change is made on the very object that the host receives, before the host can call
  // anything on it.
  platform.steam.fromToken = (...given) => {
    const tokens = fromToken(...given);
    change(tokens);
    return tokens;
  };
}

test('the next start knows name and face at once, and then signs in by itself', async t => {
  const steam = await signedInFor(t);
  const next = steam.start();
  // Read before the stored login begins, so the name and the picture can only come from what the
  // last run kept.
  const { state, cachedPersonaName, cachedAvatarDataUrl } = await next.status();
  assert.deepEqual([state, cachedPersonaName], ['logged-out', 'Mara']);
  assert.match(cachedAvatarDataUrl, /^data:image\/jpeg;base64,\/9j\//);
  assert.deepEqual(await next.beginStoredLogin(), { ok: true });
  await next.settled();
  assert.deepEqual(steam.log, [
    '[steam] restore step=token-mint outcome=ok store=kept',
    '[steam] restore step=probe outcome=ok store=kept',
  ]);
});

test('a stored sign-in leaves the first seconds to the page, unless someone needs it', async t => {
  const steam = await signedInFor(t);
  // This sleep never ends. If a request did not cut the pause short, the two reads below would
  // hang.
  steam.clock.sleep = () => new Promise(() => {});
  steam.internet.visits.length = 0;
  const next = steam.start();
  void next.restoreSoon();
  await next.reaches('logging-in');
  // The status already names the user although Steam has not been visited at all.
  assert.deepEqual([(await next.status()).steamId, steam.internet.visits], [PLAYER.steamId, []]);
  const [friends, { requests }] = await Promise.all([next.fetchFriends({}), next.steamFriendRequests({}).then(good)]);
  assert.deepEqual([good(friends).source, requests.length], ['web-session', 2]);
  // Both reads came during the pause, yet they share one mint of cookies.
  assert.equal(steam.visitsTo('finalizelogin').length, 1);
});

test('a start without network signs in once it is back, unless the user has logged out meanwhile', async t => {
  const steam = await signedInFor(t);
  /** Starts offline, goes online, and answers the retry that waits. */
  async function startOffline() {
    // Mocked without a replacement, so timers still run and their calls are merely recorded.
    const timers = t.mock.method(globalThis, 'setTimeout');
    steam.internet.offline = true;
    const next = steam.start();
    await next.restoreSoon();
    // The retry is known by its delay, the first wait of 15 seconds. Taking the callback from the
    // record lets the test run it by hand instead of waiting.
    const [retry] = timers.mock.calls.findLast(({ arguments: [, ms] }) => ms === 15_000)?.arguments ?? assert.fail();
    timers.mock.restore();
    steam.internet.heal();
    assert.equal((await next.status()).state, 'session-expired');
    return { ...next, retry: retry as () => void };
  }
  const waited = await startOffline();
  waited.retry();
  await waited.settled();
  const told = await startOffline();
  // Here the request itself starts the retry, without the timer's callback.
  good(await told.steamLoginStatus({ retry: true }));
  // Whoever asks now waits for it.
  good(await told.steamSessionLibrary());

  const left = await startOffline();
  await left.steamLogout();
  // The callback runs although the user is gone. It finds that the stored record is no longer the
  // one read at the start, and stops.
  left.retry();
  assert.equal((await left.status()).state, 'logged-out');
});

test('only a sign-in that Steam has refused is forgotten', async t => {
  const steam = await signedInFor(t);
  const { internet, platform, log } = steam;
  // Kept as bytes, so that even a rewrite of the same record with other encryption would show.
  const stored = readFileSync(steam.dataFile(STORE));
  const patient = platform.steam;
  // Even a 401 or 403 from these steps is expected to count as network trouble, because it does
  // not prove that the refresh token itself was refused.
  const troubles: [where: string, failure: Failure][] = [
    ...([401, 403, 429, 503, 'dropped', 'cut', 'silent'] as const).map(
      how => ['finalizelogin', how] as [string, Failure],
    ),
    ['steamcommunity.com/login/settoken', 403],
  ];
  for (const [where, how] of troubles) {
    // A server that stays silent ends only by the timeout, so that case gets a sign-in with 100
    // ms. The others go back to the usual one.
    platform.steam = how === 'silent' ? createSteamSignIn({ connect: internet.connect, timeoutMs: 100 }) : patient;
    internet.fail(where, how);
    const next = steam.start();
    await next.beginStoredLogin();
    assert.equal(log.at(-1), '[steam] restore step=token-mint outcome=network store=kept', `${where} ${how}`);
    // The status drops the user while the file stays, which is what lets a later start try again.
    assert.deepEqual([(await next.status()).state, (await next.status()).steamId], ['session-expired', '']);
    assert.deepEqual(readFileSync(steam.dataFile(STORE)), stored);
    internet.heal();
  }
  // Now the token itself is refused, the one case here that may delete the store.
  steam.pretend.isRevoked = true;
  await steam.start().beginStoredLogin();
  assert.equal(log.at(-1), '[steam] restore step=token-mint outcome=refresh-rejected store=cleared');
  assert.ok(!existsSync(steam.dataFile(STORE)));
});

test('whom Steam shuts out for a while stays signed in', async t => {
  const steam = await signedInFor(t);
  const next = steam.start();
  // Asked one after another, with '' for a success, so that one list shows which of the four
  // failed.
  const errorsOf = async () => {
    const answers = [
      await next.steamSessionLibrary(),
      await next.fetchAchievements({ appid: 9_100_010 }),
      await next.steamFriendRequests({}),
      await next.fetchFriends({}),
    ];
    return answers.map(answer => (answer.ok ? '' : answer.error));
  };
  steam.pretend.isFamilyViewLocked = true;
  // The probe meets the lock too, but a 403 there is no refusal of the token, so the restore still
  // ends well.
  assert.deepEqual(await next.beginStoredLogin(), { ok: true });
  assert.deepEqual(await errorsOf(), [
    'Your Steam library could not be loaded right now.',
    'Achievements could not be loaded right now.',
    'Friend requests could not be loaded from Steam right now.',
    'Steam returned 403 for the friends list.',
  ]);
  // One request for each question: more of them would only prolong it.
  assert.deepEqual([steam.visitsTo(FRIENDS_LIST).length, steam.visitsTo('finalizelogin').length], [2, 2]);

  // The same host goes on without a new sign-in once the lock is gone.
  steam.pretend.isFamilyViewLocked = false;
  assert.deepEqual([await errorsOf(), (await next.status()).state], [['', '', '', ''], 'logged-in']);
});

test('the probe deletes the store only when the token is refused once more', async t => {
  const steam = await signedInFor(t);
  steam.internet.fail('miniprofile', 404);
  // Unlike the plain 502 below, this answer is read as a refusal of the cookies and leads to a
  // fresh mint.
  const refuseCookies = () => json({ success: 21 }, 500);
  // The token is revoked only when the probe arrives, after the first mint has worked, so it is
  // the second mint that fails.
  const revoke = () => {
    steam.pretend.isRevoked = true;
    return refuseCookies();
  };
  // An outage is asked three times. Refused cookies are asked twice, the second time with new
  // ones, and as that mint worked the endpoint gets the blame. With a revoked token the second
  // mint fails, so one visit remains. That case must come last, for it deletes the store that the
  // others start from.
  const cases = [
    [() => json(null, 502), 'validation-soft:network store=kept', 3, 'logged-in'],
    [refuseCookies, 'session-expired origin=endpoint store=kept', 2, 'logged-in'],
    [revoke, 'session-expired origin=mint store=cleared', 1, 'session-expired'],
  ] as const;
  for (const [answer, outcome, requests, state] of cases) {
    steam.internet.serve(FRIENDS_LIST, answer);
    steam.internet.visits.length = 0;
    const next = steam.start();
    await next.beginStoredLogin();
    assert.equal(steam.log.at(-1), `[steam] restore step=probe outcome=${outcome}`);
    assert.deepEqual([steam.visitsTo(FRIENDS_LIST).length, (await next.status()).state], [requests, state]);
    assert.equal(existsSync(steam.dataFile(STORE)), state === 'logged-in');
  }
  // Both pauses belong to the 502 case, between its three visits. A refusal is followed up without
  // waiting.
  assert.deepEqual(steam.clock.sleeps, [2000, 5000]);
});

test('a store that cannot be read stays, and a save that is cut short costs nothing', async t => {
  const steam = await signedInFor(t);
  const stored = readFileSync(steam.dataFile(STORE), 'utf8');
  const { write } = steam.platform.files;
  // Writes 20 characters and then fails. A save straight onto the store's own path would leave
  // that stump behind.
  steam.platform.files.write = (path, data) => write(path, data.slice(0, 20)).then(() => assert.fail('power cut'));
  good(await steam.fetchFriends({}));
  assert.equal(readFileSync(steam.dataFile(STORE), 'utf8'), stored);

  // In turn: broken JSON, JSON without a record, another version, and data that cannot be
  // decrypted. All four report the same class and leave the file as it is, since it may be
  // readable another time.
  for (const text of ['{', 'null', stored.replace('"v":1', '"v":2'), '{"v":1,"data":"AAAA"}']) {
    writeFileSync(steam.dataFile(STORE), text);
    const answer = await steam.start().beginStoredLogin();
    assert.deepEqual(answer, { ok: false, reason: 'no-stored-session', failureClass: 'decrypt-failed' });
    assert.equal(readFileSync(steam.dataFile(STORE), 'utf8'), text);
  }
});

test('the late refusal of a slow restore leaves a newer sign-in alone', async t => {
  const steam = await signedInFor(t);
  // Fails only once it is released. `beginStoredLogin` asks whether its session is still current
  // before it looks at the error, so the failure cannot clear the newer sign-in's store.
  const mint = heldBack(async () => assert.fail('the token has expired'));
  changeRestoredTokens(steam, tokens => Object.assign(tokens, { webCookies: mint.call }));
  const next = steam.start();
  const restoring = next.beginStoredLogin();
  // Without this wait the new sign-in might come before the restore has reached its mint, and the
  // race would not take place.
  await until(() => mint.waiting);
  await next.signIn();
  mint.release();
  await restoring;
  assert.equal((await next.status()).state, 'logged-in');
  assert.ok(existsSync(steam.dataFile(STORE)));
});

test('a sign-in attempt that comes to nothing leaves the restored user signed in', async t => {
  const steam = await signedInFor(t);
  // The phone never approves, so the attempt stays open until the test ends it.
  steam.pretend.phoneApprovesAfterMs = Infinity;
  const mint = heldBack((cookies: SteamTokens['webCookies']) => cookies());
  changeRestoredTokens(steam, tokens => {
    // The original is taken out first, because a look at `tokens.webCookies` from inside the
    // replacement would find the replacement itself.
    const { webCookies } = tokens;
    tokens.webCookies = () => mint.call(webCookies);
  });
  const next = steam.start();
  const restoring = next.beginStoredLogin();
  await until(() => mint.waiting);
  // Starts while the restore waits for its cookies. An open attempt is not yet a new sign-in and
  // must not make the restore count as overtaken.
  good(await next.steamLoginQrStart());
  mint.release();
  good(await restoring);
  // The pretend Steam forgets the attempt, and its end shows in the status when the QR code
  // disappears.
  steam.pretend.attempts.clear();
  await until(async () => !(await next.status()).qrDataUrl);
  good(await next.fetchFriends({}));

  // Begun by someone who is signed in, as in the wizard.
  good(await next.steamLoginQrStart());
  good(await next.fetchFriends({}));
  good(await next.steamLoginCancel());
  good(await next.fetchFriends({}));
});

test('a logout leaves nothing, whatever was still on its way', async t => {
  const steam = await signedInFor(t);
  good(await steam.fetchAchievements({ appid: 9_100_010 }));
  const slow = heldBack(steam.internet.fetch);
  steam.platform.web.fetch = slow.call;
  steam.internet.fail('/games', 403);
  const reads = [steam.fetchFriends({}), steam.steamSessionLibrary(), steam.fetchAchievements({ appid: 9_100_010 })];
  // All three reads have to be at the network before the logout, or they would be turned away at
  // the start and prove nothing about late answers.
  await until(() => slow.waiting === reads.length);
  // Emptied here, so the list below holds what the logout sent and anything the late answers might
  // add. Exactly one status is allowed.
  steam.statuses.length = 0;
  good(await steam.steamLogout());
  slow.release();
  assert.deepEqual((await Promise.all(reads))[0], failure('Not logged in to Steam.'));
  // The whole folder has to be empty, so no late answer has written a file back.
  assert.deepEqual(readdirSync(steam.dataFile('')), []);
  assert.deepEqual(
    steam.statuses.map(({ state, steamId, cachedAvatarDataUrl }) => [state, steamId, cachedAvatarDataUrl]),
    [['logged-out', '', '']],
  );
});

test('a store that cannot be deleted is emptied; if that fails too, the logout says so', async t => {
  const steam = await signedInFor(t);
  const locked = async () => assert.fail('locked');
  const { write } = steam.platform.files;
  // With both ways barred the record survives, and the logout must not claim success.
  Object.assign(steam.platform.files, { remove: locked, write: locked });
  assert.deepEqual(await steam.steamLogout(), failure('Could not log out of Steam.'));
  // Deleting still fails, but writing works again. The emptied file then counts as 'missing' at
  // the next start and not as 'decrypt-failed'.
  steam.platform.files.write = write;
  good(await steam.steamLogout());
  assert.deepEqual(await steam.start().beginStoredLogin(), {
    ok: false,
    reason: 'no-stored-session',
    failureClass: 'missing',
  });
});

test('cookies last six hours, and a replaced token reaches its own record only', async t => {
  const steam = await signedInFor(t);
  let mints = 0;
  // Every mint replaces the refresh token with a numbered one. The counter is shared by both
  // accounts, so a number tells which mint a record comes from.
  const rotating = (steamId: string) => {
    const tokens = {
      refreshToken: 'first',
      accessToken: '',
      steamId,
      accountName: '',
      refreshAccessToken: async () => {},
    };
    const webCookies = async () => {
      tokens.refreshToken = `token ${++mints}`;
      return ['sessionid=1'];
    };
    return Object.assign(tokens, { webCookies });
  };
  // These tokens carry no Steam ID. The host takes it from the stored record.
  steam.platform.steam.fromToken = () => rotating('');
  steam.internet.serve(FRIENDS_LIST, json({ success: 1, friendslist: { friends: [] } }));
  const next = steam.start();
  await next.beginStoredLogin();
  // The restore made token 1. After exactly six hours its cookies still serve, and one millisecond
  // more brings token 2.
  for (const [laterMs, token] of [
    [6 * 3600_000, 'token 1'],
    [1, 'token 2'],
  ] as const) {
    steam.clock.time += laterMs;
    good(await next.fetchFriends({}));
    assert.equal((await storedRecord(steam)).refreshToken, token);
  }
  assert.equal(steam.log.filter(line => line.endsWith('token rotated persisted=yes')).length, 2);

  const login = steam.platform.steam.newLogin('');
  steam.platform.steam.newLogin = () => ({
    ...login,
    withQr: async () => 'challenge',
    on(event: string, listener: (tokens: never) => void) {
      // The listener is called on a later turn, after the code that registers it has finished,
      // with the tokens of another account.
      if (event === 'authenticated') setImmediate(listener, rotating('76561198000000007') as never);
    },
  });
  await next.steamLoginQrStart();
  await until(async () => (await next.status()).loggedIn && (await next.status()).steamId !== PLAYER.steamId);
  // The third mint belongs to the new account and lands in the new account's record.
  assert.equal((await storedRecord(steam)).refreshToken, 'token 3');
  // This account's own name and picture cannot be had; the last one's would be worse than none.
  await until(async () => (await next.status()).personaState === 'failed');
  const { cachedPersonaName, cachedAvatarDataUrl } = await next.status();
  assert.deepEqual([cachedPersonaName, cachedAvatarDataUrl], ['', '']);
  assert.ok(!existsSync(steam.dataFile('steam-avatar-cache.jpg')));
  // Still two: the token that came with the new sign-in is not logged as a rotation.
  assert.equal(steam.log.filter(line => line.includes('token rotated')).length, 2);
});

test('errors are classed by the first rule that fits', () => {
  const error = (message: string, fields = {}) => Object.assign(new Error(message), fields);
  // Each row gives the error, its class and its HTTP status, 0 for none. Most rows carry two hints
  // that disagree: the code outranks the word 'timeout', and 'timed out' outranks the 401 beside
  // it. A status field of 429 outranks the 503 in the text.
  const cases: [error: unknown, kind: string, status: number][] = [
    [null, 'unknown', 0],
    [error('timeout', { code: 'STEAM_SESSION_EXPIRED' }), 'refresh-rejected', 0],
    [error('invalid', { name: 'AbortError' }), 'network', 0],
    [error('expired', { code: 'EAI_AGAIN' }), 'network', 0],
    [error('401 after it timed out'), 'network', 401],
    [error('HTTP 503: invalid', { httpStatusCode: 429 }), 'network', 429],
    [error('HTTP 403'), 'refresh-rejected', 403],
    ['Access denied', 'refresh-rejected', 0],
    [error('HTTP 404 of 5000'), 'unknown', 0],
  ];
  for (const [given, ...expected] of cases) {
    assert.deepEqual([classifyRestoreError(given), restoreHttpStatus(given)], expected, String(given));
  }
});

test('a host gets the cookies that a browser would send it', () => {
  // The first `a` belongs to another site. The second matches whatever the case or leading dot of
  // its domain, keeps its second equals sign, and wins over the third. A cookie without a domain
  // is sent, trimmed. Those without a name or a value of their own are dropped. For `d` the last
  // domain counts, and `team.example` is only the tail of a word in the host, not a parent domain.
  const cookies = [
    'a=elsewhere; Domain=notsteam.example',
    'a=1=2; Path=/; DOMAIN=.Steam.example; Secure',
    'a=second; domain=www.steam.example',
    ' b = 2 ',
    '=nameless',
    'bare; c=3',
    'd=4; Domain=steam.example; Domain=team.example',
  ];
  assert.equal(cookieHeaderForHost(cookies, 'www.steam.example'), 'a=1=2; b=2');
});
