// The one record that all files of the Steam session share, and the status that the page gets of it.
// The login name, the tokens and the cookies never leave this record but into the encrypted store or to Steam.
import type { FriendsResult, SteamStatus } from '../../../bridge/steam.ts';
import { attempt } from '../../../common/attempt.ts';
import type { Platform, SteamLogin, SteamTokens } from '../../../platform/platform.ts';
import type { FriendDates } from '../friends/records.ts';
import { restoreFailure } from './failures.ts';

export interface SessionOptions {
  platform: Pick<Platform, 'files' | 'secrets' | 'steam' | 'clock'> & { web: Pick<Platform['web'], 'fetch'> };
  userDataDir: string;
  onStatus?(status: SteamStatus): void;
  onDiag?(line: string): void;
  personaTimeoutMs?: number;
}

/** What lasts exactly as long as one sign-in. Work that began under another one must change nothing. */
export interface WebSession {
  tokens: SteamTokens;
  steamId: string;
  /** As Steam set them, with their attributes. */
  webCookies: string[];
  webMintedAt: number;
  favoriteIds?: Set<string>;
  /** With the key that was there when they were asked for. */
  friendDates?: { key: string; dates: FriendDates };
  friendsInFlight?: Promise<FriendsResult>;
  personaFetchPromise?: Promise<void>;
  /** The request for player summaries that last took the access token. */
  summariesPath?: string;
}

export interface Persona {
  name: string;
  avatarUrl: string;
}

export interface LastGoodFriends {
  result: Extract<FriendsResult, { ok: true }>;
  at: number;
}

export interface StoreRecord {
  refreshToken: string;
  steamId: string;
  accountName?: string;
  machineToken?: string;
  personaCache?: Partial<Persona>;
  friendsCache?: LastGoodFriends;
}

/** Everything that a logout forgets. */
export const signedOut = () => ({
  webSession: null as WebSession | null,
  profile: null as { steamId: string; accountName: string; personaName: string; avatarUrl: string } | null,
  machineToken: '',
  lastGoodFriends: null as LastGoodFriends | null,
  personaCache: { name: '', avatarUrl: '' } as Persona,
  avatarCacheDataUrl: '',
  /** The record last read or written. */
  storeMirror: null as StoreRecord | null,
  lastRestoreFailure: null as SteamStatus['restoreFailure'],
  personaState: 'idle' as SteamStatus['personaState'],
  personaFailure: null as SteamStatus['personaFailure'],
  personaSource: null as SteamStatus['personaSource'],
});

export const createSessionState = (options: SessionOptions) => ({
  ...options,
  ...signedOut(),
  statusState: 'logged-out' as SteamStatus['state'],
  statusError: '',
  canPersist: false,
  pendingLogin: null as SteamLogin | null,
  /** That of the pending login; "" for one by password. */
  qrDataUrl: '',
  rememberedApiKey: '',
  /** While a stored sign-in waits for its next try: begins that try at once. */
  retryRestore: null as (() => Promise<void>) | null,
  /** The last change to the session's files; the next one waits for it. */
  fileWork: Promise.resolve() as Promise<unknown>,
});

export type Session = ReturnType<typeof createSessionState>;

export const statusOf = (session: Session): SteamStatus => ({
  state: session.statusState,
  loggedIn: session.statusState === 'logged-in',
  connected: Boolean(session.webSession?.webCookies.length),
  steamId: session.profile?.steamId ?? '',
  personaName: session.profile?.personaName ?? '',
  avatarUrl: session.profile?.avatarUrl ?? '',
  cachedPersonaName: session.personaCache.name,
  cachedAvatarDataUrl: session.avatarCacheDataUrl,
  error: session.statusError,
  qrDataUrl: session.pendingLogin ? session.qrDataUrl : '',
  restoreFailure: session.lastRestoreFailure,
  personaState: session.personaState,
  personaFailure: session.personaFailure,
  personaSource: session.personaSource,
  canPersist: session.canPersist,
});

export const emitStatus = (session: Session) => attempt(() => session.onStatus?.(statusOf(session)));
export const diag = (session: Session, line: string) => attempt(() => session.onDiag?.(line));

export function setState(session: Session, state: SteamStatus['state'], error = '') {
  session.statusState = state;
  session.statusError = error;
  emitStatus(session);
}

export function openWebSession(session: Session, tokens: SteamTokens, steamId: string): WebSession {
  session.webSession = { tokens, steamId, webCookies: [], webMintedAt: 0 };
  return session.webSession;
}

/** The web session that reads may use, if the user is signed in. */
export const signedIn = (session: Session) => (session.statusState === 'logged-in' ? session.webSession : null);
export const isCurrent = (session: Session, web: WebSession) => session.webSession === web;

/** Steam has refused the web session in use. The store stays: the next start judges its token again. */
export function expireSession(session: Session, web: WebSession, source: string) {
  if (!isCurrent(session, web)) return;
  session.webSession = null;
  session.lastGoodFriends = null;
  diag(session, `session retired source=${source} store=kept`);
  session.lastRestoreFailure = restoreFailure('refresh-rejected');
  setState(session, 'session-expired');
}
