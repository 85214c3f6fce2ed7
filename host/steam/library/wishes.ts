// The games on the signed-in user's wishlist: from the store's own data pages, else from the Web API.
import type { Answer } from '../../../bridge/contract.ts';
import { readJson } from '../../../common/bodies.ts';
import { isDigits, isRecord, parsedJson, valueAt } from '../../../common/records.ts';
import { isRefusal } from '../session/failures.ts';
import { expireSession, type Session, signedIn, type WebSession } from '../session/state.ts';
import { storeFetchText, tokenRequests } from '../session/web.ts';
import { type Wishes, wishedAppids } from '../store/wishlist.ts';
import { failure, NOT_LOGGED_IN_ERROR, PATHS } from '../web-api.ts';

const MOST_PAGES = 50;
const NOT_NOW_ERROR = 'Your Steam wishlist could not be loaded right now.';

/** Null when the first page is no record. A page that brings nothing new is the end. */
async function fromDataPages(session: Session, web: WebSession): Promise<Wishes | null> {
  const appids = new Set<string>();
  const names: Wishes['names'] = {};
  for (let number = 0; number < MOST_PAGES; number++) {
    const path = `/wishlist/profiles/${web.steamId}/wishlistdata/?p=${number}`;
    const page = parsedJson(await storeFetchText(session, web, path));
    if (!isRecord(page) && number === 0) return null;
    // Keys that are numbers come in ascending order.
    const added = Object.keys(isRecord(page) ? page : {}).filter(key => isDigits(key) && !appids.has(key));
    if (!added.length) break;
    for (const appid of added) {
      appids.add(appid);
      const name = valueAt(page, appid, 'name');
      if (name && typeof name === 'string') names[appid] = name;
    }
  }
  return { appids: [...appids], names };
}

/** A refused access token says nothing about the sign-in, so nothing here retires it. */
async function fromWebApi(session: Session, web: WebSession): Promise<Answer<Wishes>> {
  const response = await tokenRequests(session, web)(PATHS.wishlist, { steamid: web.steamId }, 20_000);
  if (response && !response.ok && response.status !== 404) return failure(NOT_NOW_ERROR);
  const body = response?.ok && (await readJson(response).catch(() => null));
  const [appids, items = []] = [wishedAppids(body), valueAt(body, 'response', 'items')];
  const isEmpty = isRecord(valueAt(body, 'response')) && Array.isArray(items) && !items.length;
  if (appids.length || isEmpty) return { ok: true, appids, names: {} };
  return failure('Steam did not return your wishlist. It may have changed; nothing was guessed.');
}

export async function getOwnWishlistViaSession(session: Session): Promise<Answer<Wishes>> {
  const web = signedIn(session);
  if (!web) return failure(NOT_LOGGED_IN_ERROR);
  try {
    const wishes = await fromDataPages(session, web);
    return wishes ? { ok: true, ...wishes } : await fromWebApi(session, web);
  } catch (error) {
    if (!isRefusal(error)) return failure(NOT_NOW_ERROR);
    expireSession(session, web, 'wishlist');
    return failure('Your Steam session has expired. Log in again to load your wishlist.', 'session-expired');
  }
}
