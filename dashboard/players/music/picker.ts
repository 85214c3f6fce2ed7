// Chooses a game's theme among the songs that a search found. No theme is better than a loose match.
import { normName } from '../../../common/names.ts';
import type { MusicTrack } from '../../core/stores/model.ts';

export type MusicSearchResult = Partial<MusicTrack & { collectionName: string }>;

export interface ThemePickDetail {
  track: MusicSearchResult | null;
  /** Null when the search itself failed. */
  pass: 'strict' | 'best-effort' | null;
  score: number | null;
  runnerUp: MusicSearchResult | null;
  runnerUpScore: number | null;
}

const PENALTY_WORDS = [
  'cover',
  'remix',
  'lofi',
  'piano',
  '8 bit',
  'metal version',
  'epic version',
  'karaoke',
  'tribute',
  'geek music',
];
const THEME_PHRASES = ['main theme', 'title theme', 'main title'];

/** Below this score the best-effort pass trusts its own scoring too little, and ranks by a plainer one. */
const BEST_EFFORT_BAR = 25;

export const musicNorm = (value: unknown) => normName(String(value ?? ''));

/** A result with its names normalised. */
interface Song {
  result: MusicSearchResult;
  track: string;
  album: string;
  artist: string;
}

const playableSongs = (results: MusicSearchResult[]): Song[] =>
  results
    .filter(result => result.previewUrl)
    .map(result => ({
      result,
      track: musicNorm(result.trackName),
      album: musicNorm(result.collectionName),
      artist: musicNorm(result.artistName),
    }));

const hasAny = (text: string, phrases: string[]) => phrases.some(phrase => text.includes(phrase));
const points = (worth: number, isEarned: boolean) => (isEarned ? worth : 0);

/** What counts the same in both passes. */
const sharedScore = ({ track, album, artist }: Song) =>
  points(10, track.includes('overture')) -
  45 * PENALTY_WORDS.filter(word => [track, album, artist].some(name => name.includes(word))).length;

/** Among equal scores the service's order decides, after `tieBreak`. */
function rank(
  pass: ThemePickDetail['pass'],
  songs: Song[],
  scoreOf: (song: Song) => number,
  tieBreak = (_: Song) => 0,
) {
  const [first, second] = songs.toSorted((a, b) => scoreOf(b) - scoreOf(a) || tieBreak(b) - tieBreak(a));
  return {
    track: first?.result ?? null,
    pass,
    score: first ? scoreOf(first) : null,
    runnerUp: second?.result ?? null,
    runnerUpScore: second ? scoreOf(second) : null,
  };
}

/** Takes only what is clearly from this game's soundtrack. */
function pickStrictly(songs: Song[], title: string): ThemePickDetail {
  const isFranchise = ({ album, artist }: Song) => album.includes(title) || artist.includes(title);
  const isSoundtrack = ({ album }: Song) => hasAny(album, ['soundtrack', 'original score']) || album === title;
  const isEligible = (song: Song) => title && isSoundtrack(song) && (isFranchise(song) || song.track.includes(title));
  const scoreOf = (song: Song) =>
    (song.track === title ? points(100, isFranchise(song)) : points(60, song.track.includes(title))) +
    points(50, hasAny(song.track, THEME_PHRASES)) +
    points(15, hasAny(song.album, ['original soundtrack', 'original score'])) +
    sharedScore(song);
  return rank('strict', songs.filter(isEligible), scoreOf, song => Number(isFranchise(song)));
}

/** Whether the song carries enough whole words of the title: all of one or two, else half. */
function musicTokenAnchored({ track, album, artist }: Song, title: string): boolean {
  const wanted = title.split(' ').filter(Boolean);
  const carried = new Set(`${track} ${album} ${artist}`.split(' '));
  const needed = wanted.length <= 2 ? wanted.length : Math.ceil(wanted.length / 2);
  return needed > 0 && wanted.filter(word => carried.has(word)).length >= needed;
}

function bestEffortScore(song: Song): number {
  const { track, album } = song;
  const isOriginal = album.includes('original') && hasAny(album, ['soundtrack', 'score']);
  return (
    (isOriginal ? 50 : points(25, album.includes('soundtrack'))) +
    (track.includes('main theme') ? 30 : points(12, track.includes('theme'))) +
    sharedScore(song)
  );
}

const plainScore = ({ track, album }: Song) =>
  points(10, track.includes('theme')) + points(8, album.includes('soundtrack'));

function pickThemeBestEffortDetailed(songs: Song[], title: string): ThemePickDetail {
  const anchored = songs.filter(song => musicTokenAnchored(song, title));
  const pick = rank('best-effort', anchored, bestEffortScore);
  return (pick.score ?? 0) >= BEST_EFFORT_BAR ? pick : rank('best-effort', anchored, plainScore);
}

export function pickThemeDetailed(results: MusicSearchResult[], gameTitle: string): ThemePickDetail {
  const [songs, title] = [playableSongs(results), musicNorm(gameTitle)];
  const strict = pickStrictly(songs, title);
  return strict.track ? strict : pickThemeBestEffortDetailed(songs, title);
}

/** The first result that is the wanted song by the wanted artist; without an artist the name alone decides. */
export function pickSameSong(results: MusicSearchResult[], wanted: MusicSearchResult): MusicSearchResult | null {
  const [track, artist] = [musicNorm(wanted.trackName), musicNorm(wanted.artistName)];
  const isSame = (song: Song) => song.track === track && (!artist || song.artist === artist);
  return playableSongs(results).find(isSame)?.result ?? null;
}
