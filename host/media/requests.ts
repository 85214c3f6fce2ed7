// What the requests of the media services have in common.

export const UA =
  'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/126.0 Safari/537.36';

export const MEDIA_HEADERS = { 'User-Agent': UA };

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
