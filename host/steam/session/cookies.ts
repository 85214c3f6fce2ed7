// Presents Steam's cookies to one host as a browser would.
import { isInDomain } from '../../../common/urls.ts';

export function cookiePair(cookie: string): { name: string; value: string } | null {
  const [, name = '', value = ''] = /^([^=;]*)=([^;]*)/.exec(cookie) ?? [];
  return name.trim() ? { name: name.trim(), value: value.trim() } : null;
}

function belongsTo(cookie: string, host: string): boolean {
  const domain = [...cookie.matchAll(/;\s*domain\s*=\s*\.?([^;]*)/gi)].at(-1)?.[1]?.trim().toLowerCase();
  return !domain || isInDomain(host, domain);
}

/** By name; of several with one name, the first. */
export function cookiesForHost(cookies: readonly string[], host: string): Map<string, string> {
  const taken = new Map<string, string>();
  for (const cookie of cookies) {
    const pair = cookiePair(cookie);
    if (pair && !taken.has(pair.name) && belongsTo(cookie, host)) taken.set(pair.name, pair.value);
  }
  return taken;
}

export const cookieHeaderForHost = (cookies: readonly string[], host: string) =>
  [...cookiesForHost(cookies, host)].map(([name, value]) => `${name}=${value}`).join('; ');
