// The real library against the pretend Steam, where the library by itself would wait for ever or speak twice.
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { until } from '../../tests/until.ts';
import { json } from '../standin/internet/answers.ts';
import { type Failure, startInternet } from '../standin/internet/index.ts';
import { GUARD, PRETEND_LOGIN, pretendSteam } from '../standin/internet/services/steam-people/state.ts';
import { issueToken } from '../standin/internet/services/steam-people/tokens.ts';
import { createSteamSignIn, type SteamSignInOptions } from './steam-sign-in.ts';

const credentials = { name: PRETEND_LOGIN.accountName, password: PRETEND_LOGIN.password };

/**
 * Each call starts its own pretend internet and closes it after the test, so failures and Steam
 * state set in one case cannot leak into the next. The phone never approves by itself here.
 * `events` keeps what the login emits in order, which lets the tests prove that something was said
 * exactly once.
 */
async function loginFor(t: TestContext, options?: SteamSignInOptions) {
  const internet = await startInternet();
  t.after(() => internet.close());
  const pretend = Object.assign(internet.remembered(pretendSteam), {
    pollSeconds: 0.01,
    phoneApprovesAfterMs: Infinity,
  });
  const signIn = createSteamSignIn({ connect: internet.connect, ...options });
  const login = signIn.newLogin('Agent/1');
  const events: string[] = [];
  login.on('authenticated', ({ accountName }) => events.push(`authenticated ${accountName}`));
  login.on('error', ({ message }) => events.push(message));
  login.on('timeout', () => events.push('timeout'));
  // Only the number of dot-separated parts is kept, so a token of the form `a.b.c` gives "machine
  // 3" whatever it holds.
  login.on('machineToken', token => events.push(`machine ${token.split('.').length}`));
  return { internet, pretend, signIn, login, events };
}

test('a start that fails says why in a sentence', async t => {
  const cases: [Failure, object][] = [
    ['silent', { name: 'TimeoutError', message: 'Steam did not answer in time. Please try again.' }],
    ['dropped', { message: /^Steam could not be reached/ }],
    ['endless', { message: /having trouble right now/ }],
    [429, { httpStatusCode: 429, message: /^There have been too many sign-in attempts/ }],
    [503, { httpStatusCode: 503, message: /having trouble right now/ }],
    [200, { message: /having trouble right now/ }],
  ];
  for (const [failure, expected] of cases) {
    // Only the silent case runs into the limit, so it alone gets a short one. The others must fail
    // by their own cause, since a time-out would bring the wrong sentence.
    const { internet, login } = await loginFor(t, failure === 'silent' ? { timeoutMs: 100 } : {});
    internet.fail('IAuthenticationService', failure);
    await assert.rejects(login.withPassword(credentials), expected);
  }
});

test('a password is sent as Steam’s own sign-in page would send it', async t => {
  const long = 'p'.repeat(64);
  // Letters outside ASCII go first, then the cut is made. In the last case, cutting first would
  // keep `ü` and 63 letters, and stripping would then leave 63 instead of 64.
  const cases = { 'möss-§und-£€moos': 'mss-und-moos', [`${long}q`]: long, [`ü${long}😀`]: long };
  for (const [typed, kept] of Object.entries(cases)) {
    const { pretend, login } = await loginFor(t);
    pretend.password = kept;
    assert.ok((await login.withPassword({ ...credentials, password: typed })).actionRequired, typed);
  }
});

test('the wait for the phone ends: by time, by a decline, or by a silent Steam', async t => {
  const waited = await loginFor(t, { approvalTimeoutMs: 50 });
  const declined = await loginFor(t);
  // `PollAuthSessionStatus` is called by the library itself, beyond the reach of `inTime`, so the
  // socket's own time-out has to end this one. The default approval limit of 180 seconds is far
  // too long to get in first.
  const silent = await loginFor(t, { timeoutMs: 2000 });
  silent.internet.fail('PollAuthSessionStatus', 'silent');
  const all = [waited, declined, silent];
  await Promise.all(all.map(({ login }) => login.withQr()));
  // The attempt has to exist before it can vanish, so this comes after every `withQr` has
  // resolved.
  declined.pretend.attempts.clear();
  // One event each is enough to go on. The comparison then also fails if a login spoke twice; its
  // order is that of `all`, not of time.
  await until(() => all.every(({ events }) => events.length));
  assert.deepEqual(
    all.flatMap(({ events }) => events),
    [
      'timeout',
      'This sign-in was declined or is no longer open. Please start again.',
      'Steam did not answer in time. Please try again.',
    ],
  );
});

test('a code sent while the phone is being asked signs in once', async t => {
  const { internet, pretend, login, events } = await loginFor(t);
  // Fast polling lets the library's own poll and the submitted code both find the approval. `end`
  // passes on only the first.
  Object.assign(pretend, { guards: [GUARD.emailCode, GUARD.deviceConfirmation], pollSeconds: 0.001 });
  await login.withPassword(credentials);
  await login.submitCode(PRETEND_LOGIN.guardCode);
  await until(() => events.length > 1);
  // `authenticated` has already closed the login, so this is turned down before any request is
  // made.
  await assert.rejects(login.submitCode(PRETEND_LOGIN.guardCode), /No Steam login is in progress/);
  assert.deepEqual(events, ['machine 3', 'authenticated mara']);
  assert.ok(internet.visits.every(({ headers }) => headers['user-agent'] === 'Agent/1'));
});

test('only the answer to the token itself can refuse it, not that of a site which should give its cookie', async t => {
  const { internet, pretend, signIn } = await loginFor(t);
  const cookies = () => signIn.fromToken(issueToken('web', 'derive'), '').webCookies();
  // Result 8 counts as a dead token only while a single host has been contacted. By now a second
  // one has, so it must read as a passing failure.
  internet.serve('https://steamcommunity.com/login/settoken', json({ result: 8 }));
  await assert.rejects(cookies(), /having trouble right now/);
  pretend.isRevoked = true;
  await assert.rejects(cookies(), /invalid or has expired/);
});

test('a token that is no web sign-in is refused without asking Steam', async t => {
  const { internet, signIn } = await loginFor(t);
  // Both tokens already fail when they are assigned to the session, before `getWebCookies` could
  // open a connection.
  for (const token of ['garbage', issueToken('client', 'derive')]) {
    await assert.rejects(signIn.fromToken(token, '').webCookies(), /invalid or has expired/);
  }
  assert.equal(internet.visits.length, 0);
});
