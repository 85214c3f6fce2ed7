// The games on the signed-in user's wishlist, from the Web API by the session's access token.
import type { Answer } from '../../../bridge/contract.ts';
import { readJson } from '../../../common/bodies.ts';
import { isRecord, valueAt } from '../../../common/records.ts';
import { type Session, signedIn } from '../session/state.ts';
import { tokenRequests } from '../session/web.ts';
import { type Wishes, wishedAppids } from '../store/wishlist.ts';
import { failure, NOT_LOGGED_IN_ERROR, PATHS } from '../web-api.ts';

const NOT_NOW_ERROR = 'Your Steam wishlist could not be loaded right now.';

/** A refused access token says nothing about the sign-in, so nothing here retires it. */
export async function getOwnWishlistViaSession(session: Session): Promise<Answer<Wishes>> {
  const web = signedIn(session);
  if (!web) return failure(NOT_LOGGED_IN_ERROR);
  try {
    const response = await tokenRequests(session, web)(PATHS.wishlist, { steamid: web.steamId }, 20_000);
    if (response && !response.ok && response.status !== 404) return failure(NOT_NOW_ERROR);
    const body = response?.ok && (await readJson(response).catch(() => null));
    const [appids, items = []] = [wishedAppids(body), valueAt(body, 'response', 'items')];
    const isEmpty = isRecord(valueAt(body, 'response')) && Array.isArray(items) && !items.length;
    if (appids.length || isEmpty) return { ok: true, appids };
    return failure('Steam did not return your wishlist. It may have changed; nothing was guessed.');
  } catch {
    return failure(NOT_NOW_ERROR);
  }
}
