// Where Steam keeps a game's pictures. Newer games have theirs in hash folders, and nothing at the classic addresses.
import { createHash } from 'node:crypto';
import type { MadeUpGame } from '../catalog.ts';

export const isNewerGame = ({ year }: MadeUpGame) => year >= 2026;

/** The file's path below the game's folder. */
export function assetPath(game: MadeUpGame, file: string) {
  if (!isNewerGame(game)) return file;
  return `${createHash('sha1').update(`${game.appid}/${file}`).digest('hex')}/${file}`;
}

export const assetUrl = (game: MadeUpGame, file: string) =>
  `https://shared.steamstatic.com/store_item_assets/steam/apps/${game.appid}/${assetPath(game, file)}`;

/** The picture of a front-page spotlight stands upright. Its folder tells us the game. */
export const spotlightUrl = ({ appid }: MadeUpGame) =>
  `https://shared.akamai.steamstatic.com/store_item_assets/steam/spotlights/${String(appid).padStart(24, '0')}/${createHash('sha1').update(`${appid}`).digest('hex')}/vertical_capsule_english.jpg?t=1760000000`;
