// Asks the SteamGridDB service with the key that the page passes per call. The key leaves
// in the request's header only.
import type { Answer } from '../../bridge/contract.ts';
import { SERVICES } from '../../common/services.ts';
import { diagReason, messageOf } from '../../common/words.ts';
import type { HostParts } from '../parts.ts';
import { readJson, YT_SEARCH_UA } from '../web.ts';

/** What the page branches on, and what the log says about it. */
const REFUSALS: Record<number, { code: string; note: string }> = {
  401: { code: 'badkey', note: ' (key rejected)' },
  403: { code: 'badkey', note: ' (key rejected)' },
  404: { code: 'notfound', note: ' (not found)' },
};

function resultCount(body: unknown): string {
  const data = (body as { data?: unknown } | null)?.data;
  return Array.isArray(data) ? ` (${data.length} ${data.length === 1 ? 'result' : 'results'})` : '';
}

export const createSgdbRelay = ({ platform, mainDiag }: Pick<HostParts, 'platform' | 'mainDiag'>) => ({
  async sgdbApi(asked: { path: string; key: string }): Promise<Answer<{ body: unknown }>> {
    const path = String(asked.path ?? '');
    const key = String(asked.key ?? '').trim();
    const failed = (reason: string, error: string) => {
      mainDiag('sgdb', `api ${path} -> failed: ${reason}`);
      return { ok: false, error } as const;
    };
    if (!path.startsWith('/')) return failed('bad path', 'Bad SGDB path.');
    if (!key) return failed('no key saved', 'No SteamGridDB key saved.');
    // The client refuses such a header with a message that quotes the key.
    if (/[^\x21-\x7e]/.test(key)) return failed('no key looks like this', 'badkey');
    try {
      const response = await platform.web.fetch(`${SERVICES.sgdb}/api/v2${path}`, {
        headers: { 'User-Agent': YT_SEARCH_UA, Accept: 'application/json', Authorization: `Bearer ${key}` },
        timeoutMs: 20_000,
      });
      if (!response.ok) {
        const { code, note } = REFUSALS[response.status] ?? { code: `http${response.status}`, note: '' };
        return failed(`http ${response.status}${note}`, code);
      }
      const body = await readJson(response);
      mainDiag('sgdb', `api ${path} -> ok${resultCount(body)}`);
      return { ok: true, body };
    } catch (error) {
      return failed(diagReason(error), messageOf(error));
    }
  },
});
