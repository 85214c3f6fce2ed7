// Everything the host answers about Steam: the account, its games and friends, and the store.
import type { HostHandlers } from '../../bridge/desktop.ts';
import type { HostParts } from '../parts.ts';
import { createFriendsByKey } from './friends/by-key.ts';
import { createLibraryHandlers } from './library/handlers.ts';
import { createLocalSteamClient } from './local-client.ts';
import { createSessionHandlers } from './session/handlers.ts';
import { createSteamSession } from './session/session.ts';
import { createAppTypes } from './store/app-types.ts';
import { createAppdetails } from './store/appdetails.ts';
import { createFactsLookup } from './store/long-lists.ts';
import { createOfferHandlers } from './store/offers.ts';
import { createWishlistHandler } from './store/wishlist.ts';
import { createWebApi, identityOf, steamApiBase } from './web-api.ts';

/**
 * The parts are built once and shared, because some of them hold state. The app details instance
 * carries the pace and the memory that the store refuses several ids, so a second instance would
 * send its requests without regard to the first.
 */
export function createSteam({ platform, mainDiag, push }: Pick<HostParts, 'platform' | 'mainDiag' | 'push'>) {
  const { env, clock, web } = platform;
  const webApi = createWebApi(web.fetch, mainDiag);
  // An empty variable counts as unset: `||` makes it undefined, and only undefined lets the
  // default address of `createAppdetails` apply.
  const appdetails = createAppdetails({
    fetch: web.fetch,
    clock,
    base: env.ZOLVARIN_STEAM_APPDETAILS_BASE || undefined,
  });
  const lookUpFacts = createFactsLookup(webApi, appdetails);
  const friendsByKey = createFriendsByKey(webApi, steamApiBase(env));
  // The same session serves the library, the wishlist, the friends and the sign-in handlers, so
  // they agree on who is signed in.
  const session = createSteamSession({
    platform,
    userDataDir: platform.app.profileDir(),
    onStatus: status => push('onSteamStatus', status),
    onDiag: line => mainDiag('steam', line),
  });

  // With spreads, a later handler silently replaces an earlier one of the same name, so names must
  // stay distinct across the groups.
  const handlers = {
    ...createLocalSteamClient(platform),
    ...createLibraryHandlers(webApi, session),
    ...createOfferHandlers(webApi, lookUpFacts),
    fetchWishlist: createWishlistHandler(webApi, lookUpFacts, session),
    ...createSessionHandlers(session),
    async fetchFriends(asked) {
      const identity = identityOf(asked);
      // The key is handed over before the sign-in state is asked, so the session has it whichever
      // of the two ways answers.
      session.noteApiKey(identity.key);
      // The session's answer is final, also when it is a failure.
      return (await session.isLoggedIn()) ? session.getFriends(identity.key) : friendsByKey(identity);
    },
  } satisfies Partial<HostHandlers>;

  return {
    handlers,
    beginStoredLogin: session.beginStoredLogin,
    restoreSoon: session.restoreSoon,
    /** At the one pace of the whole host. */
    appdetails,
    fetchSteamAppTypes: createAppTypes(lookUpFacts, clock),
  };
}
