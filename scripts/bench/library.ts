// How long the page takes to have a large library in memory, its stores read and checked.
import { libraryOf } from '../../tests/library.ts';
import { openPage } from '../../tests/page.ts';

export const name = 'restore a library of 3,000 games';

/** One start of the page, in ms. */
export async function measure(): Promise<number> {
  const { page, close } = await openPage({ storage: libraryOf(3000) });
  const ms = await page.evaluate(() => performance.getEntriesByName('library restored')[0]?.duration);
  await close();
  if (ms === undefined) throw new Error('The page did not say how long the restore took.');
  return ms;
}
