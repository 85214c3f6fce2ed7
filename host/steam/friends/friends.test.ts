/*
 * Runs the friends features against simulated Steam services, then feeds the page parsers with
 * hand-made markup. All but the last two tests take a signed-in Steam of their own from
 * signedInFor(t). They make parts of its internet fail, serve other answers or heal, and count
 * with visitsTo what was requested. The order of steps within a test matters, because the session
 * keeps favourites, dates, names and the last good list, so a later call sees what an earlier one
 * left behind.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { json } from '../../../platform/standin/internet/answers.ts';
import { personNumber } from '../../../platform/standin/internet/services/steam-people/state.ts';
import { good, signedInFor } from '../testing.ts';
import { failure } from '../web-api.ts';
import { extractRichPresence, parseFriendsPage } from './personas.ts';
import { parsePendingRequests } from './requests-page.ts';

/**
 * The order in which a full answer should list the ten friends. The names are single words, so
 * that a joined string can be split at the spaces again.
 */
const IN_ORDER = 'Juno Okoro Tobias Bastien Ines Saoirse Wren Lotte Marisol Pim';
const namesOf = (people: { name: string }[]) => people.map(({ name }) => name).join(' ');

// The key is left out on purpose: all that is checked here has to come through the sign-in alone.
test('without a key the friends come with presence, favourites and a way to join', async t => {
  const steam = await signedInFor(t);
  // Both calls start together and should share one load. The game is given as '09100020' to show
  // that the leading zero goes, since friends carry the id as '9100020'.
  const [answer, playing] = await Promise.all([
    steam.fetchFriends({}),
    steam.steamFriendsThatPlay({ appid: '09100020' }),
  ]);
  const { friends, source, presenceLimited } = good(answer);
  assert.deepEqual([namesOf(friends), source, presenceLimited], [IN_ORDER, 'web-session', false]);
  const { joinLink, richPresence, steamFavorite, friendSince } = friends[0] ?? {};
  assert.deepEqual(
    [joinLink, richPresence, steamFavorite, friendSince],
    [`steam://joinlobby/9100020/109775240000000007/${personNumber(0)}`, 'Winding the third moon', true, 0],
  );
  // An empty link does not mean that the friend is not playing: the next check finds the same
  // friend among those in the game.
  assert.equal(friends[1]?.joinLink, '');
  assert.deepEqual(good(playing).steamIds, [personNumber(0), personNumber(1)]);
  // Number('x') is NaN, so the call is refused before it loads any friends.
  assert.deepEqual(await steam.steamFriendsThatPlay({ appid: 'x' }), failure('No game given.'));

  // A second load, made after the shared one has ended, shows what the session keeps and what it
  // asks for again.
  good(await steam.fetchFriends({}));
  // Three calls want the list, yet it is requested twice, as the first two shared a load.
  // Favourites are requested once, because the session keeps them after the first answer.
  const asked = ['ajaxgetfriendslist', 'GetFavorites', 'GetPlayerSummaries', 'GetUserSummaries'];
  assert.deepEqual(
    asked.map(part => steam.visitsTo(part).length),
    [2, 1, 1, 2],
  );
});

// Dates are kept together with the key they were asked with. A new key therefore leads to a new
// request, while a repeated one does not.
test('since when someone is a friend is asked once, by key, else by access token', async t => {
  const steam = await signedInFor(t);
  const since = async (key?: string) => good(await steam.fetchFriends({ key })).friends[0]?.friendSince;
  // Without a key the access token is tried, and with no date from there friendSince falls back to
  // 0.
  assert.equal(await since(), 0);
  const byToken = steam.visitsTo('ISteamUserOAuth/GetFriendList')[0]?.url.href ?? '';
  assert.deepEqual([await since('key'), await since('key')], [1_480_000_000, 1_480_000_000]);
  // One visit by token and one by key. The second call with 'key' adds none, since its dates were
  // kept.
  assert.equal(steam.visitsTo('GetFriendList').length, 2);

  // With a private list the request by key brings no dates, so the token gets its turn. The key
  // has to be a new one, or the dates kept for 'key' would be given back without a request.
  steam.pretend.isProfilePublic = false;
  const friends = [{ steamid: personNumber(0), relationship: 'friend', friend_since: 1_500_000_000 }];
  // Here the friends stand at the top of the body and not inside friendslist. The reader of dates
  // takes both shapes.
  steam.internet.serve(byToken, json({ friends }));
  assert.equal(await since('another key'), 1_500_000_000);
});

// A favourite that is undefined means "not told", while false would mean "told, and not one". For
// dates the same doubt shows as 0.
test('favourites and dates that Steam did not tell are no "none", and are asked for again', async t => {
  const steam = await signedInFor(t);
  const first = async () => {
    const { steamFavorite, friendSince } = good(await steam.fetchFriends({ key: 'key' })).friends[0] ?? {};
    return [steamFavorite, friendSince];
  };
  for (const how of [503, 'dropped', 'blocked'] as const) {
    // 'GetFriendList' is part of the address for the key and of the one for the token, so both
    // ways to the dates are closed. The friends list itself has another address and still loads.
    for (const part of ['GetFavorites', 'GetFriendList']) steam.internet.fail(part, how);
    assert.deepEqual(await first(), [undefined, 0]);
  }
  steam.internet.heal();
  // The same key now gets real values. Had one of the three failures been kept as an answer,
  // undefined or 0 would come back here.
  assert.deepEqual(await first(), [true, 1_480_000_000]);
});

test('names come from whichever source has them', async t => {
  const steam = await signedInFor(t);
  // With this source down, the names have to come from the site.
  steam.internet.fail('GetUserSummaries', 500);
  const bySite = good(await steam.fetchFriends({})).friends;
  assert.deepEqual([namesOf(bySite.slice(0, 3)), bySite[1]?.game], ['Juno Okoro Tobias', 'Halide Row']);

  assert.equal(namesOf(good(await steam.fetchFriends({ key: 'key' })).friends), IN_ORDER);

  // Were Steam to take the access token here after all.
  const players = [{ steamid: personNumber(3), personaname: 'Wren', personastate: 1 }];
  // The address is taken from an earlier visit, so that the new answer sits exactly where the
  // token request goes.
  steam.internet.serve(
    steam.visitsTo('Summaries/v2/?access_token')[0]?.url.href ?? '',
    json({ response: { players } }),
  );
  assert.equal(good(await steam.fetchFriends({})).friends[0]?.name, 'Wren');
});

// Names outlive an outage, presence does not: a friend who was in a game before the refusals must
// not still appear to be in it.
test('once friends have names, Steam’s site is not asked for each of them, and old presence is not shown as new', async t => {
  const steam = await signedInFor(t);
  const friendsNow = async () => {
    // Visits add up over the whole test, so the count before the call is used to cut out the pages
    // of this one load.
    const before = steam.visitsTo('steamcommunity.com').length;
    const { friends, presenceLimited } = good(await steam.fetchFriends({}));
    const pages = steam.visitsTo('steamcommunity.com').slice(before);
    // Shortens each address to its last part and all miniprofile addresses to one word, so that
    // they can be compared and counted without ids.
    const asked = pages.map(({ url }) => url.pathname.replace(/^\/miniprofile.*/, 'miniprofile').replace(/.*\//, ''));
    return { friends, presenceLimited, asked };
  };
  // 'Summaries' closes the sources of names by key and by token, and 'GetFriendList' those of the
  // dates. The community site stays open.
  const refuse = () => ['Summaries', 'GetFriendList'].map(part => steam.internet.fail(part, 429));
  refuse();
  steam.internet.fail('miniprofile', 429);
  const first = await friendsNow();
  // The friends are listed although nobody could be named. Ten empty names join to nine spaces,
  // hence the trim, and 2 * 10 > 10 sets presenceLimited.
  assert.deepEqual([namesOf(first.friends).trim(), first.presenceLimited], ['', true]);
  // Six workers have sent their first request before a 429 comes back. That stops the asking, so
  // the other four of the ten friends cause no request.
  assert.equal(first.asked.filter(page => page === 'miniprofile').length, 6, 'no more than were under way');

  steam.internet.heal();
  const [juno] = (await friendsNow()).friends;
  assert.deepEqual([juno?.name, juno?.game], ['Juno', 'Orrery Drift']);
  refuse();
  // Two rounds, because the first one replaces the last good list with one built from remembered
  // names. The second shows that names and pictures survive being handed on like that.
  for (let refresh = 0; refresh < 2; refresh++) {
    const { friends, presenceLimited, asked } = await friendsNow();
    // No miniprofile is asked for: known names make those requests needless, and with nobody seen
    // in a game there is no rich presence to fetch.
    assert.deepEqual(asked, ['ajaxgetfriendslist', 'friends', 'friends']);
    // Both sides are sorted, so this compares who is there and leaves the order open.
    assert.deepEqual(namesOf(friends).split(' ').sort(), IN_ORDER.split(' ').sort());
    assert.deepEqual(
      [friends.some(({ online, game, gameid }) => online || game || gameid), presenceLimited],
      [false, true],
    );
    assert.equal(friends.find(({ name }) => name === 'Juno')?.avatar, juno?.avatar);
  }
});

// Other failures are tried again after a wait, but 403 and 429 must end the call after one
// request. No earlier list and no key are there to fall back on, so the error itself reaches the
// caller.
test('whom Steam shuts out for a while does not ask for the list again at once', async t => {
  const steam = await signedInFor(t);
  for (const status of [403, 429]) {
    const before = steam.visitsTo('ajaxgetfriendslist').length;
    steam.internet.fail('ajaxgetfriendslist', status);
    assert.deepEqual(await steam.fetchFriends({}), failure(`Steam returned ${status} for the friends list.`));
    assert.equal(steam.visitsTo('ajaxgetfriendslist').length - before, 1);
  }
});

// The steps build on each other: without key or earlier list the call fails, with a key it
// succeeds and is remembered, and after that the remembered list answers even without a key.
test('when the list fails: the key, then the last good list, also after a restart', async t => {
  const steam = await signedInFor(t);
  steam.internet.fail('ajaxgetfriendslist', 502);
  assert.deepEqual(await steam.fetchFriends({}), failure('Steam returned 502 for the friends list.'));
  const byKey = good(await steam.fetchFriends({ key: 'key' }));
  assert.deepEqual([namesOf(byKey.friends), byKey.source], [IN_ORDER, 'web-api-fallback']);
  // staleAt has to be the time at which the list was stored, not that of the later call which
  // failed.
  const stale = { ...byKey, stale: true, staleAt: steam.clock.now() };
  assert.deepEqual(await steam.fetchFriends({}), stale);
  // A second start has none of the first one's memory, so an equal answer shows that the list was
  // written to the store and read back.
  const next = steam.start();
  await next.beginStoredLogin();
  assert.deepEqual(await next.fetchFriends({}), stale);
  await next.settled();
});

// Two degrees of trouble: old cookies can be replaced through the refresh token, but a refused
// refresh token leaves nothing to renew with.
test('dead cookies are minted anew; a dead token retires the session and keeps who it was', async t => {
  const steam = await signedInFor(t);
  steam.pretend.sessionsValidFrom = Date.now();
  // That stale is undefined shows that the list came from Steam after the new cookies, not from an
  // earlier good one.
  assert.equal(good(await steam.fetchFriends({})).stale, undefined);
  steam.pretend.isRevoked = true;
  const answer = await steam.fetchFriends({ key: 'key', profile: 'mara' });
  // Were the answer a success, the left side would be true and the check would fail, so this tests
  // both the failure and its kind.
  assert.equal(answer.ok || answer.errorKind, 'session-expired');
  const { state, personaName, connected } = await steam.status();
  assert.deepEqual([state, personaName, connected], ['session-expired', 'Mara', false]);
  assert.deepEqual(steam.log, ['[steam] session retired source=friends store=kept']);
  // Although a key was given, it must not be used: an expired session has to be told to the user
  // and not covered by a list from elsewhere.
  assert.equal(steam.visitsTo('ISteamUser/GetFriendList').length, 0);
});

test('requests are read, accepted and declined, and nobody is blocked', async t => {
  const steam = await signedInFor(t);
  const { steamFriendRequests, steamFriendRequestAction: act, pretend, internet } = steam;
  const [anouk, kit] = good(await steamFriendRequests({})).requests;
  assert.deepEqual([anouk?.name, kit?.name, kit?.avatar], ['Anouk', 'Kit & Kaboodle', '']);
  // Without a key the pictures may be missing, as Kit's is above. With one they are filled in.
  assert.match(good(await steamFriendRequests({ key: 'key' })).requests[0]?.avatar ?? '', /_medium\.jpg$/);

  good(await act({ steamid: anouk?.steamid, action: 'accept' }));
  good(await act({ steamid: kit?.steamid, action: 'decline' }));
  assert.deepEqual([pretend.friends.at(-1)?.name, pretend.blocked], ['Anouk', []]);
  assert.deepEqual(good(await steamFriendRequests({})).requests, []);
  // Nobody with this id has sent a request, so no confirmation comes, and that must not pass for
  // success.
  assert.deepEqual(await act({ steamid: '1', action: 'accept' }), failure('Steam did not confirm that answer.'));
  // Every plain object inherits a property called 'constructor', so looking the action up in a
  // table without care would find something.
  assert.deepEqual(await act({ steamid: '1', action: 'constructor' as never }), failure('Unknown request action.'));
  // Once this address confirms, the same id that failed above gets through.
  internet.serve('https://steamcommunity.com/actions/FriendAccept', json({ success: true }));
  good(await act({ steamid: '1', action: 'accept' }));
  assert.equal(steam.visitsTo('friends/action').length, 3);

  pretend.isRevoked = true;
  // A page that cannot be read is reported as unavailable and not as an empty list, which would
  // claim that there are no requests.
  const error = 'Steam did not return the requests page. It may have changed; nothing was guessed.';
  assert.deepEqual(await steamFriendRequests({}), { ok: false, error, unavailable: true });
  internet.fail('pending', 401);
  await steamFriendRequests({});
  assert.deepEqual(steam.log, ['[steam] session retired source=requests store=kept']);
});

// An empty ownedAppids can mean a hidden library, so gamesVisible has to tell that apart, and a
// failed request has to be an error instead.
test('a friend’s profile tells hidden games from a failure', async t => {
  const steam = await signedInFor(t);
  const { steamFriendProfile, internet } = steam;
  const ask = (index: number, key = 'key') => steamFriendProfile({ steamid: personNumber(index), key });
  const [open, hidden] = [good(await ask(0)), good(await ask(5))];
  assert.deepEqual([open.gamesVisible, open.ownedAppids.length, typeof open.level], [true, 7, 'number']);
  assert.deepEqual([hidden.gamesVisible, hidden.ownedAppids], [false, []]);
  // Without a good key the sign-in asks.
  assert.deepEqual([good(await ask(0, ' ')), good(await ask(0, 'bad'))], [open, open]);
  // The same 403 gets two sentences: with a blank key it was the sign-in that was not accepted,
  // with a key it was the key.
  internet.fail('GetOwnedGames', 403);
  assert.match(JSON.stringify(await ask(0, ' ')), /did not accept your sign-in.*API key/);
  assert.match(JSON.stringify(await ask(0)), /refused.*API key/);
  // A body that breaks off and a server error say nothing about key or privacy, so both give the
  // general sentence.
  for (const how of ['cut', 500] as const) {
    internet.fail('GetOwnedGames', how);
    assert.deepEqual(await ask(0), failure('Could not load this friend profile from Steam.'));
  }
  // After signing out a blank key leaves no way to ask, so a key is demanded.
  await steam.steamLogout();
  assert.match(JSON.stringify(await ask(0, ' ')), /A Steam Web API key is needed/);
});

test('the pending page yields received invitations only, and nothing when it has changed', () => {
  // The words "Sent invites" in the attribute are a trap: taken for the heading of the sent part,
  // they would hide received requests. The entity and the line break check that the name comes out
  // as "A&B 1".
  const block = (id: number, control: string) =>
    `<div data-persona="Sent invites" data-steamid="${id}"><a href="#"><img></a><a> <b>A&amp;B</b>\n${id}</a>${control}</div>`;
  const [accept, cancel] = ['<a onclick="FriendAccept()">', '<a onclick="FriendCancel()">'];
  // An empty string stands for a page that was understood and has no received requests, undefined
  // for one that cannot be relied on: an unknown button, a login page or an error. The first case
  // also holds a repeated person, who must come out once, and the last a link reading "Sent
  // invites" inside a block, which must not end the received part.
  const cases: [page: string, names: string | undefined][] = [
    [`Received Invites${block(1, accept)}${block(1, accept)}Sent Invites${block(2, accept)}`, 'A&B 1'],
    [block(1, cancel) + block(1, '<i data-action=ignore>'), 'A&B 1'],
    [`<div id="search_results_sentinvites">${block(1, accept)}`, ''],
    [`${block(1, cancel)}<script>function FriendAccept() {}</script>`, ''],
    ['No pending invites', ''],
    [block(1, '<button>Something new</button>'), undefined],
    [`<a class="big login_btn">${block(1, accept)}`, undefined],
    ['<a href="/my/friends">Friends</a><h3>An error was encountered while processing your request:</h3>', undefined],
    [`Received Invites${block(1, `<a>Sent invites</a>${accept}`)}${block(2, accept)}`, 'A&B 1 A&B 2'],
  ];
  for (const [page, names] of cases) {
    const requests = parsePendingRequests(page);
    // The page is the message, so that a failure shows which case it was.
    assert.equal(requests ? namesOf(requests) : undefined, names, page);
  }
});

test('the friends page is read from the longest list that holds nothing but people', () => {
  const [a, b] = [personNumber(0), personNumber(1)];
  const people = [
    { steamId: a, displayName: 'A', persona_state: 'Looking to Play', last_logoff: 1_700_000_000_999 },
    { ulfriendid: b, name: 'B', game_name: 'Kite', current_game_id: 70, persona_state: 'Invisible' },
  ];
  // The list called mixed is the longest with three entries, but '1' is no person's SteamID, so it
  // is out. Of the other two, inner wins with two people against one, although it is JSON inside a
  // string.
  const data = {
    one: people.slice(1),
    inner: JSON.stringify({ people }),
    mixed: [...people, { steamid: '1', name: 'C' }],
  };
  // The tag is in capitals on purpose. Expected are whole seconds, so 1_700_000_000_999
  // milliseconds become 1_700_000_000, and the game id 70 becomes a string.
  assert.deepEqual(
    [...parseFriendsPage(`<SCRIPT id="valve-ssr-data">${JSON.stringify(data)}</SCRIPT>`).values()],
    [
      { steamid: a, personaname: 'A', personastate: 6, lastlogoff: 1_700_000_000 },
      { steamid: b, personaname: 'B', personastate: 1, gameextrainfo: 'Kite', gameid: '70' },
    ],
  );
  assert.equal(extractRichPresence('<span class="a rich_presence"> Act <b>II</b></span>'), 'Act II');
  // A presence of nothing but spaces counts as none.
  assert.equal(extractRichPresence('{"rich_presence":" "}'), '');
});
