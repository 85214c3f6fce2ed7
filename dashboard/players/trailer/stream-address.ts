// Where a game's Steam trailer is read from: this PC, when the stored copy is of exactly that film, else Steam.
import { art, pinAssetUrl } from '../../art/api.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { steamIdOf, TRAILER_META } from '../../core/stores/trailers.ts';
import { trailerDiag } from './log.ts';

/** Logs its choice. The address is "" for a trailer that Steam offers as DASH only, which is never played. */
export function chooseStream(game: LibraryGame, name: string, hls: string) {
  const { id = 0, dash = '' } = TRAILER_META[steamIdOf(game)] ?? {};
  const held = art.ask.pinEntry(game)?.trailer;
  const isLocal = Boolean(
    held?.complete && held.source === 'steam' && held.hls === hls && String(held.movieId || 0) === String(id),
  );
  const address = isLocal ? pinAssetUrl(game, 'trailer.m3u8') : hls;

  if (isLocal) trailerDiag(`Steam trailer for ${game.title} plays from the pinned store (local playlist)`);
  const rendition = address ? `hls_h264, ${address}` : `NO HLS rendition${dash ? ' (dash_h264 only)' : ''}`;
  trailerDiag(`Steam trailer for ${game.title}: "${name}"${id ? ` (movie ${id})` : ''}, ${rendition}`);
  return { address, isLocal };
}
