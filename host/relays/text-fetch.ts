// Reads any web page as text for the dashboard, which other sites would not answer.
import type { FetchedText } from '../../bridge/host.ts';
import { readText } from '../../common/bodies.ts';
import { BUILD } from '../../common/services.ts';
import { messageOf } from '../../common/words.ts';
import type { HostParts } from '../parts.ts';

const TEXT_LIMIT = 1_500_000;
/** Wikipedia gives a program that names its maker twenty times as many answers as one that poses as a browser. */
const HEADERS = { 'User-Agent': `Zolvarin (${BUILD.EMBED_REFERER_ORIGIN})`, 'Accept-Language': 'en-US,en;q=0.9' };

function webAddress(text: string): string | null {
  try {
    const { protocol, href } = new URL(text);
    return protocol === 'http:' || protocol === 'https:' ? href : null;
  } catch {
    return null;
  }
}

export const createTextFetch = ({ platform }: Pick<HostParts, 'platform'>) => ({
  async fetchText({ url: given = '' }: { url?: string }): Promise<FetchedText> {
    const failed = (error: string) => ({ ok: false, status: 0, url: given, text: '', error });
    const address = webAddress(String(given).trim());
    if (!address) return failed('Only http: and https: URLs can be fetched.');
    try {
      const response = await platform.web.fetch(address, { headers: HEADERS, timeoutMs: 30_000 });
      const text = await readText(response, TEXT_LIMIT);
      return { ok: response.ok, status: response.status, url: response.url || address, text };
    } catch (error) {
      return failed(messageOf(error));
    }
  },
});
