// Searches the video site through its public results page, so that no API key is needed.
import type { Answer } from '../../bridge/contract.ts';
import type { FoundVideo } from '../../bridge/host.ts';
import { readText } from '../../common/bodies.ts';
import { trimmed } from '../../common/records.ts';
import { SERVICES } from '../../common/services.ts';
import { messageOf } from '../../common/words.ts';
import type { HostParts } from '../parts.ts';
import { READER_HEADERS } from '../web.ts';

const PAGE_LIMIT = 12_000_000;
const COLLECTED = 10;
/**
 * In Europe the site answers nothing before its visitors have chosen about cookies: we want none of them.
 * Where it does not believe the cookie, it believes `ucbcb` in the address.
 */
const HEADERS = { ...READER_HEADERS, Cookie: 'SOCS=CAE=' };
const SHOWN = 8;

interface VideoRecord {
  videoId?: string;
  title?: unknown;
  ownerText?: unknown;
  longBylineText?: unknown;
  shortBylineText?: unknown;
  lengthText?: unknown;
}

/** The JSON text of the page's embedded data object: from its first brace to the one that closes it. */
function ytExtractInitialData(page: string): string | null {
  const marker = page.indexOf('ytInitialData');
  const start = marker < 0 ? -1 : page.indexOf('{', marker);
  if (start < 0) return null;
  let depth = 0;
  let quoted = false;
  for (let at = start; at < page.length; at++) {
    const letter = page[at];
    if (quoted) {
      if (letter === '\\') at++;
      else if (letter === '"') quoted = false;
    } else if (letter === '"') quoted = true;
    else if (letter === '{') depth++;
    else if (letter === '}' && --depth === 0) return page.slice(start, at + 1);
  }
  return null;
}

/** Adds the video records below `value` to `videos`, in page order, until it holds `limit`. */
function ytCollectVideos(value: unknown, videos: VideoRecord[], limit: number): void {
  if (videos.length >= limit || typeof value !== 'object' || value === null) return;
  if ('videoRenderer' in value) {
    videos.push((value.videoRenderer ?? {}) as VideoRecord);
    return;
  }
  for (const inner of Object.values(value)) ytCollectVideos(inner, videos, limit);
}

/** The site writes a text plainly, as `simpleText`, or cut into `runs`. */
function ytRunsText(item: unknown): string {
  if (typeof item === 'string') return item;
  const { simpleText, runs } = (item ?? {}) as { simpleText?: unknown; runs?: unknown };
  if (typeof simpleText === 'string') return simpleText;
  return Array.isArray(runs) ? runs.map(run => (typeof run?.text === 'string' ? run.text : '')).join('') : '';
}

function foundVideos(data: unknown): FoundVideo[] {
  const videos: VideoRecord[] = [];
  ytCollectVideos(data, videos, COLLECTED);
  const found = new Map<string, FoundVideo>();
  for (const video of videos) {
    const id = video.videoId;
    if (typeof id !== 'string' || !id || found.has(id)) continue;
    found.set(id, {
      id,
      title: ytRunsText(video.title) || 'Untitled video',
      channel: ytRunsText(video.ownerText) || ytRunsText(video.longBylineText) || ytRunsText(video.shortBylineText),
      duration: ytRunsText(video.lengthText),
      thumb: `${SERVICES.youtubeThumbs}/vi/${encodeURIComponent(id)}/mqdefault.jpg`,
    });
  }
  return [...found.values()].slice(0, SHOWN);
}

const failed = (error: string) => ({ ok: false, error }) as const;

export const createVideoSearch = ({ platform }: Pick<HostParts, 'platform'>) => ({
  async searchYouTube(query: string): Promise<Answer<{ results: FoundVideo[] }>> {
    const wanted = trimmed(query);
    if (!wanted) return failed('Type a search first.');
    if (wanted.length > 200) return failed('That search is too long.');
    try {
      const address = `${SERVICES.youtube}/results?search_query=${encodeURIComponent(wanted)}&ucbcb=1`;
      const response = await platform.web.fetch(address, { headers: HEADERS, timeoutMs: 20_000 });
      if (!response.ok) return failed(`YouTube returned ${response.status} — try again in a moment.`);

      const embedded = ytExtractInitialData(await readText(response, PAGE_LIMIT));
      if (!embedded) {
        return failed(
          'YouTube did not return search results (it may have asked for a sign-in or a cookie check). You can still paste a video link below.',
        );
      }
      let data: unknown;
      try {
        data = JSON.parse(embedded);
      } catch {
        return failed('YouTube changed its page format — paste a video link below instead.');
      }
      const results = foundVideos(data);
      if (results.length) return { ok: true, results };
      return failed('No videos found for that search — try different words, or paste a video link below.');
    } catch (error) {
      return failed(`YouTube search failed (${messageOf(error)}) — check the connection, or paste a video link below.`);
    }
  },
});
