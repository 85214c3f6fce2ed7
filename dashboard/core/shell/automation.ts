// Lets an outside driver run the page without a user.

import { home } from '../../home/api.ts';
import { intake } from '../../intake/api.ts';
import { library } from '../../library/api.ts';
import { unopenedDoors } from '../feature.ts';
import { exposeHooks } from '../hooks.ts';
import { GAMES } from '../stores/library.ts';
import type { LibraryGame } from '../stores/model.ts';

/** Opens the detail window on the game with exactly this title; answers whether there is one. */
function openGame(title: string): boolean {
  const game = GAMES.find(candidate => candidate.title === title);
  if (game) library.ask.openDetail(game);
  return game !== undefined;
}

export const exposeAutomation = () =>
  exposeHooks({
    __unopenedDoors: unopenedDoors,
    __wiki: {
      resolve: (game: LibraryGame) => home.ask.resolveWiki(game),
      syncUrl: (game: LibraryGame) => home.ask.wikiSyncUrl(game),
      url: () => home.ask.wikiState()?.url,
      game: () => home.ask.wikiState()?.game,
      cache: () => home.ask.wikiState()?.cache,
      openGame,
    },
    __installedTest: {
      refresh: () => intake.ask.refreshSteamInstalled(true),
      state: () => Object.fromEntries(GAMES.filter(game => game.appid).map(game => [game.appid, game.installed])),
    },
  });
