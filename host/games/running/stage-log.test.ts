import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createStageLog } from './stage-log.ts';

test('stages are told only on request', () => {
  const lines: string[] = [];
  for (const value of ['1', 'true', undefined]) {
    createStageLog({ ZOLVARIN_DIAG: value }, line => lines.push(line))('snapshot:', 12, value);
  }
  assert.deepEqual(lines, ['[zolvarin:diag] snapshot: 12 1']);
});
