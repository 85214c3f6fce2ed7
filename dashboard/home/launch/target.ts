// What Play opens: each game has at most one target, the first of these that it has.
import type { LaunchRequest, LaunchWay } from '../../../bridge/games.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { effExe, effLaunchUrl, effPlatform } from '../../core/stores/values.ts';

interface LaunchTarget extends LaunchWay {
  by: 'exe' | 'link' | 'launcher' | 'steam' | 'epic';
  appid?: number;
}

/** For a game of which only the name is known. The launcher opens and leaves the start to the user. */
const epicLaunchUrl = (appName: string) => `com.epicgames.launcher://apps/${appName}?action=launch`;

/** The Steam app whose art a game borrows starts another game, so it is never a target. */
export function launchTarget(game: LibraryGame): LaunchTarget | null {
  const [exe, url] = [effExe(game), effLaunchUrl(game)];
  // A program that a scan has found is no choice of the user.
  const isFound = Boolean(game.importSource) && exe === game.exe;
  if (exe && !isFound) return { by: 'exe', exe };
  if (url) return { by: 'link', url };
  if (game.launch) return { by: 'launcher', ...game.launch };
  if (exe) return { by: 'exe', exe };
  if (game.appid) return { by: 'steam', appid: game.appid };
  if (effPlatform(game) === 'epic' && game.epicAppName) return { by: 'epic', url: epicLaunchUrl(game.epicAppName) };
  return null;
}

export function launchRequest(game: LibraryGame, target: LaunchTarget): LaunchRequest {
  const { by: _, ...chosen } = target;
  return { appid: null, url: null, exe: null, ...chosen, name: game.title };
}

/** The launchers that start their games themselves. */
const ROUTES = new Map([
  ['epic', 'Opens the Epic Games Launcher'],
  ['ubisoft', 'Opens in Ubisoft Connect'],
  ['battlenet', 'Opens in Battle.net'],
  ['riot', 'Opens in the Riot Client'],
]);

/** One line on how Play opens the game. */
export function platformSub(game: LibraryGame): string {
  if (game.steamLocalOnly) return 'Installed on this PC';
  const lines = {
    exe: 'Launches its executable',
    link: effPlatform(game) === 'steam' ? 'Launches through Steam' : 'Opens its launch link',
    launcher: ROUTES.get(game.platform) ?? 'Launches its executable',
    steam: 'Launches through Steam',
    epic: 'Opens the Epic Games Launcher',
    none: game.importSource ? 'No launch link yet' : 'Added by hand. No launch link yet',
  };
  return lines[launchTarget(game)?.by ?? 'none'];
}
