// The signed-in user's games, from the account's own games page: complete, however private the profile is.
import type { Answer } from '../../../bridge/contract.ts';
import type { OwnedGame } from '../../../bridge/steam.ts';
import { isRefusal } from '../session/failures.ts';
import { IMPORT_PAGE_FILE, keepPageCopy } from '../session/files.ts';
import { isLibraryLoginPage } from '../session/pages.ts';
import { diag, expireSession, type Session, signedIn, type WebSession } from '../session/state.ts';
import { communityFetchText, type PageMeta, remintAfterLoginPage } from '../session/web.ts';
import { failure, NOT_LOGGED_IN_ERROR } from '../web-api.ts';
import { type FetchedPage, importPageFingerprint, parseGamesPage } from './games-page.ts';

type SessionLibraryResult = Answer<{ games: OwnedGame[]; source: string }>;

async function readLibrary(session: Session, web: WebSession, mayRemint: boolean): Promise<SessionLibraryResult> {
  const pages: FetchedPage[] = [];
  for (const query of ['', '?tab=all']) {
    const meta: PageMeta = {};
    const text = await communityFetchText(session, web, `/profiles/${web.steamId}/games${query}`, meta);
    const games = parseGamesPage(text);
    if (games) return { ok: true, games, source: 'web-session' };
    pages.push({ text, meta });
  }
  const metLoginPage = pages.some(({ text, meta }) => isLibraryLoginPage(text, meta));
  if (metLoginPage && mayRemint && (await remintAfterLoginPage(session, web))) return readLibrary(session, web, false);

  const [first, second] = pages as [FetchedPage, FetchedPage];
  diag(session, importPageFingerprint(first, second));
  await keepPageCopy(session, web, IMPORT_PAGE_FILE, first.text);
  if (!metLoginPage) return failure('Steam did not return your games list. It may have changed; nothing was guessed.');
  expireSession(session, web, 'import');
  const sentence = 'Steam did not accept your sign-in for the library page. Log in again to import your library.';
  return failure(sentence, 'session-expired');
}

export async function getOwnLibraryViaSession(session: Session): Promise<SessionLibraryResult> {
  const web = signedIn(session);
  if (!web) return failure(NOT_LOGGED_IN_ERROR);
  return readLibrary(session, web, true).catch(error => {
    if (!isRefusal(error)) return failure('Your Steam library could not be loaded right now.');
    expireSession(session, web, 'import');
    return failure('Your Steam session has expired. Log in again to import your library.', 'session-expired');
  });
}
