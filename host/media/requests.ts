// What the requests of the media services have in common.
import { YT_SEARCH_UA } from '../web.ts';

export const MEDIA_HEADERS = { 'User-Agent': YT_SEARCH_UA };

/** The body and its size. Past `limit` it is only counted, so an endless answer cannot fill the memory. */
export async function readBytes(response: Response, limit: number): Promise<{ bytes: Buffer | null; size: number }> {
  const parts: Uint8Array[] = [];
  let size = 0;
  for await (const part of response.body ?? []) {
    size += part.length;
    if (size <= limit) parts.push(part);
  }
  return { bytes: size > limit ? null : Buffer.concat(parts), size };
}
