// The search terms of a game's music, and the search for 30-second previews at iTunes.
import { recordsIn, valueAt } from '../../../common/records.ts';
import { SERVICES } from '../../../common/services.ts';
import { MUSIC_TERMS } from '../../core/stores/baked.ts';
import type { LibraryGame, MusicTrack } from '../../core/stores/model.ts';
import { type MusicSearchResult, pickSameSong, pickThemeDetailed, type ThemePickDetail } from './picker.ts';

const termOf = ({ key, title }: LibraryGame, ending: string) =>
  MUSIC_TERMS[key] || (title ? `${title} ${ending}` : null);

export const musicItunesTerm = (game: LibraryGame) => termOf(game, 'soundtrack');

/** For the video site. */
export const musicSearchTerm = (game: LibraryGame) => termOf(game, 'Game Main Menu Theme Music');

export const trackOf = (result: MusicSearchResult | null): MusicTrack | null =>
  result && {
    trackName: result.trackName ?? '',
    artistName: result.artistName ?? '',
    previewUrl: result.previewUrl ?? '',
  };

/** Rejects when the search failed, as it does after about 20 in a minute. */
async function fetchMusicSearch(term: string): Promise<MusicSearchResult[]> {
  const query = `term=${encodeURIComponent(term)}&media=music&entity=song&limit=25`;
  const response = await fetch(`${SERVICES.itunes}/search?${query}`);
  const results = valueAt(await response.json(), 'results');
  if (!results && !response.ok) throw new Error(`http ${response.status}`);
  return recordsIn(results);
}

/** Never rejects. */
export const fetchMusicPick = (term: string, title: string): Promise<ThemePickDetail> =>
  fetchMusicSearch(term).then(
    results => pickThemeDetailed(results, title),
    () => ({ track: null, pass: null, score: null, runnerUp: null, runnerUpScore: null }),
  );

/** A current address for the same song; undefined when the search failed. Never rejects. */
export async function refreshSameTrack(track: MusicSearchResult): Promise<MusicTrack | null | undefined> {
  const term = `${track.trackName ?? ''} ${track.artistName ?? ''}`.trim();
  if (!term) return null;
  const results = await fetchMusicSearch(term).catch(() => undefined);
  return results && trackOf(pickSameSong(results, track));
}
