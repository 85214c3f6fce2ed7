/*
 * Exercises the feed from the text of a post to the picture shown for it: reading bodies, fetching
 * news without a host, ordering the candidate pictures, and walking through them until one is
 * good. The text tests compare plain input with plain output. The others replace `fetch`, the art
 * functions, the image element or the timers, so neither a network nor real waiting is needed.
 * `game` is shared by all of them, and its title matters: the news filter matches labels against
 * its words, and the log line names it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { processorMs } from '../../../tests/processor-time.ts';
import { art } from '../../art/api.ts';
import { diagLines } from '../../core/diag.ts';
import { gameOf, pretend } from '../../core/testing.ts';
import { itemOf, pass, pretendImage } from '../testing.ts';
import { articleParts, excerptOf, newsImages, newsPlainText } from './body.ts';
import { newsCandidates, newsHeroCandidates, wnCacheArt } from './candidates.ts';
import { isOneColour } from './judge.ts';
import { fetchNewsLive } from './live.ts';
import { wireNewsImg } from './walk.ts';

/**
 * Both clan placeholders, with and without "LOC", are expected to turn into this address.
 */
const CLANS = 'https://clan.akamai.steamstatic.com/images/';
const game = gameOf(7, { title: 'Ice Survival' });

test('a body reads as plain prose', () => {
  const cases: [string, string][] = [
    ['[b]Bold[/b] claim[1]', 'Bold claim[1]'],
    ['[p align="start"]One[/p][p]two [dynamiclink href="https://a/b"][/dynamiclink][/p]', 'One two'],
    ['[b][ Maps ][/b][u]\\[ Items ] \\[b][/u]', '[ Maps ] [ Items ] [b]'],
    [
      '[h3][VIEW MODELS][/h3][b][HR Team][/b] [RATE = 2] [/Maps] [color=#fff]x[/color]',
      '[VIEW MODELS] [HR Team] [RATE = 2] [/Maps] x',
    ],
    ['A [i]riposte[/i], then [url=https://a/?b=1]read more[/url].', 'A riposte, then read more.'],
    ['[list][*]a[/*][*]b[/*][/list]', 'a b'],
    ['x {STEAM_CLAN_LOC_IMAGE}/1/a.png {STEAM_CLAN_IMAGE}/1/b.gif y', 'x y'],
    ['[img src="{STEAM_CLAN_IMAGE}/1/a.png"][/img][previewyoutube=abc;full]clip[/previewyoutube]z', 'z'],
    ['<a href="x">below</a> <50% goes -> 60%', 'below <50% goes -> 60%'],
    ['&amp;quot;a&nbsp;b&#39; [img src="https://cut', '"a b\''],
  ];
  for (const [body, text] of cases) assert.equal(newsPlainText(body), text);
  // The input has 230 characters. The cut at 200 falls right after the fortieth "word ", so only
  // the trailing blank goes: 39 times "word ", then "word" and the ellipsis.
  assert.equal(excerptOf('word '.repeat(46)), `${'word '.repeat(39)}word…`);
});

test('a hostile body does not hold the page up', () => {
  // Mostly openings that are never closed. A pattern that searched from each of them to the end of
  // the body would take time that grows with the square of the length.
  for (const piece of [
    '[url=',
    '<a ',
    '<img ',
    '[img="',
    '[img]',
    '[a ',
    '[p a ',
    'a ',
    '{STEAM_CLAN_IMAGE}/',
    '[previewyoutube=',
    'x',
  ]) {
    // "[url=" alone makes 200,000 characters this way. One second must do for both readers
    // together.
    const body = piece.repeat(40_000);
    const costMs = processorMs(() => [newsImages(body), articleParts({ c: body })]);
    assert.ok(costMs < 1000, `${costMs} ms for ${piece}`);
  }
});

test('pictures are listed once, by form, and only from the web', () => {
  const body = `[img src='{STEAM_CLAN_LOC_IMAGE}/1/e.gif'] [img=https://a/d] <IMG src="https://a/b">
    [img]{STEAM_CLAN_IMAGE}/1/a.png[/img] [img]/local.png[/img] [img]httpx:y[/img]`;
  // The order is that of the forms, not of the body, where the .gif stands first. The .png matches
  // both as a pair and as a bare path, yet comes once. The local path and "httpx:" are no web
  // addresses.
  assert.deepEqual(newsImages(body), [`${CLANS}1/a.png`, 'https://a/b', 'https://a/d', `${CLANS}1/e.gif`]);
});

test('an article keeps its pictures in place and breaks its text between sentences', () => {
  const picture = (name: string) => `[img]https://a/${name}[/img]`;
  const c = `${picture('head.jpg')}[p]One[/p][p]Two[/p]${['1.png', '2.jpg', '3.png', '4.jpg'].map(picture).join('')}
    [img]file:///C:/x.jpg[/img][video poster="{STEAM_CLAN_IMAGE}/1/p.jpg" mp4="v"][/video]End`;
  // "head.jpg" is missing because the header shows it, and "3.png" because two pictures were
  // placed before it; "1.png" came early enough. The poster's path lies inside a video tag, which
  // is matched whole, so it neither becomes a picture nor cuts the text.
  assert.deepEqual(articleParts({ c }, 'https://a/head.jpg'), [
    { text: 'One\nTwo' },
    ...['1.png', '2.jpg', '4.jpg'].map(name => ({ picture: `https://a/${name}` })),
    { text: 'End' },
  ]);
  const lengths = (text: string) => articleParts({ c: text }).map(part => ('text' in part ? part.text.length : 0));
  const sentence = `${'x'.repeat(98)}. `;
  // Each sentence has 100 characters with its blank. Seven fit into a paragraph, and trimming
  // takes the last blank: 699. Four such paragraphs use 28 sentences, and the two left over give
  // 199.
  assert.deepEqual(lengths(sentence.repeat(30)), [699, 699, 699, 699, 199]);
  // No full stop comes within 700 characters, so the stretch stays whole: 2000 letters and the
  // stop.
  assert.deepEqual(lengths(`${'x'.repeat(2000)}. End`), [2001, 3]);
  // 210 sentences at seven to a paragraph give 30; the number of parts has no cap at this size.
  assert.equal(lengths(sentence.repeat(210)).length, 30);
});

test('without a host only official news count, and a silent Steam is given up', async t => {
  // The first two must be dropped: a press article is not official even under the label "Steam",
  // and "Ice" is too short a word of the title to prove a match. "Survival" is long enough, and
  // the last one counts by its address alone.
  const listed = [
    { title: 'press', url: 'https://www.pcgamer.com/a', feedlabel: 'Steam', date: 9 },
    { title: 'short word', url: 'https://a', feedlabel: 'Ice Times', date: 8 },
    { title: 'by label', url: 'https://a', feedlabel: 'Survival Blog', date: 1 },
    { title: 'by feed', url: 'https://a/steam_community_announcements/1', date: 2 },
  ];
  const answer = (newsitems: unknown[]) => async () => Response.json({ appnews: { newsitems } });
  const fetching = t.mock.method(globalThis, 'fetch', answer(listed));
  // Without an `appid` the request must use `steamAppid`, as the address checked below shows. The
  // result is newest first, though the list had these two the other way round.
  const items = await fetchNewsLive({ ...game, appid: null, steamAppid: 44 });
  assert.deepEqual(
    items.map(item => item.t),
    ['by feed', 'by label'],
  );
  assert.match(String(fetching.mock.calls[0]?.arguments.at(0)), /appid=44&count=20/);
  fetching.mock.mockImplementation(answer(listed.slice(0, 2)));
  // When nothing official is left, the call rejects rather than giving an empty list.
  await assert.rejects(fetchNewsLive(game), /empty/);

  t.mock.timers.enable({ apis: ['setTimeout'] });
  fetching.mock.mockImplementation(() => new Promise<Response>(() => {}));
  // Not awaited yet: the promise from `fetch` never settles, so the call can end only by its own
  // timeout, once the clock is moved on.
  const hung = fetchNewsLive(game);
  t.mock.timers.tick(25_000);
  await assert.rejects(hung, /news timeout/);
});

test('a remembered winner leads only where it may', () => {
  pretend(art, { steamHeroUrl: () => 'hero', steamFallbackArt: () => 'header', steamCoverUrl: () => 'cover' });
  const [own, bare] = [itemOf('own', { img: 'lead' }), itemOf('bare')];
  for (const item of [own, bare]) wnCacheArt(game, item, 'header');
  // The remembered 'header' may not pass the post's own picture, which has not won. For the bare
  // post there is no such picture, so 'header' leads.
  assert.deepEqual(newsCandidates(game, own), ['lead', 'hero', 'header', 'cover']);
  assert.deepEqual(newsHeroCandidates(game, own), ['hero', 'header', 'lead']);
  assert.deepEqual(newsCandidates(game, bare), ['header', 'hero', 'cover']);
  wnCacheArt(game, bare, 'cover');
  // 'cover' won, but it is not wide art, and the game does have wide art; so it keeps its place at
  // the end.
  assert.deepEqual(newsCandidates(game, bare), ['hero', 'header', 'cover']);
});

test('a flat picture is told from a real one', () => {
  // Four values to a pixel make 144 pixels, and index 574 is the blue of the last one. A
  // difference of 7 in that one value still passes as flat, while 10 does not, so the last pixel
  // must be looked at too.
  const pixels = (last: number) => Uint8ClampedArray.from({ length: 576 }, (_, at) => (at === 574 ? last : 100));
  assert.deepEqual([isOneColour(pixels(107)), isOneColour(pixels(110))], [true, false]);
});

test('a walk ends on the first good picture, on a portrait as the last resort, or hidden', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  // Makes 'dead-hero' known wide art of the game. That is why 'tall' is put aside for it in the
  // third case, but taken at once in the second, where 'wide' is just another address.
  pretend(art, { steamHeroUrl: () => 'dead-hero' });
  const cases: [urls: string[], options: object, end: string, failed: string[]][] = [
    [['dead', 'tiny', 'hang', 'wide'], {}, 'wide', ['dead', 'tiny', 'hang']],
    [['tall', 'wide'], {}, 'tall', []],
    [['tall', 'dead-hero'], {}, 'tall', ['tall', 'dead-hero']],
    [['tall', 'dead-hero'], { wideOnly: true }, 'none', ['tall', 'dead-hero']],
    [['hang1', 'hang2', 'wide'], { budgetMs: 4000 }, 'none', ['hang1']],
  ];
  // In the last case 'hang1' is given up after 3 seconds, and the budget of 4 runs out while
  // 'hang2' is still awaited. 'hang2' is therefore not reported as failed, and 'wide' is not
  // reached.
  for (const [urls, options, end, failed] of cases) {
    const image = Object.assign(pretendImage(), { src: urls[0] ?? '' });
    const seen = { ends: [] as string[], failed: [] as string[] };
    wireNewsImg(image, urls, url => seen.ends.push(url), game, {
      ...options,
      onFail: () => seen.ends.push('none'),
      onCandidateFail: url => seen.failed.push(url),
    });
    await pass(t.mock.timers, 10_000);
    // `ends` must hold exactly one entry: a walk reports a winner or a failure, not both and not
    // twice.
    assert.deepEqual([seen, image.isHidden], [{ ends: [end], failed }, end === 'none'], urls.join());
  }
  assert.ok(diagLines().includes('[news] image candidate failed for Ice Survival: local image (timeout after 3s)'));
});

test('a new walk ends the old one on its element, and a lazy picture is asked for before it counts as late', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const image = Object.assign(pretendImage(), { src: 'hang1' });
  wireNewsImg(image, ['hang1', 'wide1'], null, game, { budgetMs: 1000 });
  Object.assign(image, { src: 'hang2', loading: 'lazy' });
  wireNewsImg(image, ['hang2', 'wide2'], null, game);
  await pass(t.mock.timers, 4000);
  // Four seconds are past both the old walk's budget of 1 second and the usual 3 for one picture.
  // The image still stands, so the old walk is over, and the lazy picture was switched to eager
  // and given more time instead of being failed.
  assert.deepEqual([image.src, image.loading], ['hang2', 'eager']);
  await pass(t.mock.timers, 4000);
  // 'wide1' is absent, so the first walk did not move on after the second had begun.
  assert.deepEqual([image.shown, image.isHidden], [['hang1', 'hang2', 'wide2'], false]);
});
