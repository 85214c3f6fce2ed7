/*
 * Checks how saved settings are taken back field by field, how an older record is brought up to
 * date once, and how loading and saving behave when storage fails. `settings` is one shared
 * object, but each load assigns all its fields, so nothing carries over from the load before.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { contentsOf, storageOf, useStorage } from '../../../tests/storage.ts';
import { diagLines, diagStats } from '../diag.ts';
import { on } from '../events.ts';
import { loadSettings, SET_KEY, saveSettings, settings, takeSettings } from './settings.ts';

test('each saved field is taken back only when it fits', () => {
  // Numbers are clamped, so 1.7 gives 1, while a choice must match exactly: 25 is not offered and
  // falls back to 15. `cardTheme` accepts any text, and a list loses only its unfit items.
  const cases: [field: keyof typeof settings, saved: unknown, taken: unknown][] = [
    ['screensaverMinutes', 25, 15],
    ['screensaverMinutes', '15', 15],
    ['screensaverMinutes', 60, 60],
    ['uiVolume', 1.7, 1],
    ['uiVolume', -0.2, 0],
    ['uiVolume', '0.9', 0.5],
    ['bgBlur', 55, 40],
    ['glassStrength', 0, 0],
    ['auroraTheme', 'Midnight', 'brisvale'],
    ['auroraTheme', 'midnight', 'midnight'],
    ['cardTheme', 'anything', 'anything'],
    ['hoverMusic', 'false', true],
    ['hoverMusic', false, false],
    ['importDrives', ['C:', 4, 'D:'], ['C:', 'D:']],
    ['importDrives', 'C:', []],
  ];
  for (const [field, saved, taken] of cases) {
    assert.deepEqual(takeSettings({ [field]: saved })[field], taken, `${field} ${JSON.stringify(saved)}`);
  }
  assert.equal('masterVolume' in takeSettings({ masterVolume: 1 }), false);
  // Adding or removing a field means changing this count.
  assert.equal(Object.keys(settings).length, 38);
});

function load(entries: Record<string, unknown>) {
  const storage = storageOf(entries);
  useStorage(storage);
  loadSettings();
  return contentsOf(storage)[SET_KEY] as typeof settings | undefined;
}

test('a first start stores nothing, an older record gets its levels put back once', () => {
  assert.equal(load({}), undefined);
  assert.equal(settings.volReset0218, true);

  const upgraded = load({ [SET_KEY]: { uiVolume: 0.9, musicVolume: 0.9, padSnap: true, profileName: 'Kim' } });
  assert.deepEqual([settings.uiVolume, settings.musicVolume, settings.padSnap], [0.5, 0.2, false]);
  // The chain yields the name only when both reset flags were stored as true.
  assert.equal(upgraded?.volReset0218 && upgraded.expReset052 && upgraded.profileName, 'Kim');

  load({ [SET_KEY]: { uiVolume: 0.9, padSnap: true, volReset0218: true, expReset052: true } });
  assert.deepEqual([settings.uiVolume, settings.padSnap], [0.9, true]);
});

test('a damaged record and a full storage leave the settings usable', () => {
  load({ [SET_KEY]: '{"uiVolume":' });
  assert.match(
    diagLines().at(-1) ?? '',
    /^\[settings\] saved settings could not be read \(.+\); the built-in defaults are in use$/,
  );
  assert.equal(settings.uiVolume, 0.5);

  useStorage(storageOf({}, 10));
  let told = 0;
  on('saveFailed', () => told++);
  saveSettings();
  assert.equal(told, 1);
  assert.match(diagLines().at(-1) ?? '', /^\[settings\] settings save failed \(QuotaExceededError: .+\)$/);
  // One failed read and one failed save.
  assert.equal(diagStats().settings?.failures, 2);
});
