// Steam's Web API where it speaks of people: one made-up player with games, friends and wishes.
import { GAMES, PLAYER } from '../../catalog.ts';
import { type Answer, json, type Visit } from '../answers.ts';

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

/**
 * Keys of the catalogue. Their order here has no effect, since the wishlist is filtered out of
 * GAMES.
 */
const WISHES = ['osk', 'ivo', 'perigee', 'crane', 'lowtide', 'heliotrope', 'ninth'];

/** As Steam counts: 0 offline, 1 online, 2 busy, 3 away, 4 snooze, 5 trading, 6 looking to play. */
const FRIENDS: [name: string, state: number, playing?: string][] = [
  ['Juno', 1, 'orrery-drift'],
  ['Tobias', 1, 'orrery-drift'],
  ['Okoro', 1, 'halide-row'],
  ['Wren', 1],
  ['Ines', 2],
  ['Saoirse', 6],
  ['Bastien', 3],
  ['Pim', 0],
  ['Lotte', 0],
  ['Marisol', 0],
];

/**
 * Index 5 ends in 1005. The id stays a string because seventeen digits are more than a JavaScript
 * number holds exactly.
 */
const steamIdOf = (index: number) => `7656119800000${String(1000 + index)}`;
const AVATARS = 'https://avatars.steamstatic.com';

const summary = (steamid: string, name: string, state: number, playing?: string) => {
  // Without a key, or with one that the catalogue lacks, game is undefined and the two fields
  // about the running game are left out altogether.
  const game = GAMES.find(({ key }) => key === playing);
  return {
    steamid,
    communityvisibilitystate: 3,
    profilestate: 1,
    personaname: name,
    profileurl: `https://steamcommunity.com/profiles/${steamid}/`,
    avatar: `${AVATARS}/${name.toLowerCase()}.jpg`,
    avatarmedium: `${AVATARS}/${name.toLowerCase()}_medium.jpg`,
    avatarfull: `${AVATARS}/${name.toLowerCase()}_full.jpg`,
    personastate: state,
    ...(game && { gameextrainfo: game.name, gameid: String(game.appid) }),
  };
};

/**
 * The position in FRIENDS makes the id here and again in GetFriendList; both must count alike, or
 * the friend list would point to people without a summary.
 */
const PEOPLE = [
  summary(PLAYER.steamId, PLAYER.name, 1),
  ...FRIENDS.map(([name, state, playing], index) => summary(steamIdOf(index), name, state, playing)),
];

/**
 * A game without hours counts as not owned. Steam gives playtime in minutes: 91.5 hours become
 * 5490, and rounding removes the fractions that decimals such as 83.6 can leave. The games keep
 * the catalogue's order, not that of the hours.
 */
const ownedGames = () =>
  GAMES.filter(({ key }) => HOURS[key]).map(({ appid, name, key }) => ({
    appid,
    name,
    playtime_forever: Math.round((HOURS[key] ?? 0) * 60),
    img_icon_url: '',
    rtime_last_played: 1_765_000_000,
  }));

/**
 * Gives undefined for a path it does not know, which a caller can tell apart from an answer with
 * an empty response.
 */
export function accountAnswer({ url }: Visit): Answer | undefined {
  const asked = (name: string) => url.searchParams.get(name) ?? '';
  // Drops the version at the end, so /ISteamUser/GetFriendList/v1/ and the same path with v0001
  // reach the same case.
  switch (url.pathname.replace(/\/v\d+\/?$/, '')) {
    case '/ISteamUser/ResolveVanityURL': {
      // Only the asked name is put into lower case, so PLAYER.accountName has to be lower case
      // already.
      const isKnown = asked('vanityurl').toLowerCase() === PLAYER.accountName;
      return json({
        response: isKnown ? { steamid: PLAYER.steamId, success: 1 } : { success: 42, message: 'No match' },
      });
    }
    case '/IPlayerService/GetOwnedGames': {
      const isPlayer = asked('steamid') === PLAYER.steamId;
      // Anybody but the player gets the first seven of the same games, which gives friends a
      // smaller library that overlaps with the player's. The sixth friend, index 5, is the private
      // one.
      const games = isPlayer ? ownedGames() : ownedGames().slice(0, 7);
      // Of someone whose games are private, Steam says nothing at all.
      const isPrivate = asked('steamid') === steamIdOf(5);
      return json({ response: isPrivate ? {} : { game_count: games.length, games } });
    }
    case '/ISteamUser/GetFriendList': {
      // The same friends for whichever account is asked about, each friendship about 300 days
      // younger than the one before.
      const friends = FRIENDS.map((_, index) => ({
        steamid: steamIdOf(index),
        relationship: 'friend',
        friend_since: 1_480_000_000 + index * 26_000_000,
      }));
      return json({ friendslist: { friends } });
    }
    case '/ISteamUser/GetPlayerSummaries': {
      const ids = asked('steamids').split(',');
      // People come back in the order of PEOPLE, not in the order asked for, and unknown ids are
      // simply absent. A reader has to match them by steamid.
      return json({ response: { players: PEOPLE.filter(({ steamid }) => ids.includes(steamid)) } });
    }
    case '/IWishlistService/GetWishlist': {
      // The index counts after the filter, so priorities run from 1 without gaps, in the
      // catalogue's order.
      const items = GAMES.filter(({ key }) => WISHES.includes(key)).map(({ appid }, index) => ({
        appid,
        priority: index + 1,
        date_added: 1_750_000_000 + index,
      }));
      return json({ response: { items } });
    }
  }
}
