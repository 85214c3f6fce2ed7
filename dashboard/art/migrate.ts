// Older versions kept their art verdicts in page storage; the host's resolver holds them now.
import { once, pageStorage } from '../core/stores/storage.ts';

const OLD_KEYS = [
  'zolvarin-steam-art-v1',
  'zolvarin-steam-alt-art-v1',
  'zolvarin-art-source-v1',
  'zolvarin-steam-logo-v1',
  'zolvarin-sgdb-cache-v3',
  'game-dashboard-steam-art-v1',
  'game-dashboard-steam-alt-art-v1',
  'game-dashboard-sgdb-cache-v3',
];

export const artMigrate = () =>
  once('zolvarin-art-rebuild-v1', () => {
    for (const key of OLD_KEYS) pageStorage()?.removeItem(key);
  });
