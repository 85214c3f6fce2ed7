// The pinned store's requests.
import { discardBody } from '../../../common/bodies.ts';
import { webUrlOf } from '../../../common/urls.ts';
import type { Fetch } from '../../../platform/platform.ts';
import { looksLikeHtmlDocument } from '../pictures.ts';
import { MEDIA_HEADERS, readBytes } from '../requests.ts';

const TIMEOUT_MS = 60_000;

export class TooLarge extends Error {
  readonly size: number;

  constructor(size: number) {
    super(`too large (${size} bytes)`);
    this.size = size;
  }
}

/** What it answers is kept for good, so it refuses a block page that claims success. */
export async function fetchBytes(fetch: Fetch, url: string, cap: number): Promise<Buffer> {
  if (!webUrlOf(url)) throw new Error('not a web address');
  const response = await fetch(url, { headers: MEDIA_HEADERS, timeoutMs: TIMEOUT_MS });
  if (!response.ok) {
    discardBody(response);
    throw new Error(`http ${response.status}`);
  }
  const declaredSize = Number(response.headers.get('content-length'));
  if (declaredSize > cap) {
    discardBody(response);
    throw new TooLarge(declaredSize);
  }
  const { bytes, size } = await readBytes(response, cap);
  if (!bytes) throw new TooLarge(size);
  if (!size) throw new Error('empty body');
  if (looksLikeHtmlDocument(bytes)) throw new Error('a web page came in place of the file');
  return bytes;
}
