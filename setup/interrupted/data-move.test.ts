/*
 * Moves a library from each older place into the Zolvarin folder while one disk operation after
 * another fails or stops. Each round starts the hub once on the faulty disk and twice on the sound
 * one, and what an earlier start saved must still be there in the later ones.
 */
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import type { BlockingFiles } from '../../platform/platform.ts';
import { writeDataLocationMarker } from '../data/folder.ts';
import { migrateDataFolder } from '../data/migration.ts';
import { contentsOf, layIn } from '../testing.ts';

import { atEveryOperation, disk, LIBRARY } from './testing.ts';

const OLDER = ['com.dunmarrow.zolvarin', 'com.dunmarrow.brisvalegamehub', 'zolvarin-hub'];
const BESIDE_PROGRAM = ['Hub/data', 'Hub/versions/0.7.0/data'];

for (const source of [...OLDER, ...BESIDE_PROGRAM]) {
  test(`the data move from ${source}, interrupted anywhere, loses nothing`, () =>
    atEveryOperation(
      folder => {
        layIn(disk, join(folder, source), LIBRARY);
        layIn(disk, join(folder, 'Zolvarin'), { 'last-install-result.json': '{}' });
      },
      (folder, { files, state }) => {
        const played: Record<string, string> = {};
        // Returns null when the move reports failure or the faulty disk has stopped, since a dead
        // process saves nothing; otherwise played grows for the next session to check.
        function startHub(on: BlockingFiles, session: string) {
          const { ok, dataDir } = migrateDataFolder(on, folder, join(folder, 'Hub/versions/0.7.0'));
          if (ok) writeDataLocationMarker(on, folder, dataDir);
          if (!ok || (on === files && state.stopped)) return null;
          const found = contentsOf(disk, dataDir);
          for (const [name, text] of Object.entries({ ...LIBRARY, ...played })) assert.equal(found[name], text, name);
          played[session] = 'saved by the hub';
          layIn(disk, dataDir, played);
          return dataDir;
        }
        startHub(files, 'first');
        for (const session of ['second', 'third']) assert.equal(startHub(disk, session), join(folder, 'Zolvarin'));
        // The OLDER folders must be gone by now, while the data folders beside the program must
        // still exist.
        assert.equal(disk.exists(join(folder, source)), BESIDE_PROGRAM.includes(source));
      },
    ));
}
