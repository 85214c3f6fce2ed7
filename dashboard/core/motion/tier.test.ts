/*
 * Pins down, in tables of examples, how a renderer's name is classed, how the signals add up to a
 * tier, and how the result reads as a line of text.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { judgeRenderer, judgeTier, tierLine } from './tier.ts';

test('a renderer is known by its name', () => {
  const cases: Record<string, string> = {
    'ANGLE (Google, Vulkan 1.3.0 (SwiftShader Device (Subzero) (0x0000C0DE)), SwiftShader driver)': 'software',
    'Microsoft Basic Render Driver': 'software',
    'ANGLE (Intel, Intel(R) UHD Graphics 630 Direct3D11 vs_5_0)': 'integrated',
    'Intel(R) Iris(R) Xe Graphics': 'integrated',
    'AMD Radeon(TM) Graphics': 'integrated',
    'AMD Radeon RX Vega 56': '',
    'Intel(R) UHD Graphics with NVIDIA GeForce GTX 1650': '',
    'Intel(R) Arc A770': '',
    'NVIDIA RTX A2000': '',
    '': '',
  };
  for (const [name, kind] of Object.entries(cases)) {
    const { software, integrated } = judgeRenderer(name);
    // Software is asked first, then integrated; an empty kind means neither. The name goes along
    // as the message, so a failure tells which renderer it was.
    assert.equal((software && 'software') || (integrated && 'integrated') || '', kind, name);
  }
});

test('only a signal makes a machine weak, and the pinned tier wins', () => {
  // Zero and empty stand for "not known", and alone they leave the machine strong. Each case lays
  // its signals over this record, so 4 cores are judged with nothing else known.
  const silent = { forced: '', cores: 0, deviceMemory: 0, renderer: '', software: false, integrated: false };
  const cases: [Partial<typeof silent>, string][] = [
    [{}, 'strong'],
    [{ cores: 4 }, 'weak'],
    [{ cores: 6, deviceMemory: 4 }, 'strong'],
    [{ deviceMemory: 2 }, 'weak'],
    [{ integrated: true, cores: 16 }, 'weak'],
    [{ software: true, forced: 'strong' }, 'strong'],
    [{ software: true, forced: 'Strong' }, 'weak'],
    [{ forced: 'weak' }, 'weak'],
  ];
  for (const [signals, tier] of cases)
    assert.equal(judgeTier({ ...silent, ...signals }), tier, JSON.stringify(signals));

  // Unknown threads show as a question mark, while unknown memory and an unset pin are left out.
  assert.equal(tierLine({ ...silent, tier: 'strong' }), 'performance tier: strong (threads ?, no WebGL renderer)');
  assert.equal(
    tierLine({ ...silent, tier: 'weak', cores: 8, deviceMemory: 4, renderer: 'Card', forced: 'weak' }),
    'performance tier: weak (threads 8, deviceMemory 4GB, GPU "Card", forced weak)',
  );
});
