// Steam's Web API where it speaks of games: news, achievements, store items.
import { GAMES, gameByAppid, type MadeUpGame } from '../../catalog.ts';
import { announcementsOf } from '../announcements.ts';
import { json, type Service, type Visit } from '../answers.ts';
import { assetPath, isNewerGame } from '../steam-files.ts';
import { achievementsOf } from './steam-people/achievements.ts';
import { accountAnswer, refusalOf } from './steam-people/api.ts';
import { pretendSteam } from './steam-people/state.ts';
import { trailerOf } from './steam-trailers.ts';

/**
 * Answers the Web API requests about games and leaves the rest to the account's part. A request
 * first passes the refusal check, then the switch over its path, and reaches accountAnswer only
 * when that switch has no case for it. News, achievements and store items are built anew from the
 * catalogue on every request. Two things outlast a request through remembered: whether the profile
 * is public, and the time that stands in every picture address of the store items.
 */
const DAY = 86_400;

function schemaOf(game: MadeUpGame) {
  // An empty description marks a hidden achievement: hidden becomes 1 and the description field is
  // missing, not blank. Readers must cope with both shapes.
  const achievements = achievementsOf(game.appid).map(({ api, name, description, icon, gray }) => ({
    name: api,
    defaultvalue: 0,
    displayName: name,
    hidden: description ? 0 : 1,
    ...(description && { description }),
    icon,
    icongray: gray,
  }));
  return { game: { gameName: game.name, gameVersion: '7', availableGameStats: { achievements } } };
}

/**
 * The backslash keeps the inner bracket from being read as a tag, so a reader of this markup has
 * to undo the escape. POST_STYLES adds this part only to posts of more than one paragraph.
 */
const KNOWN_ISSUES = '[p][b]\\[ Known issues ][/b][/p][list][*][p]None that we [i]know of[/i].[/p][/*][/list]';

/** Steam's old editor and its new one write a post in different markup. */
const POST_STYLES: ((appid: unknown, paragraphs: string[]) => string)[] = [
  (appid, paragraphs) =>
    `[p][img src="{STEAM_CLAN_LOC_IMAGE}/${appid}/hero.jpg"][/img][/p]` +
    paragraphs.map(text => `[p align="start"]${text}[/p][p][/p]`).join('') +
    (paragraphs.length > 1 ? KNOWN_ISSUES : '') +
    `[p][dynamiclink href="https://store.steampowered.com/app/${appid}/"][/dynamiclink][/p]`,
  (appid, paragraphs) => `[img]{STEAM_CLAN_IMAGE}/${appid}/hero.jpg[/img]\n\n${paragraphs.join('\n\n[b][/b]')}`,
  (appid, paragraphs) => `{STEAM_CLAN_IMAGE}/${appid}/hero.jpg\n\n${paragraphs.join('\n\n')}`,
];

const OWN_FEED = 'steam_community_announcements';

/** Unless one feed is asked for, the press writes in between. */
function newsOf({ appid, key, name }: MadeUpGame, count: number, feeds: string) {
  // Midnight UTC of the current day, in seconds. Counting from there and not from now keeps a
  // post's date the same however often the news is fetched that day.
  const today = Math.floor(Date.now() / 1000 / DAY) * DAY;
  const post = (gid: string, feedname: string, daysAgo: number) => ({
    gid,
    url: `https://steamstore-a.akamaihd.net/news/externalpost/${feedname}/${gid}`,
    is_external_url: true,
    date: today - daysAgo * DAY + 17 * 3600,
    feedname,
    appid,
  });
  // The style follows from the age: 1 day old gives (1 + 2) % 3 = 0, the first style, 2 days the
  // second, 3 days the third, and 4 days the first again. Changing daysAgo in an announcement
  // therefore changes its markup as well.
  const own = announcementsOf(key).map(({ title, daysAgo, text }, index) => ({
    ...post(`${appid}${index}`, OWN_FEED, daysAgo),
    title,
    author: 'studio',
    contents: POST_STYLES[(daysAgo + 2) % POST_STYLES.length]?.(appid, text.split('\n\n')),
    feedlabel: 'Community Announcements',
    feed_type: 1,
  }));
  // The gid ends in 99 to stay apart from the studio's posts, which end in their index. Its
  // contents are HTML, unlike the bracket markup of the others.
  const press = {
    ...post(`${appid}99`, 'Sofa Gazette', 2),
    title: `Ten hours with ${name}`,
    author: 'A. Reviewer',
    contents: '<br><br>\n  It rained all weekend. <a href="https://gazette.example/" target="_blank">Read more.</a>',
    feedlabel: 'Sofa Gazette',
    feed_type: 0,
  };
  // An empty feeds lets everything through; otherwise it is a list with commas, and names must
  // match exactly. The press article stays in front whatever its date, so the list is not sorted
  // by time.
  const newsitems = [press, ...own].filter(item => !feeds || feeds.split(',').includes(item.feedname));
  // The inner count is the number of matching posts before the cut, so it can be larger than the
  // list beside it.
  return { appnews: { appid, newsitems: newsitems.slice(0, count), count: newsitems.length } };
}

/**
 * The JSON that GetItems carries in its input_json parameter. Every part is optional, since a
 * request may leave the parameter out.
 */
interface ItemsRequest {
  ids?: { appid: number }[];
  data_request?: { include_assets?: boolean; include_trailers?: boolean };
}

/** Whoever edits a game's store page gives all its pictures new addresses: here, somebody has since the last start. */
export const storeItems = () => ({ changedAt: Math.floor(Date.now() / 1000) });

/** The logo is never among them. */
const assetsOf = (game: MadeUpGame, { changedAt }: ReturnType<typeof storeItems>) => ({
  asset_url_format: `steam/apps/${game.appid}/\${FILENAME}?t=${changedAt}`,
  main_capsule: assetPath(game, 'capsule_616x353.jpg'),
  small_capsule: assetPath(game, 'capsule_231x87.jpg'),
  header: assetPath(game, 'header.jpg'),
  hero_capsule: assetPath(game, 'hero_capsule.jpg'),
  library_capsule: assetPath(game, isNewerGame(game) ? 'library_capsule.jpg' : 'library_600x900.jpg'),
  library_hero: assetPath(game, 'library_hero.jpg'),
});

function trailersOf(game: MadeUpGame) {
  const trailer = trailerOf(game);
  // A game without a trailer still gets a trailers field when one is asked for, only with no
  // highlights in it.
  if (!trailer) return {};
  // The escaped dollar sign leaves ${FILENAME} in the text as it is: the reader puts the file's
  // name there, and the trailer's token follows it.
  const highlight = {
    trailer_name: trailer.name,
    trailer_base_id: trailer.id,
    trailer_url_format: `store_trailers/${game.appid}/\${FILENAME}${trailer.token}`,
    adaptive_trailers: [{ cdn_path: trailer.path, encoding: 'hls_h264' }],
  };
  return { highlights: [highlight] };
}

/**
 * Pictures and trailers are added only on request; spreading an undefined or false value adds no
 * field at all.
 */
const storeItem = (game: MadeUpGame, asked: ItemsRequest['data_request'], items: ReturnType<typeof storeItems>) => ({
  item_type: 0,
  id: game.appid,
  success: 1,
  visible: true,
  name: game.name,
  store_url_path: `app/${game.appid}/${game.key}`,
  appid: game.appid,
  type: 0,
  ...(asked?.include_assets && { assets: assetsOf(game, items) }),
  ...(asked?.include_trailers && { trailers: trailersOf(game) }),
});

/**
 * Falls out of the switch with undefined for a path without a case, and the service relies on that
 * to go on to accountAnswer.
 */
function gameAnswer({ url, remembered }: Visit) {
  const asked = (name: string) => url.searchParams.get(name) ?? '';
  const game = gameByAppid(asked('appid'));
  switch (url.pathname.replace(/\/v\d+\/?$/, '')) {
    case '/ISteamNews/GetNewsForApp':
      // A count that is missing, zero or not a number becomes 20. An unknown game is refused with
      // 403, not answered with an empty list.
      return game ? json(newsOf(game, Number(asked('count')) || 20, asked('feeds'))) : json({}, 403);
    case '/ISteamUserStats/GetSchemaForGame':
      return json(game ? schemaOf(game) : { game: {} });
    case '/ISteamUserStats/GetPlayerAchievements': {
      // Comes before the look at the game, so with a private profile even an unknown appid gets
      // the 403 and not the 400 below.
      if (!remembered(pretendSteam).isProfilePublic) {
        return json({ playerstats: { error: 'Profile is not public', success: false } }, 403);
      }
      if (!game) return json({ playerstats: { error: 'Requested app has no stats', success: false } }, 400);
      // The unlock time alone decides: 0 means not earned. Of the 24 achievements the indexes 0 to
      // 2, 8 to 10 and 16 to 18 have a time, so nine count as achieved.
      const achievements = achievementsOf(game.appid).map(({ api, unlockedAt }) => ({
        apiname: api,
        achieved: unlockedAt ? 1 : 0,
        unlocktime: unlockedAt,
      }));
      return json({ playerstats: { steamID: asked('steamid'), gameName: game.name, achievements, success: true } });
    }
    case '/IStoreBrowseService/GetItems': {
      const { ids = [], data_request }: ItemsRequest = JSON.parse(asked('input_json') || '{}');
      // One entry for each id, in the order asked. An unknown id keeps its place with success 15,
      // so a single missing game does not fail the whole request.
      const store_items = ids.map(({ appid }) => {
        // A strict comparison, so ids have to arrive as numbers and not as strings.
        const found = GAMES.find(known => known.appid === appid);
        return found
          ? storeItem(found, data_request, remembered(storeItems))
          : { item_type: 0, id: appid, success: 15, visible: false };
      });
      return json({ response: { store_items } });
    }
  }
}

export const steamApi: Service = {
  hosts: ['api.steampowered.com'],
  // The refusal must stay first, or a request that should be turned away would get its data.
  answer: visit => refusalOf(visit) ?? gameAnswer(visit) ?? accountAnswer(visit),
};
