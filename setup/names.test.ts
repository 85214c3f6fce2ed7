/*
 * Pins the identifier computed for the old installer's registry key, and guards the payload lists
 * against naming the user's `data` folder, duplicates and unnoticed changes in length.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { HELPER_PAYLOAD_ENTRIES, INSTALL_PAYLOAD_ENTRIES, NSIS_GUID, STALE_NSIS_PAYLOAD } from './names.ts';

test('the old installer’s key is found again under the name it computed', () => {
  assert.equal(NSIS_GUID, '289e9af4-bd2e-5ba3-b96e-aaf67ca61eed');
});

test('no payload list can ever name user data', () => {
  for (const list of [INSTALL_PAYLOAD_ENTRIES, HELPER_PAYLOAD_ENTRIES, STALE_NSIS_PAYLOAD]) {
    assert.ok(!list.includes('data'));
    assert.equal(new Set(list).size, list.length);
  }
  // The old installer's list drops two of the 25 entries and adds three, which makes 26.
  assert.deepEqual([INSTALL_PAYLOAD_ENTRIES.length, STALE_NSIS_PAYLOAD.length], [25, 26]);
});
