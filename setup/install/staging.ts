// Copies the program into a version folder that is not yet current, and proves every file by its size.
import { attempt } from '../../common/attempt.ts';
import { isRecord } from '../../common/records.ts';
import { MIB } from '../../common/units.ts';
import { baseName, joinPath, parentPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { retry } from '../disk/retry.ts';
import { archiveIn, entriesPresent, fileSize, listEntryFiles, sameSize, verifyEntryCopy } from '../layout/trees.ts';
import type { SetupMachine } from '../machine.ts';
import { APP_EXE_NAME, INSTALL_PAYLOAD_ENTRIES } from '../names.ts';
import { incompletePayload, uncopiedPayload } from './refusal.ts';

/**
 * stagePayloadTree copies the known payload entries into a target folder one after the other.
 * stageEntry breaks an entry into files, sends each through the retries of ensureStagedFile around
 * copyOnce, and then compares the whole entry with its source. One deadline, set before the first
 * entry, is shared by all files, so a slow start leaves less time for the rest. payloadTreeBytes
 * measures the same set of entries without writing anything.
 */
const STAGE_FILE_BUDGET_BASE_MS = 15_000;
/**
 * The time for a file grows with its size: 10 MiB gets 15,000 + 10 × 1,000 = 25,000 ms, and from
 * 45 MiB on the cap of 60,000 ms holds.
 */
const STAGE_FILE_BUDGET_PER_MIB_MS = 1000;
const STAGE_FILE_BUDGET_CAP_MS = 60_000;
/**
 * A file of exactly this size is still copied directly; only a larger one takes the detour over a
 * landing file.
 */
const STAGE_TEMP_LANDING_BYTES = 8 * MIB;
const STAGE_TOTAL_CAP_MS = 600_000;
const STAGE_RETRY_SLEEP_MS = 300;

interface Copy {
  entry: string;
  sourceFile: string;
  file: string;
}

const mismatch = () => new Error('the staged copy does not match its source');

/** The longest for a file whose size cannot be read. */
const fileBudgetMs = (size: number | null) =>
  Math.min(
    STAGE_FILE_BUDGET_CAP_MS,
    STAGE_FILE_BUDGET_BASE_MS + STAGE_FILE_BUDGET_PER_MIB_MS * Math.ceil((size ?? Number.POSITIVE_INFINITY) / MIB),
  );

/** A large file lands under another name first, so that a disturbed copy never stands under its own. */
function copyOnce({ blockingFiles: files, app }: SetupMachine, { sourceFile, file }: Copy) {
  const { kind, size } = files.stat(sourceFile);
  if (kind !== 'file') throw new Error('the payload source is not a file');
  // A file that already has the right size counts as done, so a second pass over an entry copies
  // only what is lacking. Size is the only thing compared.
  if (fileSize(files, file) === size) return;
  files.makeDir(parentPath(file));
  if (size > STAGE_TEMP_LANDING_BYTES) {
    const landing = `${file}.partial-${app.pid}`;
    // A complete landing file means that an earlier try got as far as the rename, so the long copy
    // is not repeated. One of another size is removed and copied anew.
    if (fileSize(files, landing) !== size) {
      attempt(() => files.remove(landing));
      files.copy(sourceFile, landing);
      if (fileSize(files, landing) !== size) throw mismatch();
    }
    files.rename(landing, file);
  } else {
    files.copy(sourceFile, file);
  }
  // The size is read once more under the final name, since the file can be changed or taken away
  // right after it lands. The throw makes retry run copyOnce again.
  if (fileSize(files, file) !== size) throw mismatch();
}

async function ensureStagedFile(machine: SetupMachine, copy: Copy, deadline: number) {
  const { blockingFiles, clock } = machine;
  // A file gets its own budget or what is left until the deadline, whichever is less. With 20,000
  // ms left, a 10 MiB file gets 20,000 ms and not its 25,000.
  const budgetMs = Math.min(fileBudgetMs(fileSize(blockingFiles, copy.sourceFile)), deadline - clock.now());
  const { ok, lastErr } = await retry(clock, { budgetMs, pauseMs: STAGE_RETRY_SLEEP_MS }, () =>
    copyOnce(machine, copy),
  );
  // The copy brings its entry name into the error, by which stageEntry knows that it needs no
  // further wrapping.
  if (!ok) throw uncopiedPayload(copy, lastErr);
}

function sweepPartialLeftovers(files: BlockingFiles, folder: string) {
  // Landing files of any process id are removed. Neither a failed listing nor a failed removal
  // stops the install.
  for (const path of attempt(() => listEntryFiles(files, folder).files, [])) {
    if (baseName(path).includes('.partial-')) attempt(() => files.remove(joinPath(folder, path)));
  }
}

/** Answers the source files of the entry. */
async function stageEntry(machine: SetupMachine, whole: Copy, deadline: number): Promise<string[]> {
  const { blockingFiles: files } = machine;
  const { entry, sourceFile: source, file: target } = whole;
  try {
    // A folder becomes one copy for each file in it, while an entry that is a file itself is its
    // own single copy.
    const tree = files.stat(source).kind === 'folder' ? listEntryFiles(files, source) : null;
    const copies = tree?.files.map(path => ({
      entry,
      sourceFile: joinPath(source, path),
      file: joinPath(target, path),
    })) ?? [whole];
    const mismatching = () => copies.filter(({ sourceFile, file }) => !sameSize(files, sourceFile, file));

    // The folders are made from the listing and not only on the way to a file, so that empty ones
    // exist in the copy too.
    if (tree) for (const folder of ['', ...tree.folders]) files.makeDir(joinPath(target, folder));
    for (const copy of copies) await ensureStagedFile(machine, copy, deadline);
    if (tree) sweepPartialLeftovers(files, target);

    // A virus scanner may have taken a file away again.
    if (!verifyEntryCopy(files, source, target)) {
      // Only files whose size now differs are copied again, within the same deadline. If the entry
      // still does not match, the error names the first such file, or just the entry when no size
      // differs.
      for (const copy of mismatching()) await ensureStagedFile(machine, copy, deadline);
      if (!verifyEntryCopy(files, source, target)) throw uncopiedPayload(mismatching()[0] ?? { entry }, mismatch());
    }
    return copies.map(({ sourceFile }) => sourceFile);
  } catch (error) {
    // An error that names its entry keeps its file details. Others, such as a failed listing, are
    // wrapped here so that the entry is known.
    throw isRecord(error) && error.entry ? error : uncopiedPayload({ entry }, error);
  }
}

const totalBytes = (files: BlockingFiles, paths: string[]) =>
  paths.reduce((sum, path) => sum + (fileSize(files, path) ?? 0), 0);

/** Writes into the target only, and neither seals nor removes it. */
export async function stagePayloadTree(
  machine: SetupMachine,
  { payloadDir, targetDir }: { payloadDir: string; targetDir: string },
) {
  const { blockingFiles: files, clock } = machine;
  files.makeDir(targetDir);
  const deadline = clock.now() + STAGE_TOTAL_CAP_MS;
  const staged = entriesPresent(files, payloadDir, INSTALL_PAYLOAD_ENTRIES);
  const sources: string[] = [];
  for (const entry of staged) {
    const whole = { entry, sourceFile: joinPath(payloadDir, entry), file: joinPath(targetDir, entry) };
    sources.push(...(await stageEntry(machine, whole, deadline)));
  }

  // entriesPresent leaves out what the source lacks, so the required parts are checked here. The
  // archive is looked for only when `resources` was staged, which keeps one gap from being
  // reported twice.
  const missing = [APP_EXE_NAME, 'resources'].filter(entry => !staged.includes(entry));
  if (staged.includes('resources') && !files.exists(archiveIn(targetDir))) missing.push('resources/app.asar');
  if (missing.length) throw incompletePayload(`the staged set is missing: ${missing.join(', ')}`);
  return { staged, files: sources.length, bytes: totalBytes(files, sources) };
}

/** What cannot be read counts nothing. */
export function payloadTreeBytes(files: BlockingFiles, payloadDir: string): number {
  const entries = attempt(() => entriesPresent(files, payloadDir, INSTALL_PAYLOAD_ENTRIES), []);
  // If an entry cannot be listed, its own path takes the place of the list and is counted by its
  // size.
  const paths = entries
    .map(entry => joinPath(payloadDir, entry))
    .flatMap(path => attempt(() => listEntryFiles(files, path).files.map(file => joinPath(path, file)), [path]));
  return totalBytes(files, paths);
}
