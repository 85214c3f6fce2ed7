// The community site as its signed-in user meets it: games, achievements, friends and invitations.
import { GAMES, gameByAppid, type MadeUpGame, PLAYER } from '../../../catalog.ts';
import { type Answer, escaped, html, json, redirect, type Service, type Visit } from '../../answers.ts';
import { isOneTooMany } from '../../limits.ts';
import { achievementsOf } from './achievements.ts';
import { avatarOf, ownedGames } from './api.ts';
import { accountIdOf, everyone, type Person, type PretendSteam, pretendSteam } from './state.ts';
import { communityToken, cookieOf } from './tokens.ts';

/**
 * Pages of the account lie under this path. It is compared with the visited path, built into a
 * pattern and used as a target of redirects, so it has no slash at its end.
 */
const HOME = `/profiles/${PLAYER.steamId}`;
/**
 * The names are also those of the lists in PretendSteam: friendsList uses one name to find both
 * the people and their number.
 */
const RELATIONSHIP = { received: 2, friends: 3, sent: 4 } as const;

const SIGN_IN_PAGE = html(`<!doctype html><title>Sign In</title>
<a href="https://steamcommunity.com/login/home/">login</a><p>Sign in to see your friends and games.</p>`);

/** Like the real ones, every page of the account carries a live token, the form token and the login name. */
const ownPage = (visit: Visit, title: string, body: string) =>
  html(`<!doctype html><title>Steam Community :: ${PLAYER.name} :: ${title}</title>
<script>g_sessionID = "${cookieOf(visit, 'sessionid')}";</script>
<div id="application_config" data-account="${PLAYER.accountName}" data-token="&quot;${communityToken(visit)}&quot;"></div>
${body}`);

/**
 * The list is told twice over, its first three games as recent ones and then the whole as owned,
 * in separate entries of the loader data.
 */
function gamesPage(visit: Visit) {
  const games = ownedGames();
  const loaderData = [{ recent: games.slice(0, 3) }, { owned: { game_count: games.length, games } }];
  // Each entry becomes JSON text here, and the payload around it is turned into JSON again. A
  // reader must therefore parse twice to reach the games.
  const payload = { route: `${HOME}/games`, loaderData: loaderData.map(data => JSON.stringify(data)) };
  // A "</script>" inside a game's name would end the block early. Written as an escape, the
  // character comes back unchanged when the JSON is parsed.
  const text = JSON.stringify(payload).replaceAll('<', '\\u003c');
  return ownPage(visit, 'Games', `<script type="application/json" id="valve-ssr-data">${text}</script>`);
}

/** Some games have a name of their own in the addresses of their pages. */
const SHORT_NAMES = new Map(
  GAMES.filter(({ key }) => key === 'orrery-drift').map(({ appid }) => ['OrreryDrift', appid]),
);

/** The redirects forget that the document was asked for; a game without achievements has no such page at all. */
function statisticsPage(visit: Visit, asked: string): Answer {
  // What is asked may be a short name or an appid; a short name is turned into its appid first,
  // and anything else is looked up as it stands.
  const game = gameByAppid(SHORT_NAMES.get(asked) ?? asked);
  if (!game) return redirect(HOME);
  // The search goes the other way here, from appid to short name. A request that already uses the
  // short name equals no appid, so the redirect cannot run in a circle.
  const [shortName] = [...SHORT_NAMES].find(([, appid]) => String(appid) === asked) ?? [];
  if (shortName) return redirect(`${HOME}/stats/${shortName}`);
  if (visit.url.searchParams.get('xml') !== '1') return ownPage(visit, game.name, '<div id="personalAchieve"></div>');
  return statistics(game);
}

/**
 * An achievement counts as unlocked when unlockedAt is set: closed is then 1 and the timestamp is
 * written. Otherwise closed is 0 and the timestamp element is missing, not empty.
 */
function statistics(game: MadeUpGame): Answer {
  const xml = (body: string) => ({ headers: { 'Content-Type': 'text/xml' }, body: `<?xml version="1.0"?>${body}` });
  // Within CDATA an ampersand or an angle bracket needs no escaping, so names and descriptions go
  // in as they are.
  const text = (tag: string, value: string) => `<${tag}><![CDATA[${value}]]></${tag}>`;
  const entries = achievementsOf(game.appid).map(
    ({ api, name, description, icon, gray, unlockedAt }) => `<achievement closed="${unlockedAt ? 1 : 0}">
  ${text('iconClosed', icon)}${text('iconOpen', gray)}${text('name', name)}${text('apiname', api.toLowerCase())}
  ${text('description', description)}${unlockedAt ? `<unlockTimestamp>${unlockedAt}</unlockTimestamp>` : ''}
</achievement>`,
  );
  return xml(`<playerstats><game>${text('gameName', game.name)}</game>
<achievements>${entries.join('\n')}</achievements></playerstats>`);
}

/** The first link of a block has no text, and the headings are in the account's language unless English is asked for. */
function invitationsPage(visit: Visit, { received, sent }: PretendSteam) {
  const isEnglish = visit.url.searchParams.get('l') === 'english';
  const [incoming, accept, ignore, cancel] = isEnglish
    ? ['Received Invites', 'Accept', 'Ignore', 'Cancel']
    : ['Erhaltene Einladungen', 'Annehmen', 'Ignorieren', 'Abbrechen'];
  // Takes the actions first and gives back a function for one person, which suits map: received
  // rows get two links, sent rows one. Names pass through escaped because they land in an
  // attribute as well as in text.
  const block = (actions: string[]) => (person: Person) =>
    `<div class="invite_row" data-steamid="${person.steamid}" data-persona="${escaped(person.name)}">
  <a class="selectable_overlay" href="/profiles/${person.steamid}"></a>
  <div class="invite_block_name"><a href="/profiles/${person.steamid}">${escaped(person.name)}</a></div>
  ${actions.map(action => `<a href="#"><span>${action}</span></a>`).join('')}
</div>`;
  // Both containers are written even when nobody is in them, so an empty list is a container
  // without rows.
  return ownPage(
    visit,
    'Friends',
    `<h2>${incoming}</h2><div id="search_results">${received.map(block([accept, ignore])).join('')}</div>
<div id="search_results_sentinvites">${sent.map(block([cancel])).join('')}</div>`,
  );
}

function answerInvitation(visit: Visit, steam: PretendSteam): Answer {
  const form = new URLSearchParams(visit.body);
  // The form must repeat the sessionid of the cookie. The test for an empty value comes first
  // because cookieOf gives an empty string for a missing cookie, and two blanks would otherwise
  // count as equal.
  if (!form.get('sessionid') || form.get('sessionid') !== cookieOf(visit, 'sessionid')) return json(null, 403);
  const person = steam.received.find(({ steamid }) => steamid === form.get('steamids[]'));
  // "ignore" is the site's word for blocking someone.
  const lists: Record<string, Person[]> = { accept: steam.friends, ignore_invite: [], ignore: steam.blocked };
  const list = lists[form.get('action') ?? ''];
  // Nothing has changed up to this point, so a refused request leaves the lists as they were.
  // Sending an accepted request again ends here, since the person is no longer among the received.
  if (!person || !list || form.get('steamid') !== PLAYER.steamId) return json({ success: 2 });
  steam.received.splice(steam.received.indexOf(person), 1);
  list.push(person);
  return json({ success: 1 });
}

/**
 * Each person appears under the number of their list: 2 for received, 3 for friends, 4 for sent.
 * Blocked people are left out.
 */
function friendsList(steam: PretendSteam): Answer {
  const friends = (['received', 'friends', 'sent'] as const).flatMap(kind =>
    steam[kind].map(({ steamid }) => ({ ulfriendid: steamid, efriendrelationship: RELATIONSHIP[kind] })),
  );
  return json({ success: 1, friendslist: { bincremental: false, friends } });
}

/** It tells of a game, but not whether someone is online. */
function miniprofile(steam: PretendSteam, accountId: number): Answer {
  // The address carries the short account id, so the steamids are converted for the comparison.
  // The player can be found too, as everyone begins with them.
  const person = everyone(steam).find(({ steamid }) => accountIdOf(steamid) === accountId);
  if (!person) return json(null, 404);
  const game = GAMES.find(({ key }) => key === person.playing);
  return json({
    level: 12,
    persona_name: person.name,
    avatar_url: avatarOf(person, '_full'),
    ...(game && { in_game: { name: game.name, is_non_steam: false, rich_presence: person.doing ?? '' } }),
  });
}

/** The real number is not public: it lets people read, and stops programs that go through a whole library. */
const PAGES_LIMIT = { requests: 25, withinMs: 10_000 };
/**
 * Starts the list that isShutOut hands to isOneTooMany together with PAGES_LIMIT.
 */
const pagesReadAt = (): number[] => [];

/** Neither refusal says anything about the sign-in, though both look like one. */
const isShutOut = ({ remembered }: Visit) =>
  remembered(pretendSteam).isFamilyViewLocked || isOneTooMany(remembered(pagesReadAt), PAGES_LIMIT);

export const steamOwnPages: Service = {
  hosts: ['steamcommunity.com'],
  // The order of the checks matters: public answers first, then the sign-in, the redirect to the
  // full address, the refusals, and last the pages. A path that fits none of them gives undefined.
  answer(visit) {
    const { pathname, search } = visit.url;
    const steam = visit.remembered(pretendSteam);
    const [, accountId] = /^\/miniprofile\/(\d+)\/json$/.exec(pathname) ?? [];
    if (accountId) return miniprofile(steam, Number(accountId));
    if (pathname.startsWith('/login/')) return SIGN_IN_PAGE;
    if (pathname === '/textfilter/ajaxgetfriendslist') {
      // A missing sign-in is a 500 with a number here, not a redirect as for pages. This list is
      // also answered before the page limit is looked at.
      if (!communityToken(visit)) return json({ success: 21 }, 500);
      return steam.isFamilyViewLocked ? json(null, 403) : friendsList(steam);
    }

    // The bare profile comes before the checks for sign-in and limit, so the redirect for an
    // unknown game ends here and is not refused on the way.
    if (pathname === HOME) return ownPage(visit, 'Profile', '<div class="profile_page"></div>');
    // One slash at the end is dropped: "/my/games/" gives "/my" and "games". A bare "/my" has no
    // page and is left unanswered.
    const [, own, page] = new RegExp(`^(/my|${HOME})/(.+?)/?$`).exec(pathname) ?? [];
    if (!page) return;
    if (!communityToken(visit)) return redirect(`/login/home/?goto=${encodeURIComponent(pathname)}`);
    if (own !== HOME) return redirect(`${HOME}/${page}${search}`);
    // Comes after the sign-in and the "/my" redirect, so neither takes from the page limit. While
    // Family View is locked the limit is not consulted at all.
    if (isShutOut(visit)) return html('<h1>Access Denied</h1>', 403);
    if (page === 'games') return gamesPage(visit);
    if (page === 'friends') return ownPage(visit, 'Friends', '<div id="friends_list"></div>');
    if (page === 'friends/pending') return invitationsPage(visit, steam);
    if (page === 'friends/action') return answerInvitation(visit, steam);
    if (page.startsWith('stats/')) return statisticsPage(visit, page.slice('stats/'.length));
  },
};
