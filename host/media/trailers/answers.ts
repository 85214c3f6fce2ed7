// Reads a game's trailer out of Steam's two kinds of answer. Null is an answer without one;
// undefined is an answer that says nothing either way.
import type { SteamMovie } from '../../../bridge/media.ts';
import { fieldsOf, itemsOf, textOf } from '../../../common/records.ts';
import { SERVICES } from '../../../common/services.ts';
import { movieOf } from './entries.ts';

/**
 * An override that is set but empty falls back to the service's address too, because of `||`.
 */
const VIDEO_BASE = process.env.ZOLVARIN_TRAILER_VIDEO_BASE || `${SERVICES.steamTrailers}/store_trailers/`;

export type Finding = SteamMovie | null | undefined;

function movieOfTrailer({
  trailer_name,
  trailer_base_id,
  trailer_url_format,
  adaptive_trailers,
}: Record<string, unknown>) {
  // Keeps the query of the format address from its question mark on: "a/b?t=17" gives "?t=17", and
  // an address without one gives "".
  const token = /\?.*/.exec(textOf(trailer_url_format))?.[0] ?? '';
  const renditions = itemsOf(adaptive_trailers).map(fieldsOf);
  const [hls, dash] = ['hls_h264', 'dash_h264'].map(wanted => {
    const path = textOf(renditions.find(({ encoding }) => encoding === wanted)?.cdn_path);
    // A rendition without a path stays "", since a base address with nothing behind it would pass
    // for something playable.
    return path && VIDEO_BASE + path + token;
  });
  return movieOf({ name: trailer_name, id: trailer_base_id, hls, dash });
}

export function readStoreItem(item: Record<string, unknown> | undefined): Finding {
  if (!item) return undefined;
  const { highlights, other_trailers } = fieldsOf(item.trailers);
  const trailers = [...itemsOf(highlights), ...itemsOf(other_trailers)].map(fieldsOf);
  // An empty list proves that there is no trailer. Trailers of which none can be played prove
  // nothing, so they give undefined and not null.
  return trailers.length ? (trailers.map(movieOfTrailer).find(Boolean) ?? undefined) : null;
}

export function readAppdetails(entry: unknown): Finding {
  const { success, data } = fieldsOf(entry);
  const { movies } = fieldsOf(data);
  // Without a list of movies the answer says nothing. An empty list goes on, and `movieOf` turns
  // it into null for want of an address.
  if (success !== true || !Array.isArray(movies)) return undefined;
  const { name, id, hls_h264, dash_h264 } = fieldsOf(movies[0]);
  return movieOf({ name, id, hls: hls_h264, dash: dash_h264 });
}
