// The video site's embedded player refuses to play unless its request names a real web site.
// The dashboard comes from a loopback address, so its requests name the maker's own site instead.
import { BUILD, SERVICES } from '../../common/services.ts';
import { messageOf } from '../../common/words.ts';
import type { Platform } from '../../platform/platform.ts';

const LOOPBACK = /^https?:\/\/(127\.0\.0\.1|localhost|\[::1\])([:/]|$)/i;

export function withEmbedReferer(headers: Record<string, string>): Record<string, string> {
  const name = Object.keys(headers).find(key => key.toLowerCase() === 'referer');
  const referer = (name && headers[name]) ?? '';
  if (referer && !LOOPBACK.test(referer)) return headers;
  const { [name ?? '']: _, ...others } = headers;
  return { ...others, Referer: new URL(BUILD.EMBED_REFERER_ORIGIN).href };
}

/** Once, before the main window exists. */
export async function setupYouTubeEmbedReferer({ web }: Platform): Promise<void> {
  const patterns = [SERVICES.youtube, SERVICES.youtubeNoCookie].map(site => `*://${new URL(site).host}/embed/*`);
  try {
    await web.rewriteHeaders(patterns, withEmbedReferer);
    console.log('[brisvalegamehub] YouTube embed referer hook on');
  } catch (error) {
    console.warn(`[brisvalegamehub] YouTube embed referer hook unavailable: ${messageOf(error)}`);
  }
}
