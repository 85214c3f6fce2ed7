// Steam's Web API where it speaks of people: one made-up player with games, friends and wishes.
import { artFile, GAMES, gameByAppid, PLAYER } from '../../../catalog.ts';
import { type Answer, html, json, media, type Service, type Visit } from '../../answers.ts';
import { accountIdOf, everyone, type Person, pretendSteam } from './state.ts';
import { isAccessToken } from './tokens.ts';

/** Hours played of every game on the account. */
const HOURS: Record<string, number> = {
  scorchvane: 212,
  'last-orchardist': 176,
  'tin-halberd': 130,
  'orrery-drift': 91.5,
  'corsa-velmora': 83.6,
  mossgiant: 64.2,
  'halide-row': 58.1,
  'saltquill-reach': 47,
  'paper-lantern-heist': 38.7,
  'glacier-choir': 22.4,
  'benthic-lullaby': 19.3,
  'kite-and-cinder': 14.8,
  'ninefold-garden': 9.9,
  'rustwake-convoy': 5.2,
};

/** Too new or too small for Steam to have "vetted" them. */
const UNVETTED = ['paper-lantern-heist', 'rustwake-convoy'];

/**
 * GetWishlist filters the catalogue by these keys, so its items and their priorities follow the
 * catalogue's order, not this one.
 */
const WISHES = ['osk', 'ivo', 'perigee', 'crane', 'lowtide', 'heliotrope', 'ninth'];

const AVATAR_HOST = 'avatars.steamstatic.com';
/**
 * The cut is made on the ids as asked, before duplicates are removed, so a repeated id uses up a
 * place.
 */
const MOST_SUMMARIES = 100;

/**
 * The size goes behind the account id. steamAvatars reads only the leading digits, so the three
 * sizes of one person lead to the same picture.
 */
export const avatarOf = ({ steamid }: Person, size = '') => `https://${AVATAR_HOST}/${accountIdOf(steamid)}${size}.jpg`;
/**
 * Ten dates in turn: index 0 gives 1_480_000_000, index 9 gives 1_714_000_000, and index 10 starts
 * again from the first.
 */
const friendSince = (index: number) => 1_480_000_000 + (index % 10) * 26_000_000;

/** The player has a portrait; the others wear achievement pictures. */
export const steamAvatars: Service = {
  hosts: [AVATAR_HOST],
  cors: true,
  answer({ url }) {
    // parseInt stops at the first character that is no digit, so "39735272_full.jpg" gives
    // 39735272. Its remainder by 12 is 8, which makes the badge ach-09.jpg.
    const accountId = Number.parseInt(url.pathname.slice(1), 10);
    const badge = `ach-${String((accountId % 12) + 1).padStart(2, '0')}.jpg`;
    return media(artFile(accountId === accountIdOf(PLAYER.steamId) ? 'profile.jpg' : badge));
  },
};

/**
 * The last logoff lies between 1 and 243 hours back, as 3 to the power of the account id's
 * remainder by 6. For account 39735272 that is 2, hence 9 hours. It counts from now, so it moves
 * with the clock.
 */
function summaryOf(person: Person) {
  const { steamid, name, state, playing, hasLobby } = person;
  // Someone who plays nothing has no key to match, and the two game fields are then left out of
  // the summary altogether rather than sent empty.
  const game = GAMES.find(({ key }) => key === playing);
  return {
    steamid,
    communityvisibilitystate: 3,
    profilestate: 1,
    personaname: name,
    profileurl: `https://steamcommunity.com/profiles/${steamid}/`,
    avatar: avatarOf(person),
    avatarmedium: avatarOf(person, '_medium'),
    avatarfull: avatarOf(person, '_full'),
    personastate: state,
    lastlogoff: Math.floor(Date.now() / 1000) - 3600 * 3 ** (accountIdOf(steamid) % 6),
    ...(game && { gameextrainfo: game.name, gameid: String(game.appid) }),
    ...(hasLobby && { lobbysteamid: '109775240000000007' }),
  };
}

/**
 * A game is owned when HOURS has a number other than zero for its key. Hours become whole minutes:
 * 91.5 is told as 5490. The community's games page reads the same list, so both places agree.
 */
export const ownedGames = () =>
  GAMES.filter(({ key }) => HOURS[key]).map(({ appid, name, key }) => ({
    appid,
    name,
    playtime_forever: Math.round((HOURS[key] ?? 0) * 60),
    img_icon_url: '',
    rtime_last_played: 1_765_000_000,
  }));

/** The Web API tells of free games and of unvetted ones only when it is asked to, and of names too. */
function gamesTold(owned: ReturnType<typeof ownedGames>, asked: (name: string) => string) {
  // A game must pass both tests. A missing parameter hides it: free games need
  // include_played_free_games to be exactly "true", and unvetted ones need skip_unvetted_apps to
  // be exactly "false".
  const told = owned.filter(({ appid }) => {
    const { key = '', price = 0 } = gameByAppid(appid) ?? {};
    const isAsked = price > 0 || asked('include_played_free_games') === 'true';
    return isAsked && (!UNVETTED.includes(key) || asked('skip_unvetted_apps') === 'false');
  });
  // Name and icon are taken out by naming them and keeping the rest, so a field added to
  // ownedGames is told even without include_appinfo.
  return asked('include_appinfo') === 'true' ? told : told.map(({ name, img_icon_url, ...game }) => game);
}

/** These take an access token; the methods of `ISteamUser` and `ISteamUserStats` take nothing but a key. */
const TAKES_TOKEN = /^\/(ISteamUserOAuth|IFriendsListService|IPlayerService|IWishlistService)\//;
/**
 * The open ending takes in ISteamUserStats and ISteamUserOAuth as well. IWishlistService is not
 * named, so a wishlist is answered without a key, though a token sent along is still checked.
 */
const NEEDS_PROOF = /^\/(ISteamUser\w*|IFriendsListService|IPlayerService)\//;

/** Any key is good that does not begin with "bad". */
export function refusalOf(visit: Visit): Answer | undefined {
  const { pathname, searchParams } = visit.url;
  const [key, token] = [searchParams.get('key'), searchParams.get('access_token')];
  // Where a token is taken it decides alone, and a good key beside a bad token does not help.
  // Elsewhere the token is passed over and the key must do.
  if (token && TAKES_TOKEN.test(pathname)) {
    return isAccessToken(token, visit) ? undefined : html('<h1>Unauthorized</h1>Access is denied.', 401);
  }
  if (NEEDS_PROOF.test(pathname) && (!key || key.startsWith('bad'))) {
    return html('<h1>Forbidden</h1>Verify your key= parameter.', 403);
  }
}

/**
 * Gives undefined for a path it does not know. It does not check key or token itself; that is the
 * work of refusalOf.
 */
export function accountAnswer({ url, remembered }: Visit): Answer | undefined {
  const asked = (name: string) => url.searchParams.get(name) ?? '';
  const steam = remembered(pretendSteam);
  const person = () => everyone(steam).find(({ steamid }) => steamid === asked('steamid'));
  const players = () => {
    // A set, so an id asked for twice is answered once. The answers come in the order of everyone,
    // and ids of strangers are simply absent.
    const ids = new Set(asked('steamids').split(',').slice(0, MOST_SUMMARIES));
    return everyone(steam).flatMap(one => (ids.has(one.steamid) ? summaryOf(one) : []));
  };
  // The version is cut off, so "/ISteamUser/GetFriendList/v1/" and the same path with "v0001"
  // reach the same case.
  switch (url.pathname.replace(/\/v\d+\/?$/, '')) {
    case '/ISteamUser/ResolveVanityURL': {
      const isKnown = asked('vanityurl').toLowerCase() === PLAYER.accountName;
      return json({
        response: isKnown ? { steamid: PLAYER.steamId, success: 1 } : { success: 42, message: 'No match' },
      });
    }
    case '/IPlayerService/GetOwnedGames': {
      const isPlayer = asked('steamid') === PLAYER.steamId;
      // Anyone but the player owns the first seven of the games. The cut comes before gamesTold,
      // so fewer than seven may be told.
      const games = gamesTold(ownedGames().slice(0, isPlayer ? undefined : 7), asked);
      // Of someone whose games are private, Steam says nothing at all.
      return json({ response: person()?.hidesGames ? {} : { game_count: games.length, games } });
    }
    case '/IPlayerService/GetSteamLevel':
      // Levels run from 8 to 47; account 39735272 has 40. The person is looked up first because
      // accountIdOf throws on text that is no number.
      return json({ response: person() ? { player_level: 8 + (accountIdOf(asked('steamid')) % 40) } : {} });
    case '/ISteamUser/GetFriendList': {
      if (!steam.isProfilePublic) return html('<h1>Unauthorized</h1>Access is denied.', 401);
      const friends = steam.friends.map(({ steamid }, index) => ({
        steamid,
        relationship: 'friend',
        friend_since: friendSince(index),
      }));
      return json({ friendslist: { friends } });
    }
    case '/ISteamUser/GetPlayerSummaries':
      return json({ response: { players: players() } });
    case '/ISteamUserOAuth/GetUserSummaries':
      return json({ players: players() });
    case '/IFriendsListService/GetFavorites': {
      const friends = steam.friends.filter(({ isFavorite }) => isFavorite);
      // Favorites go by account id, not by the long steamid. The last entry is a clan without an
      // accountid, so a reader has to expect entries that are no person.
      const favorites = [...friends.map(({ steamid }) => ({ accountid: accountIdOf(steamid) })), { clanid: 4 }];
      return json({ response: { favorites } });
    }
    case '/IWishlistService/GetWishlist': {
      const items = GAMES.filter(({ key }) => WISHES.includes(key)).map(({ appid }, index) => ({
        appid,
        priority: index + 1,
        date_added: 1_750_000_000 + index,
      }));
      return json({ response: { items } });
    }
  }
}
