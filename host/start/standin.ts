// The hub on any machine with Chromium. Its pretend PC lies beside the built application and stays.
// The PC's owner has used an older version of the hub, so the first start takes a whole library over.
import { join } from 'node:path';
import { createStandIn } from '../../platform/standin/index.ts';
import { madeUpLibrary } from '../../platform/standin/library.ts';
import { furnish } from '../../platform/standin/pc/furnished.ts';
import { runHost } from './start.ts';

const appDir = import.meta.dirname;
runHost(() => {
  const platform = createStandIn({
    appDir,
    pcFolder: join(appDir, '../.cache/pc'),
    args: process.argv.slice(2),
    oldStorage: madeUpLibrary(),
  });
  furnish(platform.pc);
  return platform;
});
