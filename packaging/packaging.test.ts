/*
 * Checks two guards of the packaging. The first test lays out a small fake Electron folder of
 * empty files, looks at the names in the copy, then adds an unknown library that must stop it. The
 * second fills in the shared build settings and watches the complaint about a missing update feed
 * disappear.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { BUILD } from '../common/services.ts';
import { copyDistribution } from './payload.ts';
import { missingFeed } from './release.ts';

test('Electron’s files take our names, and one that no install would copy stops the packaging', async t => {
  const folder = mkdtempSync(join(tmpdir(), 'packaging-'));
  t.after(() => rmSync(folder, { recursive: true }));
  const distribution = join(folder, 'electron');
  mkdirSync(join(distribution, 'resources'), { recursive: true });
  // 'version' is in the list of files left out, so it is missing from the copy, as is
  // default_app.asar one folder deeper.
  const names = ['electron.exe', 'electron_wer.dll', 'dxil.dll', 'electron_runtime.dll', 'LICENSE', 'version'];
  for (const name of [...names, 'resources/default_app.asar']) writeFileSync(join(distribution, name), '');

  await copyDistribution(distribution, join(folder, 'payload'));
  assert.deepEqual(readdirSync(join(folder, 'payload'), { recursive: true }).sort(), [
    'LICENSE.electron.txt',
    'Zolvarin.exe',
    'Zolvarin_wer.dll',
    'dxil.dll',
    'electron_runtime.dll',
    'resources',
  ]);

  // No list names this file, so the copy must refuse and say which one it is.
  writeFileSync(join(distribution, 'new_library.dll'), '');
  await assert.rejects(copyDistribution(distribution, join(folder, 'other')), /leave out new_library\.dll/);
});

test('a Setup whose hubs could never update is told from a release', t => {
  // `BUILD` is one object shared by its importers, so its values are put back afterwards.
  const own = { ...BUILD };
  t.after(() => Object.assign(BUILD, own));
  assert.match(missingFeed('alpha'), /UPDATE_FEED_URL/);
  assert.match(missingFeed('personal'), /REPO_OWNER/);
  Object.assign(BUILD, { UPDATE_FEED_URL: 'https://updates.example/hub/', REPO_OWNER: 'some-one' });
  assert.deepEqual(['alpha', 'personal'].map(missingFeed), ['', '']);
});
