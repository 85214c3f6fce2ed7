/*
 * Sets a Chrome version before the dynamic import, because web.ts builds its headers once, while
 * it loads.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';

test('the borrowed browser is as new as the engine', async () => {
  Object.defineProperty(process.versions, 'chrome', { value: '170.0.1.2' });
  const { READER_HEADERS } = await import('./web.ts');
  assert.match(READER_HEADERS['User-Agent'], / Chrome\/170\.0\.0\.0 Safari/);
});
