// The records that each install or update attempt leaves behind, successful or not.
import type { InstallOutcomes } from '../bridge/host.ts';
import { joinPath } from '../platform/paths.ts';
import type { BlockingFiles } from '../platform/platform.ts';

export const INSTALL_OUTCOME_FILE = 'last-install-result.json';
export const INSTALL_HISTORY_FILE = 'install-history.json';

/** One attempt, as the hub's diagnostics read it. */
export interface InstallOutcomeRecord {
  at?: string;
  ok?: boolean;
  appVersion?: string;
  version?: string;
  flow?: string | null;
  stage?: string;
  errorMessage?: string | null;
  causeCode?: string | null;
  causeMessage?: string | null;
  entry?: string | null;
  /** What the install recovered from. */
  events?: { kind?: string }[];
}

export interface StoredOutcomes extends InstallOutcomes {
  last: InstallOutcomeRecord | null;
  /** Oldest first. */
  history: InstallOutcomeRecord[];
}

const isOutcome = (value: unknown): value is InstallOutcomeRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** What is missing or damaged reads as empty. */
export function readInstallOutcomes(files: BlockingFiles, folder: string): StoredOutcomes {
  const read = (name: string): unknown => {
    try {
      return JSON.parse(files.readText(joinPath(folder, name)));
    } catch {
      return null;
    }
  };
  const [last, history] = [read(INSTALL_OUTCOME_FILE), read(INSTALL_HISTORY_FILE)];
  const newest = isOutcome(last) ? last : null;
  const earlier = Array.isArray(history) ? history.filter(isOutcome) : [];
  return { last: newest, history: earlier.length || !newest ? earlier : [newest] };
}
