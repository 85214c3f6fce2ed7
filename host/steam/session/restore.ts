// How a stored sign-in comes back at the start, and how the user ends it.
// Only a logout or Steam's refusal of the refresh token itself deletes it: being offline never does.
import type { Answer } from '../../../bridge/contract.ts';
import { YT_SEARCH_UA } from '../../web.ts';
import { fetchFriendsList } from '../friends/list.ts';
import { failure } from '../web-api.ts';
import {
  classifyRestoreError,
  type FailureClass,
  isRefusal,
  isTokenRefusal,
  restoreFailure,
  restoreHttpStatus,
} from './failures.ts';
import { ACHIEVEMENTS_PAGE_FILE, AVATAR_CACHE_FILE, discardFile, IMPORT_PAGE_FILE } from './files.ts';
import { fetchOwnPersona } from './persona.ts';
import { cancelLogin } from './sign-in.ts';
import { diag, isCurrent, openWebSession, type Session, setState, signedOut } from './state.ts';
import { clearStore, type StoreRead } from './store.ts';
import { mintCookies } from './web.ts';

type Restored = { ok: true } | { ok: false; reason: string; failureClass?: string };

/** The user has signed in or out meanwhile, and that stands. */
const OVERTAKEN: Restored = { ok: false, reason: 'overtaken' };

const FIRST_RETRY_MS = 15_000;
const LONGEST_RETRY_MS = 300_000;

/** Null when the step worked. */
const failureOf = (step: Promise<unknown>) =>
  step.then(
    () => null,
    error => ({ error }),
  );

async function giveUp(session: Session, failureClass: FailureClass, line: string): Promise<Restored> {
  const clearing = failureClass === 'refresh-rejected' && clearStore(session);
  session.lastRestoreFailure = restoreFailure(failureClass);
  session.webSession = null;
  session.profile = null;
  diag(session, `restore ${line}`);
  setState(session, 'session-expired');
  await clearing;
  return { ok: false, reason: 'session-expired', failureClass };
}

/** The status tells at once who is coming back; Steam is asked after the pause. */
export async function beginStoredLogin(
  session: Session,
  { data, failure: unread }: StoreRead,
  pause = Promise.resolve(),
): Promise<Restored> {
  if (!data) {
    session.lastRestoreFailure = unread;
    diag(session, `restore step=store-read outcome=${unread.class} store=absent`);
    return { ok: false, reason: 'no-stored-session', failureClass: unread.class };
  }
  if (session.storeMirror !== data) return OVERTAKEN;
  const { refreshToken, steamId, accountName = '', machineToken = '' } = data;
  const web = openWebSession(session, session.platform.steam.fromToken(refreshToken, YT_SEARCH_UA), steamId);
  session.machineToken = machineToken;
  session.profile = { steamId, accountName, personaName: '', avatarUrl: '' };
  setState(session, 'logging-in');
  await pause;

  const mint = await failureOf(mintCookies(session, web));
  if (!isCurrent(session, web)) return OVERTAKEN;
  if (mint) {
    const [kind, status] = [classifyRestoreError(mint.error), restoreHttpStatus(mint.error)];
    const store = kind === 'refresh-rejected' ? 'cleared' : 'kept';
    return giveUp(session, kind, `step=token-mint outcome=${kind} store=${store}${status ? ` http=${status}` : ''}`);
  }
  diag(session, 'restore step=token-mint outcome=ok store=kept');

  const probe = await failureOf(fetchFriendsList(session, web));
  if (!isCurrent(session, web)) return OVERTAKEN;
  if (isTokenRefusal(probe?.error)) {
    return giveUp(session, 'refresh-rejected', 'step=probe outcome=session-expired origin=mint store=cleared');
  }
  const softClass = classifyRestoreError(probe?.error);
  const doubt = isRefusal(probe?.error) ? 'session-expired origin=endpoint' : `validation-soft:${softClass}`;
  session.lastRestoreFailure = probe && { ...restoreFailure('validation-soft'), softClass };
  diag(session, `restore step=probe outcome=${probe ? doubt : 'ok'} store=kept`);
  setState(session, 'logged-in');
  void fetchOwnPersona(session);
  return { ok: true };
}

/**
 * The hub often starts before the network is up. A sign-in that could not be checked is tried again, ever more rarely,
 * or as soon as someone calls `session.retryRestore`.
 */
export async function restoreWhenReachable(
  session: Session,
  read: StoreRead,
  pause?: Promise<void>,
  waitMs = FIRST_RETRY_MS,
) {
  const restored = await beginStoredLogin(session, read, pause);
  if (restored.ok || restored.reason !== 'session-expired') return;

  function wait() {
    const timer = setTimeout(retry, waitMs, Math.min(2 * waitMs, LONGEST_RETRY_MS)).unref();
    session.retryRestore = () => {
      clearTimeout(timer);
      return retry();
    };
  }
  async function retry(nextWaitMs?: number) {
    session.retryRestore = null;
    // Steam has refused it, or the user has logged out or signed in anew.
    if (session.storeMirror !== read.data) return;
    if (session.pendingLogin || session.webSession) wait();
    else await restoreWhenReachable(session, read, undefined, nextWaitMs);
  }
  wait();
}

/** Fails when the store can be neither deleted nor emptied, for the next start would then sign in again. */
export async function logout(session: Session): Promise<Answer> {
  cancelLogin(session);
  Object.assign(session, signedOut());
  const copies = [AVATAR_CACHE_FILE, IMPORT_PAGE_FILE, ACHIEVEMENTS_PAGE_FILE];
  const discarding = Promise.all([clearStore(session), ...copies.map(name => discardFile(session, name))]);
  setState(session, 'logged-out');
  const [isCleared] = await discarding;
  return isCleared ? { ok: true } : failure('Could not log out of Steam.');
}
