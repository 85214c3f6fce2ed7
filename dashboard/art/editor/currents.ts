// The editor's "Current:" lines: which song and which trailer a game has now, and where they come from.
import { bakedTrack, MUSIC_FULL } from '../../core/stores/baked.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { ov } from '../../core/stores/overrides.ts';
import { trailerSteamEntry, ytEntry } from '../../core/stores/trailers.ts';
import { players } from '../../players/api.ts';

/** Without a name the line says that there is nothing. */
export type Current = [name: string, rest: string];

const by = (artist: string | undefined) => (artist ? ` — ${artist}` : '');

export function currentMusic(game: LibraryGame): Current {
  const { musicYt, musicYtName, musicTrack } = ov(game);
  if (musicYt) return [musicYtName || 'Custom song', ' — full song via YouTube (your pick).'];
  if (musicTrack) return [musicTrack.trackName, `${by(musicTrack.artistName)} (your pick, 30-second preview).`];
  const curated = MUSIC_FULL[game.key];
  if (curated) return [curated[1], `${by(curated[2])} (full song via YouTube).`];
  const found = players.ask.musicAutoVerdict(game.key);
  if (found?.kind === 'found') {
    return [found.title || 'YouTube song', `${by(found.channel)} (full song via YouTube, automatic default).`];
  }
  const shipped = bakedTrack(game);
  if (shipped) return [shipped.trackName, `${by(shipped.artistName)} (30-second preview, looped).`];
  return ['', 'no theme found for this game yet — pick one below.'];
}

export function currentTrailer(game: LibraryGame): Current {
  const { trailerYt, trailerName } = ov(game);
  if (trailerYt) return [trailerName || 'Custom trailer', ' — your YouTube pick.'];
  const [onSteam, onYouTube] = [trailerSteamEntry(game), ytEntry(game)];
  const fallback = onYouTube ? ', with YouTube as its fallback' : '';
  if (onSteam) return [onSteam[0] || 'Steam trailer', ` — newest trailer from Steam${fallback}.`];
  if (onYouTube) return [onYouTube[1], ' — via YouTube.'];
  return ['', 'no trailer set for this game.'];
}
