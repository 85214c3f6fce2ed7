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
