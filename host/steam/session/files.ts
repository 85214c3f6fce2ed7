// The session's files in the data folder. Changes take turns, so that no late write undoes a logout.
import { joinPath } from '../../../platform/paths.ts';
import { replaceContent } from '../../../platform/replace-file.ts';
import { cookiePair } from './cookies.ts';
import { isCurrent, type Session, type WebSession } from './state.ts';

export const SESSION_FILE = 'steam-session.dat';
export const AVATAR_CACHE_FILE = 'steam-avatar-cache.jpg';
export const IMPORT_PAGE_FILE = 'last-import-response.html';
export const ACHIEVEMENTS_PAGE_FILE = 'last-achievements-response.xml';

/** Steam writes its tokens' JSON with blanks, which makes them begin "eyA" where others begin "eyJ". */
const TOKEN = /ey[AJ][\w-]*\.[\w-]+\.[\w-]+/g;
/** Blanking anything shorter would only garble the page. */
const SHORTEST_SECRET = 3;

export const pathOf = (session: Session, name: string) => joinPath(session.userDataDir, name);

/** Whether the change worked. */
export function changeFiles(session: Session, change: () => Promise<unknown>): Promise<boolean> {
  const outcome = session.fileWork.then(change).then(
    () => true,
    () => false,
  );
  session.fileWork = outcome;
  return outcome;
}

/** The old file stays until the new one is complete. */
export const replaceFile = (session: Session, name: string, data: string | Uint8Array) =>
  replaceContent(session.platform.files, pathOf(session, name), data);

/** A file that cannot be deleted is emptied. Answers whether its content is gone. */
export const discardFile = (session: Session, name: string) =>
  changeFiles(session, async () => {
    const { files } = session.platform;
    const discard = (path: string) => files.remove(path).catch(() => files.write(path, ''));
    await discard(pathOf(session, `${name}.tmp`)).catch(() => {});
    await discard(pathOf(session, name));
  });

/** Keeps a page of the account for whoever looks into a failure, without anything that would let them sign in. */
export async function keepPageCopy(session: Session, web: WebSession, name: string, page: string) {
  if (!page || !isCurrent(session, web)) return;
  const secrets = [...web.webCookies.map(cookie => cookiePair(cookie)?.value), session.profile?.accountName];
  const blanked = secrets.reduce<string>(
    (text, secret = '') => (secret.length < SHORTEST_SECRET ? text : text.replaceAll(secret, '')),
    page.replace(TOKEN, ''),
  );
  await changeFiles(session, () => replaceFile(session, name, blanked));
}
