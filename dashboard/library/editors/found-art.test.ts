import '../../../tests/made-up-host.ts';
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { contentsOf, storageOf, useStorage } from '../../../tests/storage.ts';
import { addCustomGames } from '../../core/stores/library.ts';
import { pretend } from '../../core/testing.ts';
import type { ImportArt } from '../../intake/api.ts';
import { intake } from '../../intake/api.ts';
import { findOwedArt } from './found-art.ts';

test('a game added while Steam did not answer gets its cover later', async () => {
  const storage = storageOf({});
  useStorage(storage);
  addCustomGames([
    { id: 'a', name: 'Ember Tide', steamAppid: 0 },
    { id: 'b', name: 'Settled', steamAppid: null },
    { id: 'c', name: 'Gwent', coverUrl: 'own', steamAppid: 0 },
  ]);
  const asked: string[] = [];
  let found: ImportArt = { coverUrl: '', heroUrl: '', steamAppid: 0 };
  pretend(intake, {
    async enrichImportedGame({ name }) {
      asked.push(name);
      return found;
    },
  });
  await findOwedArt();
  // Taking the names out empties the list, so the next check sees later questions only.
  assert.deepEqual(asked.splice(0), ['Ember Tide'], 'Steam is still silent');

  found = { coverUrl: 'cover', heroUrl: '', steamAppid: 70 };
  for (const _ of [1, 2]) await findOwedArt();
  assert.deepEqual(asked, ['Ember Tide', 'Gwent']);
  assert.deepEqual(contentsOf(storage)['zolvarin-custom-games-v1'], [
    { id: 'a', name: 'Ember Tide', coverUrl: 'cover', steamAppid: 70 },
    { id: 'b', name: 'Settled', steamAppid: null },
    { id: 'c', name: 'Gwent', coverUrl: 'own', steamAppid: 70 },
  ]);
});
