// Plays a full song, and falls back to a preview with a note when it will not start. The owner's pick is never replaced.
import { musicDiag } from '../../core/diag.ts';
import type { Previews } from './previews.ts';
import type { SongPlayer } from './song-player.ts';
import type { Named, NowPlaying, Turn } from './turn.ts';
import type { Verdicts } from './verdicts.ts';

interface FullSong extends Named {
  id: string;
  origin: 'pick' | 'curated' | 'automatic';
  /** In seconds. */
  start?: number;
  end?: number;
}

interface FullSongParts extends NowPlaying, Previews {
  songPlayer: SongPlayer;
  verdicts: Verdicts;
}

/**
 * A segment needs both bounds, with the end after the start. A start of 0 counts, because the test
 * is against undefined; a start of 30 without an end, or with an end of 30, gives no segment.
 */
const segmentOf = ({ start, end }: FullSong) =>
  start !== undefined && end !== undefined && end > start ? { start, end } : undefined;

export type FullSongs = ReturnType<typeof createFullSongs>;

export function createFullSongs(parts: FullSongParts) {
  const { songPlayer, verdicts, renderMusicLine, setMusicNote, adopt, refreshTrack, scheduleItunes } = parts;

  async function fallBackToOwnPreview(turn: Turn, song: FullSong, reason: string) {
    const { game, signal } = turn;
    musicDiag(
      `pick failed to start for ${game.title} (${reason}) — falling back to the pick's own preview: "${song.trackName}"`,
    );
    setMusicNote(
      `Your picked song couldn't start as a full song in this app (${reason}), so its 30s preview is playing instead, looped with crossfades. Your pick stays saved.`,
    );
    const preview = await refreshTrack(turn, song);
    // The turn may have ended during the lookup. Without this check a late answer would adopt its
    // preview, or write its line and note, over the music of the next turn.
    if (signal.aborted) return;
    if (preview) return adopt(turn, preview);
    // Null draws the line as "No theme found"; leaving the track out would show "Finding theme…"
    // for good. The note below then replaces the earlier one, which spoke of a playing preview.
    renderMusicLine(game, null);
    setMusicNote(
      `Your picked song couldn't start in this app (${reason}), and no preview of it could be found. Your pick stays saved; nothing else was substituted for it.`,
    );
    musicDiag(`pick for ${game.title} could not start and has no preview; record left unchanged, nothing substituted`);
  }

  /** An automatic song keeps its place, unless the site will never play it: most often there is only no network. */
  function ytFallback(turn: Turn, song: FullSong, reason: string, isUnplayable: boolean) {
    const { game } = turn;
    if (song.origin === 'pick') return void fallBackToOwnPreview(turn, song, reason);
    if (song.origin === 'automatic') {
      // With its verdict gone, the game can be searched for again in a later turn; a kept verdict
      // makes `scheduleAutoYt` try the same song again.
      if (isUnplayable) verdicts.forget(game.key);
      musicDiag(
        `auto YouTube song failed to start for ${game.title} (${reason}) — falling back to the preview; auto verdict ${isUnplayable ? 'cleared' : 'kept'}`,
      );
    }
    const failure = `Full song couldn't start in this app (${reason})`;
    setMusicNote(`${failure}, playing the 30s preview instead, looped with crossfades.`);
    // Put on the turn before `scheduleItunes` gets it, because the note just shown already speaks
    // of a playing preview and would be wrong if none is found.
    turn.noteWithoutPreview = `${failure}, and no 30s preview is available for this game.`;
    scheduleItunes(turn);
  }

  function tryYtMusic(turn: Turn, song: FullSong) {
    const { id, origin, trackName } = song;
    // Drawn before the check for sound, so a turn that must stay silent still names its song.
    renderMusicLine(turn.game, song, origin === 'automatic' ? 'fullauto' : 'full');
    if (!turn.maySound) return;
    void songPlayer.startYtMusic({
      id,
      segment: segmentOf(song),
      playing: () => origin === 'pick' && musicDiag(`pick is playing for ${turn.game.title}: "${trackName}"`),
      failed: (reason, isUnplayable) => ytFallback(turn, song, reason, isUnplayable),
    });
  }

  return { tryYtMusic };
}
