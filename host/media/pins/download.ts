// The pinned store's requests.
import { discardBody } from '../../../common/bodies.ts';
import { webUrlOf } from '../../../common/urls.ts';
import type { Clock, Fetch } from '../../../platform/platform.ts';
import { looksLikeHtmlDocument } from '../pictures.ts';
import { MEDIA_HEADERS, readBytes } from '../requests.ts';

const TIMEOUT_MS = 60_000;
const SECOND_TRY_AFTER_MS = 1500;

export class TooLarge extends Error {
  readonly size: number;

  constructor(size: number) {
    super(`too large (${size} bytes)`);
    this.size = size;
  }
}

class ServerTrouble extends Error {}

/** A failure with a cause is one of the connection. */
const mayPass = (error: unknown) => error instanceof ServerTrouble || (error as Error).cause !== undefined;

/** One lost request of many must not cost a whole trailer. */
export const withSecondTry = <Answer>(ask: () => Promise<Answer>, { sleep }: Clock) =>
  ask().catch(async error => {
    if (!mayPass(error)) throw error;
    await sleep(SECOND_TRY_AFTER_MS);
    return ask();
  });

/** What it answers is kept for good, so it refuses a block page that claims success. */
export async function fetchBytes(fetch: Fetch, url: string, cap: number): Promise<Buffer> {
  if (!webUrlOf(url)) throw new Error('not a web address');
  const response = await fetch(url, { headers: MEDIA_HEADERS, timeoutMs: TIMEOUT_MS });
  if (!response.ok) {
    discardBody(response);
    const isInTrouble = response.status === 429 || response.status >= 500;
    throw new (isInTrouble ? ServerTrouble : Error)(`http ${response.status}`);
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
