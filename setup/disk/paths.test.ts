import assert from 'node:assert/strict';
import { test } from 'node:test';
import { samePath } from './paths.ts';

test('paths are the same whatever their letter case and last separator', () => {
  assert.ok(samePath('C:\\Dunmarrow\\Zolvarin\\', 'c:\\dunmarrow\\zolvarin'));
  assert.ok(samePath('C:/Dunmarrow/x/../Zolvarin', 'C:\\Dunmarrow\\Zolvarin'));
  assert.ok(samePath('D:\\', 'd:\\'));
  assert.ok(!samePath('C:\\Dunmarrow', 'C:\\Dunmarrow\\Zolvarin'));
  assert.ok(!samePath('', ''));
});
