// What Play opens: each game has at most one target, the first of these that it has.
import type { LaunchRequest } from '../../../bridge/games.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { effExe, effLaunchUrl, effPlatform } from '../../core/stores/values.ts';

type LaunchTarget =
  | { by: 'exe'; exe: string }
  | { by: 'link'; url: string }
  | { by: 'steam'; appid: number }
  | { by: 'epic'; url: string };

const epicLaunchUrl = (appName: string) => `com.epicgames.launcher://apps/${appName}?action=launch`;

/** The Steam app whose art a game borrows starts another game, so it is never a target. */
export function launchTarget(game: LibraryGame): LaunchTarget | null {
  const [exe, url] = [effExe(game), effLaunchUrl(game)];
  if (exe) return { by: 'exe', exe };
  if (url) return { by: 'link', url };
  if (game.appid) return { by: 'steam', appid: game.appid };
  if (effPlatform(game) === 'epic' && game.epicAppName) return { by: 'epic', url: epicLaunchUrl(game.epicAppName) };
  return null;
}

export function launchRequest(game: LibraryGame, target: LaunchTarget): LaunchRequest {
  const { by: _, ...chosen } = target;
  return { appid: null, url: null, exe: null, ...chosen, name: game.title };
}

const ROUTES = new Map([
  ['epic', 'Opens the Epic Games Launcher'],
  ['gog', 'Opens in GOG Galaxy'],
  ['ubisoft', 'Opens in Ubisoft Connect'],
  ['ea', 'Opens in the EA app'],
  ['xbox', 'Opens in the Xbox app'],
  ['battlenet', 'Opens in Battle.net'],
  ['riot', 'Opens in the Riot Client'],
  ['rockstar', 'Opens in the Rockstar Games Launcher'],
  ['steam', 'Launches through Steam'],
]);

/** One line on how Play opens the game. */
export function platformSub(game: LibraryGame): string {
  const platform = effPlatform(game);
  if (game.steamLocalOnly) return 'Installed on this PC';
  if (effLaunchUrl(game)) return platform === 'steam' ? 'Launches through Steam' : 'Opens its launch link';
  if (effExe(game)) return 'Launches its executable';
  return ROUTES.get(platform) ?? 'Added by hand. No launch link yet';
}
