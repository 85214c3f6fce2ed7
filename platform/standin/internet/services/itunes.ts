// The iTunes search for songs, and the server of their previews: three short tunes stand in for all of them.
import { artFile, GAMES, type MadeUpGame } from '../../catalog.ts';
import { type Answer, media, type Service, type Visit } from '../answers.ts';
import { isOneTooMany } from '../limits.ts';

/**
 * Finds made-up songs for a search term and plays a tune for each preview address it handed out. A
 * search turns the whole catalogue into songs, four to a game, and keeps those that contain every
 * word asked for. The number in a song's previewUrl later picks the tune, so both halves must
 * agree on the form of that address.
 */
const PREVIEW_HOST = 'audio-ssl.itunes.apple.com';
const SEARCH_LIMIT = { requests: 20, withinMs: 60_000 };
const TUNES = 3;
const COMPOSERS = ['Dao Merrin', 'Ilse Varnholt', 'The Tallow Quartet', 'Oren Pike'];

/**
 * Makes the empty list of search times; it is handed to remembered, so that the count lasts from
 * one visit to the next.
 */
const searchedAt = (): number[] => [];

/** In the order of the real service, which likes to put somebody's cover version first. */
function songsOf({ appid, name, year }: MadeUpGame, index: number) {
  const [soundtrack, composer] = [`${name} (Original Soundtrack)`, COMPOSERS[index % COMPOSERS.length]];
  return [
    [`${name} (Piano Cover)`, 'Evenings at the Keys', 'Quiet Hands'],
    ['First Light', soundtrack, composer],
    ['Main Theme', soundtrack, composer],
    ['The Way Home', soundtrack, composer],
  ].map(([trackName, collectionName, artistName], number) => ({
    wrapperType: 'track',
    kind: 'song',
    trackId: appid * 10 + number,
    artistName,
    collectionName,
    trackName,
    previewUrl: `https://${PREVIEW_HOST}/itunes-assets/AudioPreview/mzaf_${appid * 10 + number}.plus.aac.p.m4a`,
    releaseDate: `${year}-03-01T08:00:00Z`,
    trackTimeMillis: 184_000,
    country: 'USA',
    primaryGenreName: 'Soundtrack',
  }));
}

/**
 * Splits at everything but a-z and 0-9, so brackets and dashes never become part of a word. Text
 * without such characters gives an empty list, not null.
 */
const wordsOf = (text: string): string[] => text.toLowerCase().match(/[a-z0-9]+/g) ?? [];

function search({ url: { searchParams }, remembered }: Visit): Answer {
  if (isOneTooMany(remembered(searchedAt), SEARCH_LIMIT)) return { status: 403 };

  const wanted = wordsOf(searchParams.get('term') ?? '');
  const results = GAMES.flatMap(songsOf)
    .filter(song => {
      const words = wordsOf(`${song.trackName} ${song.collectionName} ${song.artistName} ${song.primaryGenreName}`);
      // The length check matters because every() is true for an empty list: a blank term would
      // otherwise match all songs. Whole words have to match. "Mossgiant soundtrack" finds the
      // piano cover too, since its genre supplies the second word.
      return wanted.length > 0 && wanted.every(word => words.includes(word));
    })
    .slice(0, Number(searchParams.get('limit') ?? 50));
  // Blank lines around JSON do no harm to a parser, but a reader that looks at the type or the
  // first character meets them here.
  return {
    headers: { 'Content-Type': 'text/javascript; charset=utf-8' },
    body: `\n\n\n${JSON.stringify({ resultCount: results.length, results })}\n\n\n`,
  };
}

export const itunes: Service = {
  hosts: ['itunes.apple.com'],
  cors: true,
  answer(visit) {
    const { hostname, pathname } = visit.url;
    if (hostname !== PREVIEW_HOST) return pathname === '/search' ? search(visit) : null;
    // The remainder by TUNES picks the file: tracks 91000700 to 91000703 get theme-2, theme-0,
    // theme-1 and theme-2.
    const [, trackId] = /\/mzaf_(\d+)\.plus\.aac\.p\.m4a$/.exec(pathname) ?? [];
    return trackId ? media(artFile(`theme-${Number(trackId) % TUNES}.m4a`), 'm4a') : null;
  },
};
