// The signed-in user's public name and picture, kept for the next start too. Never the login name.
import type { SteamStatus } from '../../../bridge/steam.ts';
import { trimmed } from '../../../common/records.ts';
import { MIB } from '../../../common/units.ts';
import { miniprofilePath, parseMiniprofilePersona } from '../friends/personas.ts';
import type { PlayerSummary } from '../friends/records.ts';
import { fetchSummaries } from '../friends/summaries.ts';
import { classifyRestoreError, personaFailure } from './failures.ts';
import { AVATAR_CACHE_FILE, changeFiles, discardFile, replaceFile } from './files.ts';
import { emitStatus, isCurrent, type Persona, type Session, signedIn, type WebSession } from './state.ts';
import { amendStore, avatarDataUrl } from './store.ts';
import { communityFetchText, getWithoutCookies } from './web.ts';

const PERSONA_TIMEOUT_MS = 15_000;
const AVATAR_TIMEOUT_MS = 15_000;
/**
 * Counted against the bytes that really arrive, while the body is read, so no length header is
 * relied on.
 */
const LARGEST_AVATAR = 2 * MIB;

type Source = NonNullable<SteamStatus['personaSource']>;
type PersonaFailure = SteamStatus['personaFailure'];

/**
 * Every way out before the end is silent: a bad answer, no body, a picture that is too large or
 * empty, a write that failed, or a sign-in that has been replaced. Memory changes only after the
 * file is written, and then the new status goes out.
 */
async function cacheAvatarImage(session: Session, web: WebSession, url: string) {
  const response = await getWithoutCookies(session, url, AVATAR_TIMEOUT_MS);
  if (!response.ok || !response.body) return;
  const parts: Uint8Array[] = [];
  let size = 0;
  for await (const part of response.body as unknown as AsyncIterable<Uint8Array>) {
    parts.push(part);
    size += part.length;
    // Leaving the loop ends the iteration, which also cancels the rest of the download. At most
    // one part beyond the limit is ever held.
    if (size > LARGEST_AVATAR) return;
  }
  if (!size || !isCurrent(session, web)) return;
  const bytes = Buffer.concat(parts);
  const isWritten = await changeFiles(session, () => replaceFile(session, AVATAR_CACHE_FILE, bytes));
  // Asked again because the write was another wait. Otherwise the picture of the previous user
  // could appear under the next one.
  if (!isWritten || !isCurrent(session, web)) return;
  session.avatarCacheDataUrl = avatarDataUrl(bytes);
  emitStatus(session);
}

/** Another account has signed in. */
export function forgetPersona(session: Session) {
  // Memory is blanked before the function returns, while the file goes in the background, so a
  // status read right after this shows nothing of the old account.
  session.personaCache = { name: '', avatarUrl: '' };
  session.avatarCacheDataUrl = '';
  void discardFile(session, AVATAR_CACHE_FILE);
}

/** An empty value never erases a known one. */
function setPersona(session: Session, web: WebSession, found: Persona, source: Source) {
  const { profile, personaCache } = session;
  if (!profile || signedIn(session) !== web) return;
  // Each field falls back by itself: a find of { name: '', avatarUrl: 'x' } for a profile named
  // 'Mara' gives 'Mara' and 'x'.
  const [personaName, avatarUrl] = [found.name || profile.personaName, found.avatarUrl || profile.avatarUrl];
  session.personaSource = source;
  session.personaState = 'ok';
  session.personaFailure = null;
  // `profile` stays the object from before the change, here and for the picture below. A lookup
  // that finds the same values again neither writes the store nor downloads anything.
  if (personaName !== profile.personaName || avatarUrl !== profile.avatarUrl) {
    session.profile = { ...profile, personaName, avatarUrl };
    // A restored profile starts with blank fields, so a find without a name must not blank the
    // name that the cache still holds.
    session.personaCache = { name: personaName || personaCache.name, avatarUrl: avatarUrl || personaCache.avatarUrl };
    void amendStore(session, web, { personaCache: session.personaCache });
  }
  // Without the picture the card paints from the live address.
  if (avatarUrl !== profile.avatarUrl) cacheAvatarImage(session, web, avatarUrl).catch(() => {});
  emitStatus(session);
}

/** Applies the persona whenever it arrives, so that a late one still heals the card. Null when it did. */
async function lookUpPersona(session: Session, web: WebSession): Promise<PersonaFailure> {
  // A name or a picture alone counts as success and ends the search, so the community site is
  // asked only when the key's answer held neither.
  function take(summary: PlayerSummary | null | undefined, source: Source) {
    const found = { name: summary?.personaname || '', avatarUrl: summary?.avatarfull || summary?.avatarmedium || '' };
    if (found.name || found.avatarUrl) setPersona(session, web, found, source);
    return Boolean(found.name || found.avatarUrl);
  }
  const byKey = await fetchSummaries(session, [web.steamId], session.rememberedApiKey);
  if (take(byKey.summaries.get(web.steamId), 'api-key')) return null;
  try {
    const text = await communityFetchText(session, web, miniprofilePath(web.steamId));
    if (take(parseMiniprofilePersona(text, web.steamId), 'community')) return null;
    // The community page could be read but named nobody, so the reason given is the one for which
    // the lookup by key had failed.
    return personaFailure(classifyRestoreError(byKey.lastFailure), 'community');
  } catch (error) {
    return personaFailure(classifyRestoreError(error), 'community');
  }
}

/** Never rejects. A second request joins the one that runs. */
export async function fetchOwnPersona(session: Session): Promise<void> {
  const web = signedIn(session);
  if (!web) return;
  // The promise hangs on the web session and not on `session`, so a new sign-in starts its own
  // lookup instead of joining the old account's.
  if (web.personaFetchPromise) return web.personaFetchPromise;
  session.personaState = 'pending';
  session.personaFailure = null;

  let timer: NodeJS.Timeout;
  const tooLate = new Promise<PersonaFailure>(resolve => {
    // The timer resolves with a failure instead of rejecting, which lets the race treat both
    // outcomes alike.
    timer = setTimeout(resolve, session.personaTimeoutMs ?? PERSONA_TIMEOUT_MS, personaFailure('network', ''));
  });
  // The race does not stop the lookup that loses. After a timeout the state is 'failed', and an
  // answer that comes later still turns it to 'ok' through `setPersona`.
  web.personaFetchPromise = Promise.race([lookUpPersona(session, web), tooLate]).then(failure => {
    clearTimeout(timer);
    web.personaFetchPromise = undefined;
    // A success was already announced by `setPersona`, and a failure of a replaced sign-in must
    // not mark the present one.
    if (!failure || signedIn(session) !== web) return;
    session.personaState = 'failed';
    session.personaFailure = failure;
    emitStatus(session);
  });
  emitStatus(session);
  return web.personaFetchPromise;
}

/** In memory only. A key that arrives later may find a name that the community site did not give. */
export function noteApiKey(session: Session, given: string) {
  const key = trimmed(given);
  // A blank or unchanged key ends here, so callers may pass the key with every request without
  // starting a lookup each time.
  if (!key || key === session.rememberedApiKey) return;
  session.rememberedApiKey = key;
  if (!session.profile?.personaName) void fetchOwnPersona(session);
}
