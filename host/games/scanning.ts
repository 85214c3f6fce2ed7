// Answers the dashboard's questions about what is installed: games, applications, launchers, Steam matches.
import type { HostHandlers } from '../../bridge/desktop.ts';
import type { AppRecord, KnownGame } from '../../bridge/games.ts';
import { readJson } from '../../common/bodies.ts';
import { trimmed } from '../../common/records.ts';
import { SERVICES } from '../../common/services.ts';
import type { HostParts } from '../parts.ts';
import { READER_HEADERS } from '../web.ts';
import { scanAllApps } from './apps/scan.ts';
import { scanLauncherGames } from './installed/scan.ts';
import { steamInstalledGames, steamRoots } from './installed/steam.ts';
import { detectLaunchers } from './launch/launchers.ts';
import { pickStoreMatch } from './store-match.ts';

/** What the Steam store says its apps are: "game", "software" and so on. */
export interface SteamAppTypes {
  types: Record<string, string>;
  /** Apps that the store does not know. */
  noEntry: string[];
}

interface ScanningParts extends Pick<HostParts, 'platform' | 'mainDiag' | 'getWindow'> {
  fetchSteamAppTypes(appids: string[]): Promise<SteamAppTypes>;
}

interface StoreSearchEntry {
  type?: string;
  id: number;
  name?: string;
  tiny_image?: string;
}

const isUsefulGame = (game: KnownGame | null): game is KnownGame =>
  Boolean(game?.name || game?.title || game?.installDir);

export function createScanning({ platform, mainDiag, getWindow, fetchSteamAppTypes }: ScanningParts) {
  const { windows, system, web } = platform;

  /** Steam lists its tools and its games alike among the installed programs; the store tells them apart. */
  async function withoutSteamGames(apps: AppRecord[], knownGames: KnownGame[]) {
    const appids = [...new Set(apps.flatMap(({ steamAppid }) => (steamAppid === undefined ? [] : String(steamAppid))))];
    if (appids.length === 0) return { apps, steamTypesUnknown: false, steamNoEntryAppids: [] };
    const { types, noEntry } = await fetchSteamAppTypes(appids);
    const failed = appids.filter(appid => !types[appid] && !noEntry.includes(appid));
    const report = (finding: string, ids: string[]) => {
      if (ids.length > 0) console.log(`[steam-types] ${finding}: ${ids.join(', ')}`);
    };
    report('Steam has no entry for appids (decided by name/known-games, not retried)', noEntry);
    report('type lookup genuinely failed for appids', failed);

    const knownAppids = new Set(knownGames.map(({ appid }) => String(appid)));
    const isApp = ({ steamAppid }: AppRecord) => {
      if (steamAppid === undefined) return true;
      const type = types[steamAppid];
      return type ? type === 'software' : !knownAppids.has(String(steamAppid));
    };
    return { apps: apps.filter(isApp), steamTypesUnknown: failed.length > 0, steamNoEntryAppids: noEntry };
  }

  return {
    async pickExe() {
      const path = await system.pickFile({
        title: 'Choose the game executable',
        filters: [
          { name: 'Executables', extensions: ['exe'] },
          { name: 'All files', extensions: ['*'] },
        ],
        parent: windows.focused() ?? getWindow(),
      });
      return { ok: true, path };
    },

    async steamInstalledAppids() {
      const games = steamInstalledGames(platform, await steamRoots(platform));
      return { ok: true, appids: games.map(({ appid }) => appid), games };
    },

    async scanApps({ knownGames }) {
      const games = (Array.isArray(knownGames) ? knownGames : []).filter(isUsefulGame);
      const found = await scanAllApps(platform, games);
      return { ok: true, ...found, ...(await withoutSteamGames(found.apps, games)) };
    },

    scanGames: async () => ({ ok: true, ...(await scanLauncherGames(platform)) }),

    detectLaunchers: async () => ({ ok: true, launchers: await detectLaunchers(platform) }),

    async steamMatch({ name }) {
      const asked = trimmed(name);
      if (!asked) return { ok: false, error: 'No name to match.' };
      const url = `${SERVICES.steamStore}/api/storesearch/?term=${encodeURIComponent(asked)}&cc=US&l=en`;
      const response = await web.fetch(url, { headers: READER_HEADERS, timeoutMs: 15_000 });
      if (!response.ok) {
        mainDiag('steam', `store search match failed for "${asked}": http ${response.status}`);
        return { ok: false, error: `Steam returned ${response.status}` };
      }
      const { items = [] } = (await readJson(response)) as { items?: StoreSearchEntry[] };
      const match = pickStoreMatch(
        asked,
        items.filter(({ type }) => type === 'app'),
      );
      if (!match) return { ok: false, error: 'notfound' };
      return { ok: true, appid: match.id, name: match.name ?? '', capsule: match.tiny_image ?? '' };
    },
  } satisfies Partial<HostHandlers>;
}
