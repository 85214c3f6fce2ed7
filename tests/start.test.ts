import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { closeBrowser, openPage } from './page.ts';

after(closeBrowser);

test('the page starts without a host', async () => {
  const opened = await openPage();
  assert.equal(await opened.page.title(), 'Zolvarin');
  assert.deepEqual(opened.errors, []);
  await opened.close();
});
