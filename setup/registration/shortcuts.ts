// Making and removing shortcuts. A command that returned proves nothing, so each result is looked up on disk.
import { messageOf } from '../../common/words.ts';
import { joinPath } from '../../platform/paths.ts';
import { createDeleteGuard, type DeleteGuard } from '../disk/delete-guard.ts';
import { waitUntilNone } from '../disk/retry.ts';
import type { SetupMachine } from '../machine.ts';
import type { SetupAdapter, ShortcutLocation, ShortcutOutcome, ShortcutWishes } from './contract.ts';

interface Poll {
  timeoutMs?: number;
  pollMs?: number;
}

/**
 * Paths that are settled at the first look never enter the wait. What comes back is what isLeft
 * still holds for when the time is up, so an empty list means success for both helpers below.
 */
function pollWhile({ clock }: SetupMachine, paths: string[], poll: Poll, isLeft: (path: string) => boolean) {
  const { timeoutMs: budgetMs = 2500, pollMs: pauseMs = 150 } = poll;
  return waitUntilNone(clock, { budgetMs, pauseMs }, paths.filter(isLeft), left => left.filter(isLeft));
}

/** Answers the paths that are still missing. */
const verifyFilesExist = (machine: SetupMachine, paths: string[], poll: Poll = {}) =>
  pollWhile(machine, paths, poll, path => !machine.blockingFiles.exists(path));

/** Answers the paths that are still there. */
const verifyFilesGone = (machine: SetupMachine, paths: string[], poll: Poll) =>
  pollWhile(machine, paths, poll, path => machine.blockingFiles.exists(path));

/**
 * What differs between the ways of making a link; choosing, collecting failures and checking the
 * disk are left to makeLinks.
 */
interface LinkMaking {
  /** "" for a folder that could not be resolved. */
  folders: Record<keyof Pick<ShortcutWishes, 'desktop' | 'startMenu'>, string>;
  fileName: string;
  /** Throws when it fails. */
  write(link: string): unknown;
  poll?: Poll;
}

/**
 * One place that fails does not stop the other: each wished link is tried, and ends up in created
 * or in failed with its reason. The lists are filled in three steps: unresolved folders, failed
 * writes, then files that did not appear.
 */
export async function makeLinks(
  machine: SetupMachine,
  wishes: ShortcutWishes,
  { folders, fileName, write, poll }: LinkMaking,
): Promise<ShortcutOutcome> {
  const places: [keyof typeof folders, ShortcutLocation][] = [
    ['desktop', 'Desktop'],
    ['startMenu', 'Start Menu'],
  ];
  // An unresolved folder keeps its path "", since joining it would yield a bare file name that
  // looks like a usable path.
  const asked = places
    .filter(([place]) => wishes[place])
    .map(([place, location]) => ({ path: folders[place] && joinPath(folders[place], fileName), location }));
  const failed = asked
    .filter(({ path }) => !path)
    .map(link => ({ ...link, error: `the ${link.location} folder could not be resolved` }));

  // Only links whose write returned are waited for. One that threw would otherwise use up the
  // whole wait and be reported twice.
  const written: typeof asked = [];
  for (const link of asked.filter(({ path }) => path)) {
    try {
      await write(link.path);
      written.push(link);
    } catch (error) {
      failed.push({ ...link, error: messageOf(error) });
    }
  }
  const paths = written.map(({ path }) => path);
  const missing = await verifyFilesExist(machine, paths, poll);
  for (const link of written.filter(({ path }) => missing.includes(path)))
    failed.push({ ...link, error: 'shortcut file did not appear after creation' });
  // The stamp list starts empty for the caller to fill, because stamping needs links that are
  // known to exist.
  return { created: paths.filter(path => !missing.includes(path)), failed, stampFailures: [] };
}

/**
 * A path that does not exist at the start appears in neither list. The guard has to be created
 * with these paths among its files, or it may refuse them.
 */
export async function removeShortcutFiles(machine: SetupMachine, paths: string[], guard: DeleteGuard) {
  const outcome = { removed: [] as string[], stragglers: [] as string[] };
  for (const path of paths) {
    if (!machine.blockingFiles.exists(path)) continue;
    // A refused or failed delete counts as a straggler at once. After a successful one the file
    // gets up to 1200 ms to vanish, looked at every 120 ms.
    const left = guard.delete(path).ok
      ? await verifyFilesGone(machine, [path], { timeoutMs: 1200, pollMs: 120 })
      : [path];
    outcome[left.length ? 'stragglers' : 'removed'].push(path);
  }
  return outcome;
}

/**
 * The first match wins. The words are sought in the whole path, so
 * "C:\Users\Player\Desktop\Zolvarin.lnk" is the desktop shortcut because of its folder.
 */
const LABELS: [RegExp, string][] = [
  [/taskbar/i, 'The taskbar shortcut'],
  [/desktop/i, 'The desktop shortcut'],
  [/start[ -]menu|programs/i, 'The Start Menu shortcut'],
];

/**
 * A folder the user has moved may contain none of the words, hence the general label.
 */
export const shortcutLabel = (path: string) => LABELS.find(([word]) => word.test(path))?.[1] ?? 'A shortcut';

/** Removes the links and the key of the old product name, as far as it can. */
export async function retireLegacyNames(machine: SetupMachine, { adapter }: { adapter: SetupAdapter }) {
  // If the paths cannot be listed, the registry key is still dealt with.
  const paths = await adapter.legacyShortcutPaths().catch(() => []);
  const guard = createDeleteGuard(machine.blockingFiles, { files: paths });
  const { removed } = await removeShortcutFiles(machine, paths, guard);
  const registryKeys = await adapter.removeLegacyRegistry().catch((): string[] => []);
  return { shortcuts: removed, registryKeys, refusals: guard.refusals };
}
