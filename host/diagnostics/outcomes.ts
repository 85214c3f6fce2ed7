// Tells the log of installs that failed before this session, when nobody was there to read it.
import { joinPath } from '../../platform/paths.ts';
import type { Platform } from '../../platform/platform.ts';
import { installOutcomeDataDir } from '../../setup/data/folder.ts';
import { SETUP_DATA_DIRNAME } from '../../setup/names.ts';
import { type InstallOutcomeRecord, readInstallOutcomes, type StoredOutcomes } from '../../setup/records/outcomes.ts';

export const NO_OUTCOMES: StoredOutcomes = { last: null, history: [] };

/** Adds the records a Setup left in its own folder because it could not write the data folder. */
function withSetupOutcomes(stored: StoredOutcomes, own: InstallOutcomeRecord[]): StoredOutcomes {
  const keyOf = ({ at, ok }: InstallOutcomeRecord) => `${at}|${ok}`;
  const seen = new Set(stored.history.map(keyOf));
  const added = own.filter(record => !seen.has(keyOf(record)) && seen.add(keyOf(record)));
  const history = [...stored.history, ...added].sort((a, b) => String(a.at).localeCompare(String(b.at), 'en'));
  return { last: history.at(-1) ?? stored.last, history };
}

export function loadInstallOutcomes(platform: Platform): StoredOutcomes {
  const { blockingFiles, app } = platform;
  const stored = readInstallOutcomes(blockingFiles, installOutcomeDataDir(platform));
  const setupFolder = joinPath(app.folders.temp, SETUP_DATA_DIRNAME);
  return withSetupOutcomes(stored, readInstallOutcomes(blockingFiles, setupFolder).history);
}

/** The failures since the last success, at most three; or the success that ended them. */
export function outcomesWorthLogging(history: InstallOutcomeRecord[]): InstallOutcomeRecord[] {
  const failed = history.slice(history.findLastIndex(record => record.ok) + 1).slice(-3);
  if (failed.length) return failed;
  return history.length > 1 && !history.at(-2)?.ok ? history.slice(-1) : [];
}

export function installOutcomeLine(record: InstallOutcomeRecord): string {
  const date = String(record.at ?? '').slice(0, 10) || 'unknown date';
  const version = record.appVersion || record.version || '?';
  const when = `(${date}, v${version}, ${record.flow || 'unknown flow'})`;
  const kinds = Array.isArray(record.events) ? record.events.map(event => event?.kind || '?') : [];
  const events = kinds.length ? ` [events: ${kinds.join(', ')}]` : '';
  if (record.ok) return `install succeeded ${when}${events}`;

  const causes = [record.causeCode, record.causeMessage, record.entry].filter(Boolean);
  const cause = causes.length ? ` [cause: ${causes.join(' | ')}]` : '';
  const failure = record.errorMessage || 'unknown error';
  return `install failed during ${record.stage || 'install'} ${when}: ${failure}${cause}${events}`;
}
