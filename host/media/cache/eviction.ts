// Keeps the cache under its size cap, and free of pictures that nothing uses any more.
import { textsOf } from '../../../common/records.ts';
import { SERVICES } from '../../../common/services.ts';
import { MIB } from '../../../common/units.ts';
import { TEMP_MARK } from '../store-file.ts';
import { type CacheDisk, type DiskOptions, fileFor, INDEX_FILE } from './disk.ts';

/** The full art of about 2,000 games. */
const MAX_TOTAL_BYTES = 1024 * MIB;
const STALE_TEMP_MS = 3_600_000;

interface Candidate {
  name: string;
  size: number;
  url?: string;
  usedAt: number;
}

/** News pictures and avatars belong to no game: they are pruned, never swept. */
const isGameArtUrl = (url: string) =>
  ['/steam/apps/', 'store_item_assets', SERVICES.sgdbDomain].some(mark => url.includes(mark));

const megabytes = (bytes: number) => Math.round(bytes / MIB);

export function createEviction(disk: CacheDisk, { dir, files, now, report }: DiskOptions) {
  let protectedUrls = new Set<string>();

  /** The folder is the truth about sizes, so an index that lost entries cannot let it outgrow the cap. */
  async function scan(): Promise<Candidate[]> {
    // Taken before the listing: a picture stored meanwhile must not count as gone.
    const unseen = new Map([...disk.index].map(([url, { f, a }]) => [f, { url, usedAt: a }]));
    const candidates: Candidate[] = [];
    for (const { name } of await files.list(dir)) {
      if (name === INDEX_FILE || name.startsWith(`${INDEX_FILE}.`)) continue;
      const info = await files.stat(disk.pathOf(name)).catch(() => null);
      if (info?.kind !== 'file') continue;
      if (name.includes(TEMP_MARK) && now() - info.modifiedMs > STALE_TEMP_MS) await disk.remove(name);
      else candidates.push({ name, size: info.size, usedAt: info.modifiedMs, ...unseen.get(name) });
      unseen.delete(name);
    }
    for (const { url } of unseen.values()) disk.forget(url);
    return candidates;
  }

  /** Least recently used first; the library's own pictures only when nothing else is left. */
  async function prune() {
    const candidates = await scan().catch(() => []);
    const rank = ({ url = '' }: Candidate) => Number(protectedUrls.has(url));
    const before = candidates.reduce((sum, { size }) => sum + size, 0);
    let total = before;
    let evicted = 0;
    for (const { name, size, url } of candidates.sort((a, b) => rank(a) - rank(b) || a.usedAt - b.usedAt)) {
      if (total <= MAX_TOTAL_BYTES) break;
      if (!(await disk.remove(name))) continue;
      if (url) disk.forget(url);
      total -= size;
      evicted++;
    }
    const fill = `${megabytes(total)} MB of ${megabytes(MAX_TOTAL_BYTES)} MB cap`;
    if (evicted) report(`store prune: evicted ${evicted} files (${megabytes(before - total)} MB); store now ${fill}`);
    disk.saveIndex();
  }

  async function deleteEntry(url: string) {
    const names = new Set([fileFor(url), disk.index.get(url)?.f ?? fileFor(url)]);
    disk.forget(url);
    for (const name of names) await disk.remove(name);
  }

  async function deleteUrls(urls: unknown): Promise<number> {
    let deleted = 0;
    for (const url of textsOf(urls)) {
      if (!disk.index.has(url) && !(await files.exists(disk.pathOf(fileFor(url))))) continue;
      await deleteEntry(url);
      deleted++;
    }
    if (deleted) disk.saveIndex();
    return deleted;
  }

  async function sweepOrphans(urls: unknown) {
    const referenced = new Set([...textsOf(urls), ...protectedUrls]);
    const counts = { deleted: 0, kept: 0 };
    for (const url of [...disk.index.keys()]) {
      const isOrphan = isGameArtUrl(url) && !referenced.has(url) && !disk.touched.has(url);
      if (isOrphan) await deleteEntry(url);
      counts[isOrphan ? 'deleted' : 'kept']++;
    }
    if (counts.deleted) {
      disk.saveIndex();
      report(`store sweep: dropped ${counts.deleted} orphaned game-art files (${counts.kept} kept)`);
    }
    return counts;
  }

  function setProtected(urls: unknown) {
    protectedUrls = new Set(textsOf(urls));
  }

  return { prune, setProtected, deleteUrls, sweepOrphans };
}
