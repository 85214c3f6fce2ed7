import assert from 'node:assert/strict';
import { test } from 'node:test';
import { compareVersions } from './versions.ts';

test('versions stand in the order of their release', () => {
  const rising = [
    ...['0.6.0-alpha.3', '0.6.0-alpha.20', '0.6.1-alpha.2', '0.6.1'],
    ...['1.0.0-1', '1.0.0-Beta', '1.0.0-alpha', '1.0.0-alpha.1', '1.0.0-alpha-b', '1.0.0', '1.9.9', '1.10.0'],
  ];
  for (const [at, one] of rising.entries()) {
    for (const [otherAt, other] of rising.entries()) {
      assert.equal(Math.sign(compareVersions(one, other)), Math.sign(at - otherAt), `${one} and ${other}`);
    }
  }
  for (const same of ['v1.2.0', '1.2', '1.2.x', '1.2.3+build']) assert.equal(compareVersions(same, '1.2.0'), 0, same);
});
