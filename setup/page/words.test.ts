/*
 * Checks the sentences that the pages show after an install and after an uninstall. Both functions
 * turn a plain result into words, so the tests need no page and no machine.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { DATA_FOLDER_LABEL } from '../../bridge/setup.ts';
import { completionNotes, uninstallWords } from './words.ts';

test('each note and each place of a failed shortcut is told once, in order', () => {
  // An empty note is dropped like a missing one, so the result is "" and the page hides the line.
  assert.equal(completionNotes({ renameFallback: false, sweepLeftovers: [], notes: [''], shortcutFailures: [] }), '');
  // Desktop fails twice but is named once, and so is the doubled note "One." below.
  const shortcutFailures = ['Desktop', 'Start Menu', 'Desktop'].map(location => ({ location }));
  assert.match(
    completionNotes({ renameFallback: true, sweepLeftovers: ['old'], notes: ['One.', 'One.'], shortcutFailures }),
    /^The install folder could .* A few old .* next update\. One\. A shortcut could not be created for: Desktop and Start Menu\. /,
  );
});

test('an uninstall is called complete, and the data deleted, only when the report confirms it', () => {
  const clean = { ok: true, installDirRemoved: true, dataKept: false, stragglerLabels: [] };
  // Each case changes a clean report and names the heading and the fate of the data it must lead
  // to. The third shows that a failure elsewhere changes the heading but not the line about the
  // data.
  const cases = [
    [{}, 'complete', 'were deleted'],
    [{ dataKept: true, installDirRemoved: false }, 'finished', 'were kept'],
    [{ ok: false }, 'finished', 'were deleted'],
    [{ stragglerLabels: [DATA_FOLDER_LABEL] }, 'finished', 'could not be deleted'],
  ] satisfies [object, string, string][];
  for (const [changes, end, fate] of cases) {
    const words = { heading: `Uninstall ${end}`, dataLine: `Your library and settings ${fate}.` };
    assert.deepEqual(uninstallWords({ ...clean, ...changes }), words);
  }
});
