// Keeps the record of this process's install attempt: in the data folder, else in the temp folder, and for the report.
import type { SetupHandlers } from '../../bridge/setup.ts';
import { localStamp } from '../../common/stamp.ts';
import { diagReason } from '../../common/words.ts';
import { joinPath } from '../../platform/paths.ts';
import { installOutcomeDataDir } from '../data/folder.ts';
import { writeJson } from '../disk/json-files.ts';
import { isoNow } from '../machine.ts';
import { type InstallAttempt, installOutcomeRecord, writeInstallOutcome } from '../records/outcomes.ts';
import { type FaceParts, setupDataDir } from './parts.ts';

export function createAttemptRecords({ platform, mainDiag, launch }: FaceParts) {
  const { app, blockingFiles: files, clock } = platform;
  // Holds the latest attempt of this process only, good or bad. It stays null until the first one
  // ends, and a later attempt replaces it.
  let lastInstallAttemptRecord: ReturnType<typeof installOutcomeRecord> | null = null;

  function persistOutcome(attempt: Omit<InstallAttempt, 'at' | 'version' | 'mode'>) {
    const record = installOutcomeRecord({ ...attempt, at: isoNow(platform), version: app.version, mode: launch.mode });
    // Kept before the first write, so the report can be saved even when neither folder takes the
    // record. It is the same object, so the flag changed below shows in the report too.
    lastInstallAttemptRecord = record;
    // The flag is part of what is written, so it has to be set before the outcome is known. If the
    // data folder fails, it is turned to false before the second write, and the copy in the temp
    // folder tells the truth about the first.
    record.recordWriteOk = true;
    if (writeInstallOutcome(files, installOutcomeDataDir(platform), record)) return;
    record.recordWriteOk = false;
    mainDiag(
      'setup',
      writeInstallOutcome(files, setupDataDir(platform), record)
        ? 'install outcome record fell back to the Setup temp folder (the data folder write failed)'
        : 'install outcome record could not be written anywhere',
    );
  }

  const saveInstallReport: SetupHandlers['saveInstallReport'] = () => {
    const record = lastInstallAttemptRecord;
    if (!record) return { ok: false, error: 'There is no install report to save yet.' };
    // The time in the name is that of saving, not of the attempt, so saving again at a later time
    // gives another file.
    const fileName = `zolvarin-install-report-${record.appVersion}-${localStamp(new Date(clock.now()))}.json`;
    const path = joinPath(app.folders.desktop, fileName);
    try {
      // Inside the try because the desktop folder can be refused just as the file can; either way
      // the page gets the same sentence.
      files.makeDir(app.folders.desktop);
      writeJson(files, path, record);
    } catch (error) {
      mainDiag('setup', `install report save failed: ${diagReason(error)}`);
      return { ok: false, error: 'The report could not be saved.' };
    }
    // The data folder may have refused the record the first time.
    writeInstallOutcome(files, installOutcomeDataDir(platform), record);
    // Reached once the desktop copy is written. The result of the second try at the data folder
    // does not change the answer.
    mainDiag('setup', `install report saved to Desktop as ${fileName}`);
    return { ok: true, fileName, path };
  };

  return { persistOutcome, saveInstallReport };
}
