// Searches the video site through the host.
import type { FoundVideo } from '../../bridge/host.ts';
import { askHost } from '../core/desktop.ts';
import { missedNetwork } from '../core/network.ts';

/** Never rejects. An empty list is the site's answer; without a list the search has failed. */
export async function searchVideos(query: string): Promise<{ results?: FoundVideo[]; error?: string }> {
  const answer = await askHost('searchYouTube', query);
  if (answer?.ok) return { results: answer.results ?? [] };
  const error = answer?.error || 'unknown error';
  if (/no videos found/i.test(error)) return { results: [] };
  missedNetwork();
  return { error };
}
