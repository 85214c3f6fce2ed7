// The sign-in between starts: one encrypted file, with the last known name, face and friends.
import type { SteamStatus } from '../../../bridge/steam.ts';
import { textOf } from '../../../common/records.ts';
import { restoreFailure } from './failures.ts';
import { AVATAR_CACHE_FILE, changeFiles, discardFile, pathOf, replaceFile, SESSION_FILE } from './files.ts';
import { diag, isCurrent, type Session, type StoreRecord, type WebSession } from './state.ts';

export type StoreRead =
  { data: StoreRecord; failure: null } | { data: null; failure: NonNullable<SteamStatus['restoreFailure']> };

export const avatarDataUrl = (bytes: Uint8Array) => `data:image/jpeg;base64,${Buffer.from(bytes).toString('base64')}`;

/** Throws when the machine cannot encrypt just now. */
async function usableSecrets(session: Session) {
  const { secrets } = session.platform;
  session.canPersist = Boolean(await secrets?.available().catch(() => false));
  if (!secrets || !session.canPersist) throw new Error('Encryption is not available.');
  return secrets;
}

async function loadStoreDiagnosed(session: Session): Promise<StoreRead> {
  const { files } = session.platform;
  const file = pathOf(session, SESSION_FILE);
  try {
    const secrets = await usableSecrets(session);
    // An empty file is what a logout leaves when it cannot delete.
    const text = (await files.exists(file)) ? await files.readText(file) : '';
    if (!text) return { data: null, failure: restoreFailure('missing') };
    const envelope = JSON.parse(text);
    const data = envelope.v === 1 && JSON.parse(await secrets.reveal(Buffer.from(envelope.data, 'base64')));
    if (textOf(data.refreshToken) && textOf(data.steamId)) return { data, failure: null };
  } catch {
    // all the ways in which it cannot be read are one to the user
  }
  return { data: null, failure: restoreFailure('decrypt-failed') };
}

async function applyPersonaCache(session: Session, { personaCache }: StoreRecord) {
  session.personaCache = { name: personaCache?.name || '', avatarUrl: personaCache?.avatarUrl || '' };
  if (!session.personaCache.avatarUrl) return;
  const bytes = await session.platform.files.readBytes(pathOf(session, AVATAR_CACHE_FILE)).catch(() => null);
  if (bytes?.length) session.avatarCacheDataUrl = avatarDataUrl(bytes);
}

function applyFriendsCache(session: Session, { friendsCache }: StoreRecord) {
  if (!friendsCache?.result?.ok || !friendsCache.result.friends?.length) return;
  session.lastGoodFriends = { result: friendsCache.result, at: friendsCache.at || 0 };
}

/** Once, before anything else: so the very first status carries the last known name and face. */
export async function readStore(session: Session): Promise<StoreRead> {
  const read = await loadStoreDiagnosed(session);
  if (read.data) {
    session.storeMirror = read.data;
    await applyPersonaCache(session, read.data);
    applyFriendsCache(session, read.data);
  }
  return read;
}

/** Whether it was saved. Without that the sign-in lasts for this run. */
export function persistStore(session: Session, record: StoreRecord): Promise<boolean> {
  session.storeMirror = record;
  return changeFiles(session, async () => {
    const bytes = await (await usableSecrets(session)).protect(JSON.stringify(record));
    await replaceFile(session, SESSION_FILE, JSON.stringify({ v: 1, data: Buffer.from(bytes).toString('base64') }));
  });
}

/** Only into this sign-in's own record: during a new sign-in the mirror can still be another account's. */
export async function amendStore(session: Session, web: WebSession, changes: Partial<StoreRecord>) {
  const mirror = session.storeMirror;
  return isCurrent(session, web) && mirror?.steamId === web.steamId && persistStore(session, { ...mirror, ...changes });
}

/** Steam may answer a refresh token with its replacement; the old one would be refused at the next start. */
export async function persistRotatedRefreshToken(session: Session, web: WebSession) {
  const { refreshToken } = web.tokens;
  if (!refreshToken || refreshToken === session.storeMirror?.refreshToken) return;
  if (await amendStore(session, web, { refreshToken })) diag(session, 'token rotated persisted=yes');
}

/** Whether the stored sign-in is gone. */
export function clearStore(session: Session): Promise<boolean> {
  session.storeMirror = null;
  return discardFile(session, SESSION_FILE);
}
