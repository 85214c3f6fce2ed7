/*
 * Runs the log and its error texts through sample lines, with a fresh log for each message so that
 * no counts carry over.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createDiagLog, DIAG_CAP, diagErrText } from './diag.ts';

test('the oldest line goes, the counts stay', () => {
  const echoed: string[] = [];
  const log = createDiagLog(line => echoed.push(line));
  for (let line = 1; line <= DIAG_CAP + 1; line++) log.record('art', `line ${line}`);

  assert.equal(log.lines().length, DIAG_CAP);
  assert.equal(log.lines()[0], '[art] line 2');
  assert.deepEqual(log.stats(), { art: { lines: DIAG_CAP + 1, failures: 0 } });
  assert.equal(echoed.length, DIAG_CAP + 1);
});

test('failures are told by their words, whatever the tag is called', () => {
  const isFailure = (message: string) => {
    // This echo throws each time, so every case also needs `record` to swallow that and keep its
    // count.
    const log = createDiagLog(() => {
      throw new Error('console closed');
    });
    log.record('error', message);
    return log.stats().error?.failures === 1;
  };
  // The pattern wants `never` with a blank behind it, which parts 'never answered' from
  // 'nevertheless'.
  const cases: Record<string, boolean> = {
    'the trailer stalled': false,
    'its stream failed': true,
    'SERVER ERROR': true,
    'api /search -> ok (12)': false,
    'api /search -> failed: http 500': true,
    'never answered': true,
    'loaded nevertheless': false,
  };
  for (const [message, failed] of Object.entries(cases)) assert.equal(isFailure(message), failed, message);
});

test('an error reads as name and message, a plain one as its message', () => {
  assert.equal(diagErrText(new TypeError('no list')), 'TypeError: no list');
  assert.equal(diagErrText(new Error('gone')), 'gone');
  assert.equal(diagErrText('just text'), 'just text');
  assert.equal(diagErrText(undefined), 'undefined');
});
