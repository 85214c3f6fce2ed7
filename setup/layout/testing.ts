// Which version is current: one table for the engine and for the native launcher stub.
import { joinPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';

/** A sealed folder may give its marker's text; by default the marker names the folder's own version. */
type FolderState = 'complete' | 'no marker' | 'no exe' | { marker: string };

/**
 * One disk layout and the answer expected from it. The name doubles as the assertion message.
 */
interface CurrentVersionCase {
  name: string;
  /** The text of `current.json`; no such file when left out. */
  pointer?: string;
  /**
   * Keys are folder names below `versions`, laid out in the order given here.
   */
  folders: Record<string, FolderState>;
  /** The folder whose program starts. */
  current: string | null;
}

/**
 * Takes any value, so that a case can store a number as the folder. `previousDir` names 0.6.1
 * throughout, yet a pointer to a broken 0.6.1 must still lead to 0.6.0.
 */
const pointerTo = (dir: unknown) => JSON.stringify({ version: 'any', dir, previousDir: '0.6.1' }, null, 2);
/**
 * Both folders are complete and 0.6.1 is the higher, so an answer of 0.6.0 can only come from the
 * pointer. Without `as const` the states would widen to plain strings and no longer fit
 * FolderState.
 */
const TWO = { '0.6.0': 'complete', '0.6.1': 'complete' } as const;

/**
 * Cases without a usable pointer are settled by three numbers. 0.10.0 beats 0.9.9 because 10
 * exceeds 9 at the second place, and V0.7 reads as 0, 7, 0 and beats 0.6.9. Both alpha folders
 * read as 0, 6, 1, so the stable sort leaves the first listed in front. Folder 0.1.0 wins through
 * the 0.7.0 in its marker, while 0.7.attempt-2 has an unreadable marker and is judged by its name
 * without the suffix.
 */
export const CURRENT_VERSION_CASES: CurrentVersionCase[] = [
  { name: 'the pointer wins over a higher version', pointer: pointerTo('0.6.0'), folders: TWO, current: '0.6.0' },
  { name: 'no pointer', folders: TWO, current: '0.6.1' },
  { name: 'a pointer that is no JSON', pointer: '{ broken', folders: TWO, current: '0.6.1' },
  { name: 'an empty pointer file', pointer: '', folders: TWO, current: '0.6.1' },
  { name: 'a pointer whose folder is no text', pointer: pointerTo(6), folders: TWO, current: '0.6.1' },
  { name: 'a pointer with a backslash', pointer: pointerTo('..\\versions\\0.6.0'), folders: TWO, current: '0.6.1' },
  { name: 'a pointer with a slash', pointer: pointerTo('./0.6.0'), folders: TWO, current: '0.6.1' },
  { name: 'a pointer to a folder that is gone', pointer: pointerTo('0.7.0'), folders: TWO, current: '0.6.1' },
  {
    name: 'a pointer to an unsealed folder',
    pointer: pointerTo('0.6.1'),
    folders: { '0.6.0': 'complete', '0.6.1': 'no marker' },
    current: '0.6.0',
  },
  {
    name: 'a pointer to a folder without the program',
    pointer: pointerTo('0.6.1'),
    folders: { '0.6.0': 'complete', '0.6.1': 'no exe' },
    current: '0.6.0',
  },
  {
    name: 'a pointer to a second attempt',
    pointer: pointerTo('0.6.1.attempt-1'),
    folders: { '0.6.1': 'complete', '0.6.1.attempt-1': 'complete' },
    current: '0.6.1.attempt-1',
  },
  { name: 'numbers, not letters', folders: { '0.10.0': 'complete', '0.9.9': 'complete' }, current: '0.10.0' },
  { name: 'a leading V and two numbers', folders: { '0.6.9': 'complete', 'V0.7': 'complete' }, current: 'V0.7' },
  {
    name: 'prereleases are equal, so the listing decides',
    folders: { '0.6.1-alpha.1': 'complete', '0.6.1-alpha.2': 'complete' },
    current: '0.6.1-alpha.1',
  },
  {
    name: 'the marker tells the version',
    folders: { '0.1.0': { marker: '{ "version": "0.7.0" }' }, '0.6.1': 'complete' },
    current: '0.1.0',
  },
  {
    name: 'a damaged marker still seals, and the name tells the version',
    folders: { '0.6.1': 'complete', '0.7.attempt-2': { marker: '' } },
    current: '0.7.attempt-2',
  },
  {
    name: 'nothing complete',
    pointer: pointerTo('0.6.1'),
    folders: { '0.6.0': 'no exe', '0.6.1': 'no marker' },
    current: null,
  },
  { name: 'nothing installed', folders: {}, current: null },
];

/** Lays a case out below `root`; `exe` is the content of each version's program. */
export function layVersions(
  files: BlockingFiles,
  root: string,
  { pointer, folders }: Pick<CurrentVersionCase, 'pointer' | 'folders'>,
  exe: string | Uint8Array = 'program',
) {
  // Done first so that the case without folders still has a root. No `versions` folder is made
  // then, which the scan must read as empty.
  files.makeDir(root);
  // Compared with undefined because an empty text is a case of its own: it must produce an empty
  // file, not a missing one.
  if (pointer !== undefined) files.write(joinPath(root, 'current.json'), pointer);
  for (const [name, state] of Object.entries(folders)) {
    const folder = joinPath(root, 'versions', name);
    // A repeated attempt has the version of the first: `0.6.1.attempt-1` gets a marker that says
    // 0.6.1.
    const version = name.replace(/\.attempt-\d+$/, '');
    // Text given by a case goes in unchanged, even when it is empty or no valid JSON.
    const marker = typeof state === 'object' ? state.marker : JSON.stringify({ version }, null, 2);
    files.makeDir(folder);
    // The two states leave out one file each, so a folder with its own marker text gets both and
    // counts as complete.
    if (state !== 'no exe') files.write(joinPath(folder, 'Zolvarin.exe'), exe);
    if (state !== 'no marker') files.write(joinPath(folder, 'payload-complete.json'), marker);
  }
}
