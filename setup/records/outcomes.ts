// The records that each install or update attempt leaves behind, successful or not.
import type { InstallOutcomes } from '../../bridge/host.ts';
import { attempt } from '../../common/attempt.ts';
import { isRecord, textOrNull } from '../../common/records.ts';
import { messageOf } from '../../common/words.ts';
import { joinPath } from '../../platform/paths.ts';
import type { BlockingFiles } from '../../platform/platform.ts';
import { readJson, replaceJson } from '../disk/json-files.ts';
import { installErrorCause } from '../install/refusal.ts';
import type { InstallEvent } from './events.ts';

export const INSTALL_OUTCOME_FILE = 'last-install-result.json';
export const INSTALL_HISTORY_FILE = 'install-history.json';
const INSTALL_HISTORY_LIMIT = 10;
const INSTALL_CORE_VERSION = '2.0.0';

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

/** What the Setup knows of an attempt at its end. What is left out is taken from the error, where it tells. */
export interface InstallAttempt {
  at: string;
  version: string;
  stage: string;
  ok: boolean;
  err?: unknown;
  flow?: string | null;
  mode?: string | null;
  closeVerdict?: unknown;
  attempts?: number;
  elapsedMs?: number;
  layout?: string | null;
  fromVersion?: string | null;
  toVersion?: string | null;
  pointerFlipped?: boolean | null;
  stub?: unknown;
  ladder?: unknown;
  events?: InstallEvent[];
  handoffDetached?: boolean | null;
  detection?: unknown;
}

const firstNumber = (...values: unknown[]) => (values.find(Number.isFinite) as number | undefined) ?? null;

/** The one place where a record is shaped: every field is there, null when unknown. */
export function installOutcomeRecord(given: InstallAttempt) {
  const { at, version, stage, ok, err } = given;
  const error = isRecord(err) ? err : {};
  const cause = installErrorCause(err);
  const closeVerdict = given.closeVerdict ?? null;
  return {
    schema: 2,
    at,
    version,
    appVersion: version,
    coreVersion: INSTALL_CORE_VERSION,
    flow: given.flow ?? null,
    mode: given.mode ?? null,
    stage,
    ok,
    errorName: ok ? null : (textOrNull(error.name) ?? 'Error'),
    errorMessage: ok ? null : messageOf(err),
    entry: textOrNull(error.entry),
    causeCode: cause.code,
    causeMessage: cause.message,
    file: cause.file,
    sourceFile: cause.sourceFile,
    attempts: firstNumber(given.attempts, error.attempts),
    elapsedMs: firstNumber(given.elapsedMs, error.elapsedMs),
    closeVerdict,
    layout: given.layout ?? textOrNull(error.layout),
    fromVersion: given.fromVersion ?? null,
    toVersion: given.toVersion || version || null,
    pointerFlipped: given.pointerFlipped ?? null,
    stub: given.stub ?? null,
    ladder: given.ladder ?? error.ladder ?? null,
    events: given.events ?? (Array.isArray(error.events) ? (error.events as InstallEvent[]) : []),
    handoffDetached: given.handoffDetached ?? null,
    detection: given.detection ?? (isRecord(closeVerdict) ? closeVerdict.detection : null) ?? null,
    preflight: { ran: false, blockedEntries: [] },
    holders: null,
    holderLookup: 'not-run',
    recordWriteOk: null as boolean | null,
  };
}

function readHistory(files: BlockingFiles, folder: string): InstallOutcomeRecord[] {
  const history = readJson(files, joinPath(folder, INSTALL_HISTORY_FILE));
  return Array.isArray(history) ? history.filter(isRecord) : [];
}

/** What is missing or damaged reads as empty. */
export function readInstallOutcomes(files: BlockingFiles, folder: string): StoredOutcomes {
  const stored = readJson(files, joinPath(folder, INSTALL_OUTCOME_FILE));
  const last = isRecord(stored) ? stored : null;
  const history = readHistory(files, folder);
  return { last, history: history.length || !last ? history : [last] };
}

/** Whether the newest record landed. A failed write costs the evidence, never the install. */
function store(files: BlockingFiles, folder: string, last: InstallOutcomeRecord, history: InstallOutcomeRecord[]) {
  return attempt(() => {
    replaceJson(files, joinPath(folder, INSTALL_OUTCOME_FILE), last);
    attempt(() => replaceJson(files, joinPath(folder, INSTALL_HISTORY_FILE), history.slice(-INSTALL_HISTORY_LIMIT)));
    return true;
  }, false);
}

export const writeInstallOutcome = (files: BlockingFiles, folder: string, record: InstallOutcomeRecord): boolean =>
  store(files, folder, record, [...readHistory(files, folder), record]);

/** Adds what a later launch found to the newest record; the history gains no entry. */
export function appendOutcomeEvents(files: BlockingFiles, folder: string, added: InstallEvent[]): boolean {
  const { last, history } = readInstallOutcomes(files, folder);
  if (!last || !added.length) return false;
  const events = [...(Array.isArray(last.events) ? last.events : []), ...added];
  return store(files, folder, { ...last, events }, history.with(-1, { ...history.at(-1), events }));
}
