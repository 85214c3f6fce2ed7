// Advertising and tracking hosts. Each answers at once, so a test sees whether it was reached.
import type { Service } from '../answers.ts';

/**
 * Each entry also covers the hosts below it.
 */
export const AD_HOSTS = [
  'doubleclick.net',
  'googlesyndication.com',
  'google-analytics.com',
  'taboola.com',
  'hotjar.com',
];

const BANNER =
  '<svg xmlns="http://www.w3.org/2000/svg" width="728" height="90"><rect width="728" height="90" fill="#d43c2f"/><text x="364" y="55" font-family="sans-serif" font-size="30" fill="#fff" text-anchor="middle">You are the 1,000,000th visitor!</text></svg>';

export const ads: Service = {
  hosts: AD_HOSTS,
  cors: true,
  answer({ url }) {
    if (url.pathname.endsWith('.js')) {
      // `||=` keeps the list that an earlier script began, so a page can tell from
      // `window.trackers` which hosts ran there.
      return {
        headers: { 'Content-Type': 'text/javascript' },
        body: `(window.trackers ||= []).push(${JSON.stringify(url.hostname)});`,
      };
    }
    // Any other path gets the banner, so these hosts never answer "not found".
    return { headers: { 'Content-Type': 'image/svg+xml' }, body: BANNER };
  },
};
