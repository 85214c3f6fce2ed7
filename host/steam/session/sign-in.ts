// Signing in by password and Steam Guard, or by QR code. One attempt at a time; its outcome travels as a status.
import type { Answer } from '../../../bridge/contract.ts';
import type { SteamStatus } from '../../../bridge/steam.ts';
import { attempt } from '../../../common/attempt.ts';
import { trimmed } from '../../../common/records.ts';
import type { SteamLogin, SteamTokens } from '../../../platform/platform.ts';
import { YT_SEARCH_UA } from '../../web.ts';
import { failure } from '../web-api.ts';
import { fetchOwnPersona, forgetPersona } from './persona.ts';
import { qrDataUrlOf } from './qr-picture.ts';
import { emitStatus, isCurrent, openWebSession, type Session, setState, signedIn } from './state.ts';
import { persistStore } from './store.ts';
import { mintCookies } from './web.ts';

const IN_PROGRESS_ERROR = 'A Steam login is already in progress.';

/**
 * Covers a thrown undefined and an error with an empty message, so the user always gets a
 * sentence.
 */
const sentenceOf = (error: unknown) => (error as Error | undefined)?.message || 'Steam login failed.';

/** Whoever is signed in stays so beside an attempt, until it succeeds. */
function showAttempt(session: Session, state: SteamStatus['state'], error = '') {
  if (session.statusState !== 'logged-in') setState(session, state, error);
}

/** An attempt that was cancelled or replaced has no say any more. */
function failLogin(session: Session, login: SteamLogin, error: string) {
  // Only the pending attempt may change the state. The caller gets its failure either way, so a
  // start that was cancelled meanwhile still has an answer.
  if (session.pendingLogin === login) {
    forgetAttempt(session);
    showAttempt(session, 'logged-out', error);
  }
  return failure(error);
}

/**
 * Once no login is pending, statusOf also reports an empty QR picture, so the old code disappears
 * with the next status.
 */
function forgetAttempt(session: Session) {
  attempt(() => session.pendingLogin?.cancel());
  session.pendingLogin = null;
}

async function finishLogin(session: Session, tokens: SteamTokens) {
  const { refreshToken, steamId, accountName } = tokens;
  // Cleared first, so that a late error or timeout from this login no longer matches in failLogin
  // and cannot undo the sign-in.
  session.pendingLogin = null;
  if (!refreshToken || !steamId) {
    return showAttempt(session, 'logged-out', 'Steam did not return a session. Please try again.');
  }
  // Must be read before openWebSession replaces the session. It is what a failed exchange returns
  // to, and null if nobody was signed in.
  const before = signedIn(session);
  const web = openWebSession(session, tokens, steamId);
  // Set directly, not through showAttempt, so it also applies when someone was signed in. Until
  // the cookies are there, signedIn gives null and reads cannot use the half-open session.
  setState(session, 'logging-in');
  try {
    await mintCookies(session, web);
  } catch {
    // Another sign-in may have replaced this one during the wait; its session and state must then
    // stay untouched.
    if (!isCurrent(session, web)) return;
    session.webSession = before;
    const error = 'Steam signed you in but the website session could not be started. Please try again.';
    return setState(session, before ? 'logged-in' : 'logged-out', error);
  }
  if (!isCurrent(session, web)) return;
  // The friends list may belong to the previous account. Name and face are kept if the store was
  // already this account's, so they need not vanish while they load again.
  session.lastGoodFriends = null;
  if (session.storeMirror?.steamId !== steamId) forgetPersona(session);

  session.profile = { steamId, accountName, personaName: '', avatarUrl: '' };
  const { machineToken, personaCache } = session;
  // Minting cookies may have brought a replacement token, so it is read again here; the one taken
  // at the top could already be out of date.
  const latestToken = tokens.refreshToken || refreshToken;
  // The result is not checked: if saving fails, the sign-in goes on for this run. Waiting for it
  // means that 'logged-in' is announced only after the attempt to save.
  await persistStore(session, { refreshToken: latestToken, steamId, accountName, machineToken, personaCache });
  if (!isCurrent(session, web)) return;
  session.lastRestoreFailure = null;
  setState(session, 'logged-in');
  void fetchOwnPersona(session);
}

async function showQrCode(session: Session, login: SteamLogin, challenge: string): Promise<string> {
  const qrDataUrl = await qrDataUrlOf(challenge);
  // Drawing takes time, and the attempt may have been cancelled or replaced by then. emitStatus
  // sends the picture without touching state or error.
  if (session.pendingLogin === login) {
    session.qrDataUrl = qrDataUrl;
    emitStatus(session);
  }
  return qrDataUrl;
}

/**
 * Claims the single slot before anything is awaited, so a second start finds it taken. The
 * listeners are in place before the login is started, so no early event is missed.
 */
function newAttempt(session: Session): SteamLogin {
  const login = session.platform.steam.newLogin(YT_SEARCH_UA);
  session.pendingLogin = login;
  session.qrDataUrl = '';
  login.on('authenticated', tokens => void finishLogin(session, tokens));
  login.on('error', error => failLogin(session, login, sentenceOf(error)));
  login.on('timeout', () => failLogin(session, login, 'Login timed out. Please try again.'));
  login.on('newChallenge', challenge => void showQrCode(session, login, challenge));
  login.on('machineToken', token => {
    // An empty token does not erase the one already known.
    session.machineToken = token || session.machineToken;
  });
  return login;
}

export async function startCredentialsLogin(session: Session, accountName: string, password: string) {
  if (session.pendingLogin) return failure(IN_PROGRESS_ERROR);
  const name = trimmed(accountName);
  if (!name) return failure('Enter your Steam username.');
  // Checked untrimmed, since spaces can be part of a password. All three checks come before
  // newAttempt, so a refused input leaves no pending attempt.
  if (!password) return failure('Enter your Steam password.');
  const login = newAttempt(session);
  showAttempt(session, 'logging-in');
  try {
    const machineToken = session.machineToken || undefined;
    const { actionRequired, actions } = await login.withPassword({ name, password, machineToken });
    if (actionRequired && session.pendingLogin === login) {
      // With 'device' and 'device-confirmation' the user can simply approve, so the state is
      // 'awaiting-confirmation'; with 'email' alone it is 'awaiting-guard'. If no action is
      // required, 'logging-in' stays until the login reports its tokens.
      const canConfirm = actions.some(({ kind }) => kind.endsWith('confirmation'));
      showAttempt(session, canConfirm ? 'awaiting-confirmation' : 'awaiting-guard');
    }
    const validActions = actions.map(({ kind, detail = '' }) => ({ type: kind, detail }));
    return { ok: true as const, actionRequired, validActions };
  } catch (error) {
    return failLogin(session, login, sentenceOf(error));
  }
}

export async function startQrLogin(session: Session) {
  if (session.pendingLogin) return failure(IN_PROGRESS_ERROR);
  const login = newAttempt(session);
  showAttempt(session, 'awaiting-confirmation');
  try {
    const qrChallengeUrl = await login.withQr();
    // Thrown inside the try so that a missing code ends the attempt like any other failure and
    // frees the slot.
    if (!qrChallengeUrl) throw new Error('Steam did not return a QR code. Please try again.');
    return { ok: true as const, qrChallengeUrl, qrDataUrl: await showQrCode(session, login, qrChallengeUrl) };
  } catch (error) {
    return failLogin(session, login, sentenceOf(error));
  }
}

/** A wrong code leaves the attempt waiting for the next one. */
export async function submitGuardCode({ pendingLogin }: Session, typed: string): Promise<Answer> {
  if (!pendingLogin) return failure('No Steam login is in progress.');
  const code = trimmed(typed).toUpperCase();
  if (!code) return failure('Enter the Steam Guard code.');
  try {
    // Success only means that the code was accepted; the tokens arrive through the 'authenticated'
    // event.
    await pendingLogin.submitCode(code);
    return { ok: true };
  } catch (error) {
    return failure(sentenceOf(error));
  }
}

/**
 * Also answers ok when nothing is pending. Someone already signed in stays so, because showAttempt
 * leaves 'logged-in' alone.
 */
export function cancelLogin(session: Session): Answer {
  forgetAttempt(session);
  showAttempt(session, 'logged-out');
  return { ok: true };
}
