/*
 * Drives whole sign-ins by password, guard code and QR code against a pretend Steam, and checks
 * both the answers and the statuses that follow. Each test takes its own instance from steamFor,
 * bends the pretend Steam or makes one of its addresses fail, and then signs in. Much of a sign-in
 * goes on after the call has answered, so the tests wait for it to settle or poll the status
 * before they compare. The session file on disk shows what was stored.
 */
import assert from 'node:assert/strict';
import { existsSync, readFileSync } from 'node:fs';
import { test } from 'node:test';
import { PLAYER } from '../../../platform/standin/catalog.ts';
import { GUARD, PRETEND_LOGIN } from '../../../platform/standin/internet/services/steam-people/state.ts';
import { until } from '../../../tests/until.ts';
import { good, heldBack, steamFor } from '../testing.ts';
import { failure } from '../web-api.ts';
import { qrDataUrlOf } from './qr-picture.ts';
import { createSteamSession } from './session.ts';

test('password and guard code: a wrong code may be corrected, and the sign-in is stored', async t => {
  const steam = await steamFor(t);
  const { steamLoginCredentials, steamLoginGuard } = steam;
  assert.deepEqual(await steamLoginGuard({ code: 'A' }), failure('No Steam login is in progress.'));
  // A name of one space is trimmed to nothing, so it is turned down before an attempt begins.
  assert.deepEqual(await steamLoginCredentials({ accountName: ' ' }), failure('Enter your Steam username.'));
  assert.deepEqual(await steamLoginCredentials({ accountName: 'mara' }), failure('Enter your Steam password.'));

  const refused = 'Steam does not know that username and password. Check them and try again.';
  // Passwords are not trimmed: a single space counts as one, reaches the pretend Steam and is
  // refused there, not by the check for an empty field.
  assert.deepEqual(await steamLoginCredentials({ ...PRETEND_LOGIN, password: ' ' }), failure(refused));
  assert.equal((await steam.status()).error, refused);
  // The refused attempt has left statuses of its own. Emptying the list makes the history compared
  // below begin with the good attempt.
  steam.statuses.length = 0;

  const { validActions } = good(await steamLoginCredentials(PRETEND_LOGIN));
  assert.deepEqual(validActions, [{ type: 'device', detail: '' }]);
  assert.deepEqual(await steam.steamLoginQrStart(), failure('A Steam login is already in progress.'));
  assert.deepEqual(await steamLoginGuard({ code: ' ' }), failure('Enter the Steam Guard code.'));
  const wrong = await steamLoginGuard({ code: 'WRONG' });
  assert.deepEqual(wrong, failure('That Steam Guard code is not right. Check it and try again.'));
  // The same attempt takes a second code after the wrong one. Lower case and surrounding spaces do
  // no harm, because the code is trimmed and upper-cased before it is sent.
  good(await steamLoginGuard({ code: ` ${PRETEND_LOGIN.guardCode.toLowerCase()} ` }));
  await steam.settled();

  // The wrong code adds no status. The second 'logging-in' comes from the exchange of tokens for
  // cookies, and the persona starts to load only after 'logged-in'.
  assert.deepEqual(
    steam.statuses.slice(0, 6).map(({ state, personaState }) => `${state} ${personaState}`),
    [
      'logging-in idle',
      'awaiting-guard idle',
      'logging-in idle',
      'logged-in idle',
      'logged-in pending',
      'logged-in ok',
    ],
  );
  const { steamId, personaName, personaSource, connected, canPersist } = await steam.status();
  assert.deepEqual([steamId, personaName, personaSource], [PLAYER.steamId, 'Mara', 'community']);
  assert.ok(connected && canPersist);
  // On disk there is only the envelope, a version and the encrypted data, so no account field
  // shows as a key.
  assert.deepEqual(Object.keys(JSON.parse(readFileSync(steam.dataFile('steam-session.dat'), 'utf8'))), ['v', 'data']);
});

test('each kind of guard leads through its own state', async t => {
  // Actions are written as type, space, detail, so one without a detail ends in a space, as
  // 'device ' does. A machine token in the list yields no action for the user.
  const cases: [guards: number[], state: string, actions: string[]][] = [
    [[GUARD.none], 'logging-in', []],
    [[GUARD.deviceCode, GUARD.deviceConfirmation], 'awaiting-confirmation', ['device ', 'device-confirmation ']],
    [[GUARD.emailCode, GUARD.machineToken], 'awaiting-guard', ['email larkpost.example']],
  ];
  for (const [guards, state, actions] of cases) {
    const steam = await steamFor(t);
    steam.pretend.guards = guards;
    const { validActions } = good(await steam.steamLoginCredentials(PRETEND_LOGIN));
    assert.deepEqual(
      [steam.statuses.at(-1)?.state, validActions.map(one => `${one.type} ${one.detail}`)],
      [state, actions],
    );
    if (state === 'awaiting-guard') good(await steam.steamLoginGuard({ code: PRETEND_LOGIN.guardCode }));
    await steam.settled();
  }
});

test('a QR code is a picture, and a cancelled one signs nobody in', async t => {
  const steam = await steamFor(t);
  // The phone never approves, so the attempt is still pending when the cancel arrives.
  steam.pretend.phoneApprovesAfterMs = Infinity;
  const { qrChallengeUrl, qrDataUrl } = good(await steam.steamLoginQrStart());
  assert.match(qrChallengeUrl, /^https:\/\/s\.team\/q\//);
  // Fetching a data URL decodes it, so the picture itself can be matched.
  assert.match(await (await fetch(qrDataUrl)).text(), /^<svg [^>]*width="264"[\s\S]*d="M0 0h1/);
  good(await steam.steamLoginCancel());

  // The cancel arrives before Steam has answered the start.
  steam.pretend.phoneApprovesAfterMs = 0;
  // Both calls go out without waiting. The start claims the attempt first, and the cancel then
  // drops it while the start still waits for its challenge, so the start's late failure may not
  // write an error into the status.
  const [started] = await Promise.all([steam.steamLoginQrStart(), steam.steamLoginCancel()]);
  assert.equal(started.ok, false);
  assert.deepEqual([(await steam.status()).state, (await steam.status()).error], ['logged-out', '']);
  await steam.signIn();
  // One visit for the whole test: neither cancelled attempt got as far as asking for cookies.
  assert.equal(steam.visitsTo('finalizelogin').length, 1);
});

test('when Steam replaces the QR code, the new one is shown and signs in', async t => {
  const steam = await steamFor(t);
  const { pretend } = steam;
  // A code that lasts 0 ms is replaced at once, while the phone stays silent.
  Object.assign(pretend, { phoneApprovesAfterMs: Infinity, qrCodeLastsMs: 0 });
  const { qrDataUrl } = good(await steam.steamLoginQrStart());
  await until(async () => ![qrDataUrl, ''].includes((await steam.status()).qrDataUrl));
  pretend.qrCodeLastsMs = Infinity;

  // A Map keeps insertion order, so the last key belongs to the latest attempt.
  const newest = () => [...pretend.attempts.keys()].at(-1) ?? '';
  await until(async () => (await steam.status()).qrDataUrl === (await qrDataUrlOf(`https://s.team/q/1/${newest()}`)));
  assert.equal(steam.statuses.at(-1)?.qrDataUrl, (await steam.status()).qrDataUrl);
  // Approves the newest code only, after its picture has reached the status.
  pretend.attempts.set(newest(), { approvedAt: 0 });
  await steam.settled();
  assert.equal((await steam.status()).qrDataUrl, '');
});

test('a sign-in whose cookies cannot be had stores nothing', async t => {
  const steam = await steamFor(t);
  // The approval succeeds but the cookies fail, so the sign-in ends before the step that writes
  // the store.
  steam.internet.fail('finalizelogin', 503);
  good(await steam.steamLoginQrStart());
  await steam.reaches('logged-out');
  assert.match((await steam.status()).error, /^Steam signed you in but the website session could not be started/);
  assert.ok(!existsSync(steam.dataFile('steam-session.dat')));
});

test('without encryption a sign-in lasts for the run', async t => {
  const refuse = async () => assert.fail('no key store');
  const answers = (available: boolean) => ({ available: async () => available, protect: refuse, reveal: refuse });
  // Four ways to have no encryption: no key store, one that says it is unavailable, one that fails
  // when asked, and one that claims to be available but fails to encrypt.
  for (const secrets of [null, answers(false), { ...answers(true), available: refuse }, answers(true)]) {
    const steam = await steamFor(t);
    steam.platform.secrets = secrets;
    await steam.signIn();
    good(await steam.steamSessionLibrary());
    assert.ok(!existsSync(steam.dataFile('steam-session.dat')));
  }
});

test('a persona that comes too late first fails, then heals the card', async t => {
  const { platform, internet, dataFile } = await steamFor(t);
  const profiles = heldBack(internet.fetch, url => url.includes('miniprofile'));
  platform.web.fetch = profiles.call;
  // Built directly to set a persona timeout of 1 ms, which the held-back profile request is sure
  // to exceed.
  const session = createSteamSession({ platform, userDataDir: dataFile(''), personaTimeoutMs: 1 });
  await session.startQrLogin();
  await until(async () => (await session.getStatus()).personaState === 'failed');
  const label = 'Steam could not be reached in time to load your profile.';
  assert.deepEqual((await session.getStatus()).personaFailure, { class: 'network', label, source: '' });
  profiles.release();
  // The late answer is still used: the avatar arrives and the earlier failure is cleared.
  await until(async () => (await session.getStatus()).cachedAvatarDataUrl);
  const { personaState, personaName, personaFailure } = await session.getStatus();
  assert.deepEqual([personaState, personaName, personaFailure], ['ok', 'Mara', null]);
});

test('a key that arrives later finds the name that the community site did not give', async t => {
  const steam = await steamFor(t);
  steam.internet.fail('miniprofile', 403);
  good(await steam.steamLoginQrStart());
  await until(async () => (await steam.status()).personaFailure?.class === 'refresh-rejected');
  // The friend requests matter here only because the call brings an API key with it.
  await steam.steamFriendRequests({ key: 'key' });
  await steam.settled();
  assert.equal((await steam.status()).personaSource, 'api-key');
});
