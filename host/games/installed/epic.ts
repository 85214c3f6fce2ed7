// Epic's old launcher writes one JSON manifest per installed item; games are told from add-ons and engine parts.
import type { GameRecord, LaunchWay } from '../../../bridge/games.ts';
import { textOf, textsOf } from '../../../common/records.ts';
import { joinPath } from '../../../platform/paths.ts';
import { listFiles, type Machine, readJson } from '../pc/machine.ts';

interface EpicManifest {
  DisplayName?: unknown;
  InstallLocation?: unknown;
  LaunchExecutable?: unknown;
  AppName?: unknown;
  CatalogNamespace?: unknown;
  CatalogItemId?: unknown;
  AppCategories?: unknown;
  CompatibleApps?: unknown;
  TechnicalType?: unknown;
  bIsIncompleteInstall?: unknown;
}

const isLauncherItself = ({ DisplayName, AppName }: EpicManifest) =>
  textOf(DisplayName).toLowerCase().includes('epic games launcher') || AppName === 'EpicGamesLauncher';

/** Add-ons, engines with their plugins, and tools are noted like games. */
function isNoGame({ AppCategories, CompatibleApps, TechnicalType }: EpicManifest): boolean {
  const categories = textsOf(AppCategories).map(category => category.toLowerCase());
  const isLaunchableAddOn = categories.includes('addons/launchable');
  return (
    (Array.isArray(AppCategories) && !categories.includes('games') && !isLaunchableAddOn) ||
    (categories.includes('addons') && !isLaunchableAddOn) ||
    categories.includes('plugins') ||
    categories.includes('plugins/engine') ||
    textsOf(CompatibleApps).some(app => app.startsWith('UE_')) ||
    textOf(TechnicalType).toLowerCase().includes('plugins/engine')
  );
}

/** Many games ask Epic who is playing, and end at once when their program is opened without it. */
function launchWay({ CatalogNamespace, CatalogItemId, AppName }: EpicManifest): LaunchWay | undefined {
  const ids = [CatalogNamespace, CatalogItemId, AppName].map(textOf);
  const game = ids.map(encodeURIComponent).join('%3A');
  return ids.every(Boolean) ? { url: `com.epicgames.launcher://apps/${game}?action=launch&silent=true` } : undefined;
}

export function epicGame(manifest: EpicManifest): GameRecord | null {
  const [name, installDir] = [textOf(manifest.DisplayName), textOf(manifest.InstallLocation)];
  if (!name || !installDir || isLauncherItself(manifest) || isNoGame(manifest)) return null;
  if (manifest.bIsIncompleteInstall === true) return null;
  const program = textOf(manifest.LaunchExecutable);
  return {
    launcher: 'epic',
    name,
    appid: null,
    installDir,
    exe: program && joinPath(installDir, program),
    launch: launchWay(manifest),
    epicAppName: textOf(manifest.AppName),
    source: 'epic-manifest',
  };
}

export const scanEpic = (machine: Machine, manifestsFolder: string): GameRecord[] =>
  listFiles(machine, manifestsFolder, '.item')
    .map(file => epicGame((readJson(machine, file) ?? {}) as EpicManifest))
    .filter(game => game !== null);
