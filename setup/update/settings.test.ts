/*
 * Checks the update settings against real files in a made-up platform's folders: the wording of
 * failures, the updater's config file and the place of the packed token. The channel file is
 * written before the settings are created, because they read it once at that moment.
 */
import assert from 'node:assert/strict';
import { readFileSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { makeUpPlatform } from '../../tests/made-up-platform.ts';
import { createUpdateSettings, readBakedToken } from './settings.ts';

function settingsOf(t: TestContext, channel: string) {
  const pc = makeUpPlatform(t);
  writeFileSync(join(pc.root, 'App/channel.json'), JSON.stringify({ channel }));
  const log: string[] = [];
  const mainDiag = (tag: string, message: string) => void log.push(`[${tag}] ${message}`);
  return { ...pc, log, settings: createUpdateSettings({ platform: pc.platform, mainDiag }) };
}

test('a failure without words of its own is told by the updater’s last error', t => {
  const { settings, updaterEvents, log } = settingsOf(t, 'alpha');
  // No updater event has come yet, so there is nothing to fall back on.
  assert.equal(settings.updaterErrorDetail(new Error()), '');
  updaterEvents.emit('error', new TypeError('the feed is empty'));
  assert.equal(settings.updaterErrorDetail(new Error()), 'the feed is empty');
  // An error's own message wins over the remembered one and is cut from 400 characters to 300.
  assert.equal(settings.updaterErrorDetail(new Error('x'.repeat(400))), 'x'.repeat(300));
  // Only the event writes to the log; asking for a detail does not.
  assert.deepEqual(log, ['[app] updater error: TypeError: the feed is empty']);
});

test('the updater finds its feed in the data folder, written only when it changes', t => {
  const { settings, platform } = settingsOf(t, 'alpha');
  const file = join(platform.app.profileDir(), 'app-update.yml');
  settings.ensureUpdaterConfig();
  const text = readFileSync(file, 'utf8');
  assert.match(text, /^provider: generic\nurl: https:\S+\nupdaterCacheDirName: zolvarin-hub-updater\n$/);

  // Sets the file's time to one second after the epoch, which reads back as 1000 milliseconds. A
  // rewrite would move it to the present.
  utimesSync(file, 1, 1);
  settings.ensureUpdaterConfig();
  assert.equal(statSync(file).mtimeMs, 1000);
  // Any differing text counts as changed and is replaced whole.
  writeFileSync(file, 'provider: github\n');
  settings.ensureUpdaterConfig();
  assert.equal(readFileSync(file, 'utf8'), text);
});

test('the token of a private release repository lies outside the served folder', t => {
  const { platform, root } = makeUpPlatform(t);
  writeFileSync(join(root, 'App/build-secrets.json'), '{"BAKED_GH_TOKEN":"served"}');
  // A token in the served folder is ignored as if there were none.
  assert.equal(readBakedToken(platform), '');
  writeFileSync(join(root, 'Resources/build-secrets.json'), '{"BAKED_GH_TOKEN":"hidden"}');
  assert.equal(readBakedToken(platform), 'hidden');
});
