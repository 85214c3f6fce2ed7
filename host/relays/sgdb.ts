// Asks the SteamGridDB service with the key that the page passes per call. The key leaves
// in the request's header only.
import type { Answer } from '../../bridge/contract.ts';
import { readJson } from '../../common/bodies.ts';
import { trimmed, valueAt } from '../../common/records.ts';
import { SERVICES } from '../../common/services.ts';
import { isSendableKey, sgdbRefusal } from '../../common/sgdb.ts';
import { counted, diagReason, messageOf } from '../../common/words.ts';
import type { HostParts } from '../parts.ts';
import { YT_SEARCH_UA } from '../web.ts';

/** What the log says about a refusal. */
const NOTES: Record<string, string> = { badkey: ' (key rejected)', notfound: ' (not found)' };

function resultCount(body: unknown): string {
  const data = valueAt(body, 'data');
  return Array.isArray(data) ? ` (${counted(data.length, 'result')})` : '';
}

export const createSgdbRelay = ({ platform, mainDiag }: Pick<HostParts, 'platform' | 'mainDiag'>) => ({
  async sgdbApi(asked: { path: string; key: string }): Promise<Answer<{ body: unknown }>> {
    const path = String(asked.path ?? '');
    const key = trimmed(asked.key);
    const failed = (reason: string, error: string) => {
      mainDiag('sgdb', `api ${path} -> failed: ${reason}`);
      return { ok: false, error } as const;
    };
    if (!path.startsWith('/')) return failed('bad path', 'Bad SGDB path.');
    if (!key) return failed('no key saved', 'No SteamGridDB key saved.');
    if (!isSendableKey(key)) return failed('no key looks like this', 'badkey');
    try {
      const response = await platform.web.fetch(`${SERVICES.sgdb}/api/v2${path}`, {
        headers: { 'User-Agent': YT_SEARCH_UA, Accept: 'application/json', Authorization: `Bearer ${key}` },
        timeoutMs: 20_000,
      });
      if (!response.ok) {
        const code = sgdbRefusal(response.status);
        return failed(`http ${response.status}${NOTES[code] ?? ''}`, code);
      }
      const body = await readJson(response);
      mainDiag('sgdb', `api ${path} -> ok${resultCount(body)}`);
      return { ok: true, body };
    } catch (error) {
      return failed(diagReason(error), messageOf(error));
    }
  },
});
