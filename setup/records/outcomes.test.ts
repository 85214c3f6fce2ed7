/*
 * Tests what an attempt leaves on disk: the newest outcome with its history, the shape of a
 * failure record, and the hand-off note of an update. Files and clock belong to a simulated PC, so
 * writes can be refused and time can be moved both ways.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { installErrorCause, uncopiedPayload } from '../install/refusal.ts';
import { isoNow } from '../machine.ts';
import { failure, layIn, setupOnPc } from '../testing.ts';
import { installEvent } from './events.ts';
import { clearUpdateHandoff, readUpdateHandoff, writeUpdateHandoff } from './handoff.ts';
import { appendOutcomeEvents, installOutcomeRecord, readInstallOutcomes, writeInstallOutcome } from './outcomes.ts';

const DATA = 'D:\\Data';

test('the history keeps ten attempts, and a launch adds its events to the newest', t => {
  const { files, machine, refuse } = setupOnPc(t);
  const event = installEvent(machine, 'stub-finalized', '');
  // A history that is not an array reads as empty. With no last result either, there is no record
  // to add events to.
  layIn(files, DATA, { 'install-history.json': '{}' });
  assert.equal(appendOutcomeEvents(files, DATA, [event]), false);
  // Eleven writes against a limit of ten push out the first, so the history starts at "2".
  for (let at = 1; at <= 11; at++) assert.ok(writeInstallOutcome(files, DATA, { at: String(at) }));
  assert.ok(appendOutcomeEvents(files, DATA, [event]));

  const { last, history } = readInstallOutcomes(files, DATA);
  assert.deepEqual([history.length, history[0], history.at(-1)], [10, { at: '2' }, last]);
  // The event joins record 11 in the result file and in the history alike, and the count stays at
  // ten.
  assert.deepEqual(last, { at: '11', events: [event] });
  // The result file is written first, and its failure skips the history, so both still read as
  // before.
  refuse('write', /last-install/);
  assert.equal(writeInstallOutcome(machine.blockingFiles, DATA, { at: '12' }), false);
  assert.deepEqual(readInstallOutcomes(files, DATA), { last, history });
});

test('the record of a failure names the outermost file and the deepest cause', () => {
  // The inner error has a path of its own, yet the record must name the files given to the outer
  // one. The code EBUSY comes from the inner error.
  const cause = Object.assign(failure('EBUSY'), { path: 'deeper' });
  const err = Object.assign(uncopiedPayload({ entry: 'locales', file: 'to', sourceFile: 'from' }, cause), {
    layout: 'versioned',
  });
  const record = installOutcomeRecord({ at: 'now', version: '1', stage: 'Copying Zolvarin', ok: false, err });
  const { errorName, entry, causeCode, file, sourceFile, layout, toVersion } = record;
  assert.deepEqual(
    [errorName, entry, causeCode, file, sourceFile, layout, toVersion],
    ['Error', 'locales', 'EBUSY', 'to', 'from', 'versioned', '1'],
  );
  // JSON drops undefined fields, so the round trip is equal only if unknown values are null.
  assert.deepEqual(JSON.parse(JSON.stringify(record)), record, 'no field is left out');
  // Each error is now the cause of the other, so the search for the deepest one must stop by
  // itself.
  assert.equal(installErrorCause(Object.assign(cause, { cause: err })).code, 'EBUSY', 'a chain that runs in a circle');
});

test('a hand-off counts from its writing until ten minutes later', async t => {
  const { machine } = setupOnPc(t);
  const marker = { at: isoNow(machine), fromVersion: '1', toVersion: null, pid: 5, childPids: [] };
  assert.ok(writeUpdateHandoff(machine, DATA, marker));
  // The steps add up: the ages are -1, 0, 600000, 600001 and 599001 ms. A note from the future is
  // refused, and both ends of the range count.
  for (const [stepMs, expected] of [
    [-1, null],
    [1, marker],
    [600_000, marker],
    [1, null],
    [-1000, marker],
  ] as const) {
    await machine.clock.sleep(stepMs);
    assert.deepEqual(readUpdateHandoff(machine, DATA), expected);
  }
  clearUpdateHandoff(machine, DATA);
  // The last step left the note at a valid age, so only its removal can explain the null.
  assert.equal(readUpdateHandoff(machine, DATA), null);
});
