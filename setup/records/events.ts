// What an install or a later launch recovered from. These are notes for the record, not failures.
import { isoNow, type SetupMachine } from '../machine.ts';

export type InstallEventKind =
  | 'app-force-closed'
  | 'app-not-closed'
  | 'detection-channel-failed'
  | 'stub-deferred'
  | 'old-tree-scheduled'
  | 'registration-failed'
  | 'cleanup-deleted'
  | 'cleanup-still-held'
  | 'stub-finalized';

export interface InstallEvent {
  kind: InstallEventKind;
  at: string;
  detail: string;
}

export const installEvent = (machine: SetupMachine, kind: InstallEventKind, detail: string): InstallEvent => ({
  kind,
  at: isoNow(machine),
  detail,
});

export const registrationFailed = (machine: SetupMachine) =>
  installEvent(machine, 'registration-failed', 'the install could not be written to the registry');

const NOTES: [InstallEventKind, string][] = [
  ['old-tree-scheduled', 'The old version will be removed when Windows restarts.'],
  ['app-not-closed', 'Zolvarin was still running, so the update will take effect next time it starts.'],
  [
    'registration-failed',
    'Zolvarin could not be registered with Windows, so it may be missing from the list of installed apps. Run this Setup again to repair that.',
  ],
];

/** What the user should know after an install that succeeded. */
export const installCompletionNotes = (events: readonly { kind?: string }[]) =>
  NOTES.filter(([kind]) => events.some(event => event.kind === kind)).map(([, note]) => note);
