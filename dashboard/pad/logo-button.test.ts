import assert from 'node:assert/strict';
import { test } from 'node:test';
import { logoButtonDown } from './logo-button.ts';

const pad = (id: string, mapping: GamepadMappingType, down: number, changes = {}) => ({
  id,
  mapping,
  connected: true,
  buttons: Array.from({ length: 17 }, (_, index) => ({ pressed: index === down, value: 0 })),
  ...changes,
});

test('the logo button is found on Xbox and PlayStation controllers', () => {
  const down = [
    pad('Xbox 360 Controller', 'standard', 16),
    pad('Xbox 360 Controller', 'standard', -1, { buttons: [...Array(16), { pressed: false, value: 0.6 }] }),
    pad('054c-0ce6 Wireless Controller', '', 12),
  ];
  const notDown = [
    pad('DualSense', 'standard', 12),
    pad('Unknown pad', '', 12),
    pad('Xbox 360 Controller', 'standard', 16, { connected: false }),
    pad('Short', '', 0, { buttons: [] }),
    pad('Throttle with a switch that stays down', '', 16),
  ];
  for (const one of down) assert.equal(logoButtonDown([null, ...notDown, one]), true, one.id);
  assert.equal(logoButtonDown([null, ...notDown]), false);
});
