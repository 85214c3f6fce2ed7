// The app scan: what Windows can uninstall, Store packages and Start Menu shortcuts, merged into one list
// without games, without side programs, and with each application once.
import type { AppRecord, AppScanResult, KnownGame } from '../../../bridge/games.ts';
import type { AppScanDiagnostics } from '../../../bridge/scans.ts';
import { nameIdentity, nameWords } from '../../../common/names.ts';
import { isInFolder, normWinPath } from '../../../common/paths.ts';
import type { Machine } from '../pc/machine.ts';
import { isGenericUtilityApp, isKnownGameTitle, isUnderKnownGamesFolder, knownGameTest } from './filters.ts';
import { leaveOut } from './left-out.ts';
import { wordsMatch } from './name-matching.ts';
import { scanRegistryApps } from './registry-apps.ts';
import { scanStartMenuApps } from './start-menu-apps.ts';
import { scanStoreApps } from './store-apps.ts';

/** A source that fails is left out; the others still count. */
const unlessFailed = async <Found>(scan: () => Found | Promise<Found>): Promise<Found | null> => {
  try {
    return await scan();
  } catch {
    return null;
  }
};

export async function scanAllApps(machine: Machine, knownGames: readonly KnownGame[] = []): Promise<AppScanResult> {
  const [registry, store, startMenu] = await Promise.all([
    unlessFailed(() => scanRegistryApps(machine)),
    unlessFailed(() => scanStoreApps(machine)),
    unlessFailed(() => scanStartMenuApps(machine)),
  ]);
  const diagnostics: AppScanDiagnostics = {
    registry: registry?.diagnostics ?? null,
    store: store?.diagnostics ?? null,
    startMenu: startMenu?.diagnostics ?? null,
    filtered: { games: 0, generic: 0, duplicates: 0 },
    filteredNames: { games: [], generic: [], duplicates: [] },
  };

  const isKnownGame = knownGameTest(knownGames);
  function whyGame(app: AppRecord): string {
    // Steam tells its programs from its games itself.
    if (app.steamAppid !== undefined) return '';
    if (isKnownGame(app)) return 'in your library';
    if (isKnownGameTitle(app.name)) return 'known game title';
    return isUnderKnownGamesFolder(app.installDir) ? 'inside a games folder' : '';
  }

  const shortcuts = startMenu?.apps ?? [];
  const shortcutTargets = shortcuts.map(({ exe }) => normWinPath(exe));
  /** An uninstall entry names a folder, and its program is guessed: shortcuts into that folder know the right one. */
  function isWrongGuess({ installDir, exe, steamAppid }: AppRecord): boolean {
    const inFolder = shortcutTargets.filter(target => isInFolder(target, installDir));
    return steamAppid === undefined && inFolder.length > 0 && !inFolder.includes(normWinPath(exe));
  }

  /** Uninstall entries write version and language into the name; the shortcut to the same program has the plain one. */
  const plainNames = new Map(shortcuts.flatMap(({ name, exe, args }) => (args ? [] : [[normWinPath(exe), name]])));
  const named = (app: AppRecord) => ({ ...app, name: plainNames.get(normWinPath(app.exe)) ?? app.name });

  /** Some apps start through their updater, and only the shortcut knows what to tell it. */
  function takeArguments({ name, exe, args }: AppRecord): void {
    const isSame = (app: AppRecord) =>
      nameIdentity(app.name) === nameIdentity(name) && normWinPath(app.exe) === normWinPath(exe);
    const kept = args && apps.find(isSame);
    if (kept) kept.args ??= args;
  }

  const apps: AppRecord[] = [];
  const keptWords: string[][] = [];
  const keptNames = new Set<string>();
  function takeNew(found: AppRecord[]): number {
    const before = apps.length;
    for (const app of found.filter(({ name }) => name)) {
      const [identity, words, gameReason] = [nameIdentity(app.name), nameWords(app.name), whyGame(app)];
      if (gameReason) leaveOut(diagnostics, 'games', `${app.name} (${gameReason})`);
      else if (isGenericUtilityApp(app.name)) leaveOut(diagnostics, 'generic', app.name);
      else if (!identity || keptNames.has(identity) || keptWords.some(kept => wordsMatch(kept, words))) {
        leaveOut(diagnostics, 'duplicates', app.name);
        takeArguments(app);
      } else {
        apps.push(app);
        keptNames.add(identity);
        keptWords.push(words);
      }
    }
    return apps.length - before;
  }
  const guesses = registry?.apps ?? [];
  for (const { name } of guesses.filter(isWrongGuess)) leaveOut(diagnostics, 'duplicates', name);
  // The order decides which of two finds for one application stays.
  const sources = {
    registry: takeNew(guesses.filter(app => !isWrongGuess(app)).map(named)),
    store: takeNew(store?.apps ?? []),
    startMenu: takeNew(shortcuts.toSorted((one, other) => one.name.length - other.name.length)),
  };
  return { apps, sources, diagnostics };
}
