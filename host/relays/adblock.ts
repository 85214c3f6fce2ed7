// Keeps advertising and tracking hosts out of the wikis, guides and articles that the shop browser shows.
// Storefronts and sign-in pages see an untouched network. Whatever goes wrong here lets the request through.
import { SHOP_PARTITION } from '../../bridge/host.ts';
import { ADBLOCK_PAGE_ALLOW } from '../../common/services.ts';
import { hostOf, isInDomain } from '../../common/urls.ts';
import { joinPath } from '../../platform/paths.ts';
import type { FilteredRequest, Platform } from '../../platform/platform.ts';

const FLUSH_MS = 4000;

/** One host a line; `#` begins a comment. */
export const readHostList = (text: string) =>
  new Set(
    text
      .split('\n')
      .map(line => line.trim().toLowerCase())
      .filter(line => line && !line.startsWith('#')),
  );

/** A listed host stands for its subdomains too. */
function isListed(hosts: Set<string>, host: string): boolean {
  const labels = host.split('.');
  return labels.some((_, first) => hosts.has(labels.slice(first).join('.')));
}

/** The last two labels: close enough to tell a site's own hosts from foreign ones. */
const siteOf = (host: string) => host.split('.').slice(-2).join('.');

type Verdict = 'untouched' | 'allowed' | 'blocked';

export function judge(hosts: Set<string>, { url, isPage, pageUrl }: FilteredRequest): Verdict {
  if (isPage || !url.startsWith('http')) return 'untouched';
  const pageHost = hostOf(pageUrl);
  if (!pageHost || ADBLOCK_PAGE_ALLOW.some(domain => isInDomain(pageHost, domain))) return 'untouched';
  const host = hostOf(url);
  return siteOf(host) !== siteOf(pageHost) && isListed(hosts, host) ? 'blocked' : 'allowed';
}

/** This run's counts, written now and then for whoever looks into the data folder. */
function createStats({ app, clock, files }: Platform) {
  const stats = { blocked: 0, allowed: 0, hosts: {} as Record<string, number> };
  let isFlushDue = false;

  async function flushLater() {
    if (isFlushDue) return;
    isFlushDue = true;
    await clock.sleep(FLUSH_MS);
    isFlushDue = false;
    await files.write(joinPath(app.profileDir(), 'adblock-stats.json'), JSON.stringify(stats));
  }

  return (verdict: 'allowed' | 'blocked', url: string) => {
    stats[verdict] += 1;
    const host = hostOf(url);
    if (verdict === 'blocked') stats.hosts[host] = (stats.hosts[host] ?? 0) + 1;
    flushLater().catch(() => {});
  };
}

/** Once, when the hub starts. */
export function setupAdblock(platform: Platform): void {
  let hosts: Set<string>;
  try {
    hosts = readHostList(platform.appFiles.readText('app/adblock-domains.txt'));
  } catch {
    return;
  }
  if (hosts.size === 0) return;
  const count = createStats(platform);
  platform.web.filterRequests(SHOP_PARTITION, request => {
    const verdict = judge(hosts, request);
    if (verdict !== 'untouched') count(verdict, request.url);
    return verdict !== 'blocked';
  });
  console.log(`[adblock] content-page blocking on (${SHOP_PARTITION}), ${hosts.size} hosts listed`);
}
