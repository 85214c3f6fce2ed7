// One game's achievements for the signed-in user, from the community site's statistics document.
import type { Answer } from '../../../bridge/contract.ts';
import type { Achievement } from '../../../bridge/steam.ts';
import { attempt } from '../../../common/attempt.ts';
import { isRefusal } from '../session/failures.ts';
import { ACHIEVEMENTS_PAGE_FILE, keepPageCopy } from '../session/files.ts';
import { describeAnswer, isLibraryLoginPage } from '../session/pages.ts';
import { diag, expireSession, type Session, signedIn } from '../session/state.ts';
import { communityFetchText, type PageMeta, remintAfterLoginPage } from '../session/web.ts';
import { failure, NOT_LOGGED_IN_ERROR } from '../web-api.ts';
import { parseAchievementsXml } from './achievements-xml.ts';

type Read = Answer<{ achievements: Achievement[] }>;

const NOT_NOW_ERROR = 'Achievements could not be loaded right now.';

/** Steam leads from a game without achievements to the profile, and from some others to the game's short name. */
function ledTo({ finalUrl = '' }: PageMeta) {
  // Without a usable final address the path is empty, the pattern fails, and the result is neither
  // a profile nor another document.
  const { pathname = '', searchParams } = attempt(() => new URL(finalUrl)) ?? {};
  // `game` is empty for "/id/ann/", "/stats/TF2" for "/id/ann/stats/TF2", and undefined for any
  // other path. The empty text and undefined must stay distinct, for only the former means a
  // profile.
  const [, game] = /^\/(?:profiles|id)\/[^/]+(|\/stats\/.+?)\/?$/.exec(pathname) ?? [];
  return { isProfile: game === '', documentPath: game && !searchParams?.has('xml') ? `${pathname}?xml=1` : '' };
}

/** The answer for a document, and its outcome in the words of the log. */
function readDocument(xml: string): [answer: Read, outcome: string] {
  const achievements = parseAchievementsXml(xml);
  if (achievements === 'steam-error') {
    return [failure('Steam could not return achievements for this game right now.', achievements), achievements];
  }
  // An empty list is truthy and passes this check, so a document without achievements is a success
  // with a total of 0.
  if (!achievements) {
    const sentence = 'Steam did not return achievements for this game. It may have changed; nothing was guessed.';
    return [failure(sentence), 'parse-null'];
  }
  const unlocked = achievements.filter(({ achieved }) => achieved);
  return [{ ok: true, achievements }, `parsed total=${achievements.length} unlocked=${unlocked.length}`];
}

export async function getOwnAchievementsViaSession(session: Session, appid: string): Promise<Read> {
  const web = signedIn(session);
  if (!web) return failure(NOT_LOGGED_IN_ERROR, 'not-logged-in');
  const retire = (sentence: string) => {
    expireSession(session, web, 'achievements');
    return failure(`${sentence} Log in again to see achievements.`, 'session-expired');
  };

  const ownPath = `/profiles/${web.steamId}/stats/${appid}/?xml=1`;
  // `mayRemint` allows one renewal of the sign-in. The repeated read passes false, so a second
  // login page retires the session instead of asking again.
  const read = async (path: string, mayRemint: boolean): Promise<Read> => {
    const meta: PageMeta = {};
    let xml = '';
    // The default is evaluated at each call, so it takes whatever `xml` holds by then: the fetched
    // text, or nothing after a failed fetch.
    const fingerprint = (outcome: string, document = xml) => {
      diag(session, `achievements page fingerprint: appid=${appid} ${describeAnswer(meta)} outcome=${outcome}`);
      return keepPageCopy(session, web, ACHIEVEMENTS_PAGE_FILE, document);
    };
    try {
      xml = await communityFetchText(session, web, path, meta);
    } catch (error) {
      if (isRefusal(error)) return retire('Your Steam session has expired.');
      await fingerprint('fetch-failed');
      return failure(NOT_NOW_ERROR);
    }
    // Must come before the parsing, or a login page would be reported as a changed document and
    // the session would never be renewed.
    if (isLibraryLoginPage(xml, meta)) {
      if (mayRemint && (await remintAfterLoginPage(session, web))) return read(path, false);
      await fingerprint('login-page');
      return retire('Steam did not accept your sign-in for the achievements page.');
    }
    const { isProfile, documentPath } = ledTo(meta);
    // Being led to the profile is a successful answer with no achievements. It has to be caught
    // here, because the profile page is not the statistics document and would fail to parse.
    if (isProfile) {
      await fingerprint('no-stats', '');
      return { ok: true, achievements: [] };
    }
    // On the way Steam has forgotten that the document was asked for.
    if (documentPath && path === ownPath) return read(documentPath, mayRemint);
    const [answer, outcome] = readDocument(xml);
    await fingerprint(outcome);
    return answer;
  };
  // Catches what the inner try does not cover, such as an error while renewing the sign-in or
  // keeping the page copy, so the caller gets a failure instead of a rejection.
  return read(ownPath, true).catch(() => failure(NOT_NOW_ERROR));
}
