// A game without a pick gets the first result of a search on the video site; without one, a preview.
import { MINUTE_MS } from '../../../common/units.ts';
import { musicDiag } from '../../core/diag.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import type { Clock } from '../clock.ts';
import { searchVideos } from '../video-search.ts';
import type { FullSongs } from './full-songs.ts';
import type { Previews } from './previews.ts';
import { musicSearchTerm } from './search.ts';
import { hasOwnerPick, type NowPlaying, SEARCH_SETTLE_MS, type Turn } from './turn.ts';
import type { Verdicts } from './verdicts.ts';

/** A search of a blocked site takes 20 s to fail, and each game would be silent for as long. */
const SEARCH_PAUSE_MS = 5 * MINUTE_MS;

interface AutoSongParts extends NowPlaying, Previews, FullSongs {
  clock: Clock;
  verdicts: Verdicts;
  /** The turn in which an answer for this game may still be heard. It need not be the one that asked. */
  turnFor(game: LibraryGame): Turn | null;
}

export function createAutoSong({
  clock,
  verdicts,
  turnFor,
  renderMusicLine,
  scheduleItunes,
  tryYtMusic,
}: AutoSongParts) {
  const musicAutoInFlight = new Set<string>();
  let pausedUntil = 0;

  /** Only an answer of the site is a verdict. */
  async function search({ key, title }: LibraryGame, term: string) {
    const { results, error } = await searchVideos(term);
    const first = results?.[0];
    if (first?.id && first.duration) {
      const { id, title: song = '', channel = '', duration } = first;
      verdicts.remember(key, { id, title: song, channel, duration });
      musicDiag(`auto-found via YouTube for ${title}: "${song || id}" by ${channel || 'YouTube'} (${duration})`);
    } else if (results) {
      verdicts.remember(key, { none: true });
      const why = first?.id ? ' (the top result has no duration; it looks like a live stream or premiere)' : '';
      musicDiag(`auto YouTube found nothing usable for ${title}${why}`);
    } else {
      pausedUntil = clock.now() + SEARCH_PAUSE_MS;
      musicDiag(`auto YouTube search failed for ${title}: ${error}`);
    }
  }

  function playMusicAutoVerdict(turn: Turn) {
    const verdict = verdicts.musicAutoVerdict(turn.game.key);
    if (verdict?.kind !== 'found') return scheduleItunes(turn);
    const { id, title, channel } = verdict;
    tryYtMusic(turn, { id, trackName: title || 'YouTube song', artistName: channel || 'YouTube', origin: 'automatic' });
  }

  async function searchAndPlay(game: LibraryGame, term: string) {
    musicAutoInFlight.add(game.key);
    await search(game, term).finally(() => musicAutoInFlight.delete(game.key));
    const turn = turnFor(game);
    if (!turn) return;
    if (hasOwnerPick(game)) turn.startOver();
    else playMusicAutoVerdict(turn);
  }

  function scheduleAutoYt(turn: Turn) {
    const { game, signal } = turn;
    const isPaused = clock.now() < pausedUntil;
    if (isPaused || verdicts.musicAutoVerdict(game.key)) return playMusicAutoVerdict(turn);
    renderMusicLine(game);
    if (!turn.maySound || musicAutoInFlight.has(game.key)) return;
    const term = musicSearchTerm(game);
    if (!term) return scheduleItunes(turn);
    clock.after(SEARCH_SETTLE_MS, () => searchAndPlay(game, term), signal);
  }

  function searchAgain() {
    pausedUntil = 0;
  }

  return { scheduleAutoYt, searchAgain };
}
