// What the host's store should hold for one pinned game, by the same decisions that Home and the players follow.
// A field that is left out is undecided, and the store keeps what it has; "" or null says that there is nothing.
import type { PinDescriptor, WantedMusic, WantedTrailer } from '../../../bridge/media.ts';
import { ART_SLOTS } from '../../../bridge/media.ts';
import { bakedTrack, MUSIC_FULL } from '../../core/stores/baked.ts';
import type { LibraryGame, MusicTrack } from '../../core/stores/model.ts';
import { ov } from '../../core/stores/overrides.ts';
import { steamIdOf, TRAILER_META, trailerSteamEntry, ytEntry } from '../../core/stores/trailers.ts';
import { players } from '../../players/api.ts';
import { artPaintUrl } from '../addresses.ts';
import { artAppidOf, artSlotOf } from '../mirror.ts';

/** By game key: the preview that the music player was last handed. */
export const lastPlayedPreview = new Map<string, MusicTrack>();

function wantedArt(game: LibraryGame): PinDescriptor['art'] {
  const wanted: PinDescriptor['art'] = {};
  for (const slot of ART_SLOTS) {
    const url = artPaintUrl(game, slot);
    if (url || artSlotOf(game, slot)?.settled) wanted[slot] = { url };
  }
  return wanted;
}

function wantedTrailer(game: LibraryGame): WantedTrailer | null | undefined {
  const source = players.ask.trailerSource(game);
  if (source === 'steam') {
    const [name = '', hls] = trailerSteamEntry(game) ?? [];
    const movieId = TRAILER_META[steamIdOf(game)]?.id ?? 0;
    return hls ? { source, movieId, name, hls } : undefined;
  }
  if (source === 'youtube') {
    const [id, name = ''] = ytEntry(game) ?? [];
    return id ? { source, id, name } : undefined;
  }
  return players.ask.trailerSteamSettled(game) ? null : undefined;
}

const PREVIEW = 'preview:';
export const previewFingerprint = (previewUrl: string) => PREVIEW + previewUrl;
export const previewUrlOf = (fingerprint: string) => fingerprint.slice(PREVIEW.length);

const asPreview = ({ trackName, artistName, previewUrl }: MusicTrack): WantedMusic => ({
  kind: 'preview',
  trackName: trackName || '',
  artistName: artistName || '',
  previewUrl,
  fingerprint: previewFingerprint(previewUrl),
});

const asVideo = (id: string, fingerprint: string): WantedMusic => ({ kind: 'yt', id, fingerprint });

/** In the order in which the music player chooses. */
function wantedMusic(game: LibraryGame): WantedMusic | null | undefined {
  const { musicYt, musicTrack } = ov(game);
  if (musicYt) return asVideo(musicYt, `pick:${musicYt}`);
  if (musicTrack?.previewUrl) return asPreview(musicTrack);
  const [curated] = MUSIC_FULL[game.key] ?? [];
  if (curated) return asVideo(curated, `curated:${curated}`);

  const verdict = players.ask.musicAutoVerdict(game.key);
  if (!verdict) return undefined;
  if (verdict.kind === 'found') return asVideo(verdict.id, `auto:${verdict.id}:${verdict.at || 0}`);
  const searched = players.ask.searchedPreview(game);
  const preview = lastPlayedPreview.get(game.key) ?? searched ?? bakedTrack(game);
  if (preview?.previewUrl) return asPreview(preview);
  return searched === null ? null : undefined;
}

export function pinDescriptorFor(game: LibraryGame): PinDescriptor {
  const trailer = wantedTrailer(game);
  const music = wantedMusic(game);
  return {
    key: game.key,
    appid: artAppidOf(game),
    title: game.title,
    art: wantedArt(game),
    ...(trailer !== undefined && { trailer }),
    ...(music !== undefined && { music }),
  };
}
