import assert from 'node:assert/strict';
import { test } from 'node:test';
import { diagHostPath, diagReason } from './words.ts';

test('a failure is worded in one line', () => {
  const cases: [unknown, string][] = [
    [undefined, 'unknown error'],
    [new Error('no route'), 'no route'],
    [new TypeError('odd'), 'TypeError: odd'],
    [new DOMException('took too long', 'TimeoutError'), 'timeout (took too long)'],
    [new DOMException('stopped', 'AbortError'), 'timeout (stopped)'],
    ['plain text', 'plain text'],
  ];
  for (const [error, words] of cases) assert.equal(diagReason(error), words);
});

test('an address shows host and path only', () => {
  assert.equal(
    diagHostPath('https://user:pass@api.example.com:8443/v1/list?key=secret#top'),
    'api.example.com/v1/list',
  );
  assert.equal(diagHostPath('not an address'), '');
});
