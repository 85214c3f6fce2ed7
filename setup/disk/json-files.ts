// The Setup's small JSON files.
import { attempt } from '../../common/attempt.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { replaceText } from '../../platform/replace-file.ts';
import type { SetupMachine } from '../machine.ts';

/** Null for a file that is missing, unreadable or not JSON. */
export const readJson = (files: BlockingFiles, path: string): unknown =>
  attempt(() => JSON.parse(files.readText(path)), null);

const asJson = (value: unknown) => JSON.stringify(value, null, 2);

export const writeJson = (files: BlockingFiles, path: string, value: unknown) => files.write(path, asJson(value));

/** Where a file is written before it is renamed into place; the process id keeps two writers apart. */
export const tempSibling = ({ app }: SetupMachine, path: string) => `${path}.tmp-${app.pid}`;

export const replaceJson = (files: BlockingFiles, path: string, value: unknown, temp?: string) =>
  replaceText(files, path, asJson(value), temp);
