// Why an install stopped: the engine's own refusals, and how any failure is told to the user and the record.
import { isRecord, textOrNull } from '../../common/records.ts';

const REFUSALS = {
  'root-unwritable':
    'Zolvarin could not write to its install folder. Check that the folder belongs to your account, then try again.',
  'disk-full': 'There is not enough free space to install this update.',
};

export const refusal = (kind: keyof typeof REFUSALS, cause: unknown) =>
  Object.assign(new Error(REFUSALS[kind], { cause }), { kind });

/** Runs a step that writes into the install folder; its failure becomes the refusal that says so. */
export function writingRoot(step: () => void) {
  try {
    step();
  } catch (error) {
    throw refusal('root-unwritable', error);
  }
}

export const incompletePayload = (why: string) =>
  new Error('The install payload is incomplete, so nothing was installed.', { cause: new Error(why) });

export const uncopiedPayload = (where: { entry: string; file?: string; sourceFile?: string }, cause: unknown) =>
  Object.assign(
    new Error('The install payload could not be copied completely, so nothing was installed.', { cause }),
    where,
  );

type ErrorCause = Record<'code' | 'message' | 'file' | 'sourceFile', string | null>;

/** The words of the deepest cause, with the first files named on the way down. */
export function installErrorCause(error: unknown): ErrorCause {
  const visited = new Set<unknown>();
  let link = isRecord(error) ? error : {};
  let file: string | null = null;
  let sourceFile: string | null = null;
  while (!visited.has(link)) {
    visited.add(link);
    file ??= textOrNull(link.file) ?? textOrNull(link.path);
    sourceFile ??= textOrNull(link.sourceFile);
    if (isRecord(link.cause)) link = link.cause;
  }
  return { code: textOrNull(link.code), message: textOrNull(link.message), file, sourceFile };
}

/** One short line for the user. It never carries a path or the system's own words. */
export function plainInstallReason(error: unknown): string | null {
  if (!isRecord(error)) return null;
  const says = (start: string) => String(error.message).startsWith(start);
  const entry = textOrNull(error.entry);
  const namedFile = entry && `A file could not be copied: ${entry}`;
  if (error.kind === 'disk-full' || says('There is not enough free space')) return REFUSALS['disk-full'];
  if (error.kind === 'root-unwritable' || says('Zolvarin could not write to its install folder'))
    return REFUSALS['root-unwritable'];
  if (says('The install payload could not be copied'))
    return namedFile ?? 'A file could not be copied. Close anything that might be using it, then try again.';
  if (says('The install payload is incomplete'))
    return 'The install files are incomplete. Download Zolvarin again, then try again.';
  return namedFile;
}
