// Reads the invitations that the user has received out of the community site's page. It guesses nothing.
import { stripTags, withoutScripts } from '../session/pages.ts';

interface PendingRequest {
  steamid: string;
  name: string;
}

const PENDING_SECTION_PHRASES = {
  received: 'received invites|invitations received|received friend requests|friend requests received',
  sent: 'sent invites|invitations sent|sent friend requests|friend requests sent|search_results_sentinvites',
};
const HEADING = new RegExp(`(?<sent>${PENDING_SECTION_PHRASES.sent})|${PENDING_SECTION_PHRASES.received}`, 'gi');

const NAMES = /<a\b[\s\S]*?(?=<a\b|<\/a\b|<\/div\b|$)|="(?!search_results_sentinvites")[^"]*"/gi;

/** Names stand in links and attributes, and someone may be called "Sent invites". The rest keeps its place in the page. */
const withoutNames = (html: string) => html.replace(NAMES, name => ' '.repeat(name.length));

const looksLikeLoginPage = (html: string) =>
  /login_btn_signin|class=["'][^"']*login_btn|steamcommunity\.com\/login/i.test(html) &&
  !/ajaxgetfriendslist|blotter_day|invite_block/.test(html);

/** An invitation that the user sent offers a cancel instead. */
const blockHasAcceptIgnore = (block: string) =>
  /Friend(Accept|Ignore)|data-action\s*=\s*["']?(accept|ignore)|>\s*(accept|ignore)\s*</i.test(withoutScripts(block));

function nameIn(block: string): string {
  const [, named = ''] = /invite_block_name[^>]*>([\s\S]*?)<\/(?:a|div)>/i.exec(block) ?? [];
  const links = [...block.matchAll(/<a\b[^>]*>([\s\S]*?)<\/a>/gi)].map(([, content = '']) => content);
  return [named, ...links].map(stripTags).find(Boolean) ?? '';
}

/** Null when the page is not recognisably the one of pending invitations. */
export function parsePendingRequests(html: string): PendingRequest[] | null {
  if (!html || looksLikeLoginPage(html)) return null;
  const headings = [...withoutNames(html).matchAll(HEADING)];
  const starts = [...html.matchAll(/data-steamid="(\d+)"/g)];
  // Every page of Steam's names friends, also one that only reports an error.
  if (!starts.length) return headings.length || /pending/i.test(html) ? [] : null;

  const requests = new Map<string, PendingRequest>();
  for (const [place, { index, 1: steamid = '' }] of starts.entries()) {
    const block = html.slice(index, starts[place + 1]?.index);
    const isSent = headings.findLast(heading => heading.index < index)?.groups?.sent;
    if (isSent || requests.has(steamid) || !blockHasAcceptIgnore(block)) continue;
    requests.set(steamid, { steamid, name: nameIn(block) });
  }
  const isKnownShape = headings.length > 0 || /Friend(Accept|Ignore|Cancel)/i.test(html.slice(starts[0]?.index));
  return requests.size || isKnownShape ? [...requests.values()] : null;
}
