// What the picture cache adds to reading a file, with as many pictures in it as a large library has.
import { mkdtempSync, rmSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createArtCache } from '../../host/media/cache/cache.ts';
import { fileFor } from '../../host/media/cache/disk.ts';
import { createBlockingFiles, createFiles } from '../../platform/node/files.ts';
import { artFile } from '../../platform/standin/catalog.ts';

/**
 * The loops below write, serve and read this many files one at a time, and the pruning row quotes
 * the number.
 */
const PICTURES = 3000;

async function timeOf(read: () => Promise<unknown>) {
  const startedAt = performance.now();
  await read();
  return performance.now() - startedAt;
}

/**
 * Sorts the given array in place, which is harmless here because the order of the timings is not
 * used again. With 3000 timings it takes index 1500, the upper of the two middle ones; an empty
 * list gives 0.
 */
const median = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1] ?? 0;

export async function report(): Promise<[string, string][]> {
  const dir = mkdtempSync(join(tmpdir(), 'zolvarin-bench-'));
  try {
    const urls = Array.from({ length: PICTURES }, (_, at) => `https://cdn.steamstatic.com/steam/apps/${at}/cover.jpg`);
    const cover = artFile('ivo-cover.jpg') ?? '';
    for (const url of urls) await writeFile(join(dir, fileFor(url)), cover);
    // A cache miss gets a rejection instead of a download, so no network time can slip into the
    // figures.
    const fetchFn = () => Promise.reject(new Error('A stored picture was asked of the network.'));
    const cache = createArtCache({ dir, files: createFiles(), blockingFiles: createBlockingFiles(), fetchFn });

    // Both lists grow in the same turn of the loop, so a slow spell of the machine falls on cached
    // and plain reads alike, and their ratio stays steadier than either time.
    const [served, read]: [number[], number[]] = [[], []];
    for (const url of urls) {
      const file = join(dir, fileFor(url));
      served.push(await timeOf(() => cache.handle({ url, method: 'GET', headers: {}, destination: 'image' })));
      read.push(await timeOf(() => readFile(file)));
    }
    // Writes the index now, so that nothing is written once the folder is gone.
    const pruning = await timeOf(cache.prune);
    return [
      ['a cover from the picture cache', `${median(served).toFixed(2)} ms`],
      ['the same against reading its file', `${(median(served) / median(read)).toFixed(2)} ×`],
      [`checking the size of a cache of ${PICTURES} pictures`, `${pruning.toFixed(0)} ms`],
    ];
  } finally {
    // Runs after a failure too, so a broken run does not leave thousands of pictures in the
    // temporary folder.
    rmSync(dir, { recursive: true });
  }
}
