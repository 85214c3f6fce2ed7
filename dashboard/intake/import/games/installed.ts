// Decides what a game scan proves about the library's games: which are installed, and where.
import { normWinPath } from '../../../../common/paths.ts';
import type { GamePlace } from '../../../core/stores/library.ts';
import type { LibraryGame } from '../../../core/stores/model.ts';
import { FOLDER_SCAN_SOURCE } from '../manual/folder-scan.ts';
import { gameDuplicateTest, type ImportCandidate } from './duplicates.ts';

/** The launchers whose installs the scan can vouch for. */
const SCAN_LAUNCHERS = ['steam', 'epic', 'gog', 'ubisoft', 'ea', 'xbox', 'battlenet', 'riot'];

/** Whose games each source of the scan finds. */
const LAUNCHERS_OF_SOURCE = new Map([
  ['steam', ['steam']],
  ['epic', ['epic']],
  ['registry', ['gog', 'ubisoft', 'ea']],
  ['ubisoft-folder', ['ubisoft']],
  ['battlenet', ['battlenet']],
  ['xbox', ['xbox']],
  ['riot', ['riot']],
  ['games-folders', ['xbox', 'battlenet', 'riot']],
]);

/** Such a game was added because the scan misses it. */
const isAddedByHand = ({ userAdded, importSource }: LibraryGame) =>
  userAdded && (!importSource || importSource === FOLDER_SCAN_SOURCE);

/** Whether the scan would have found the game if it were installed. */
function isCoveredByScan(game: LibraryGame, failedLaunchers: Set<string>): boolean {
  if (isAddedByHand(game)) return false;
  const launchers = [game.appid ? 'steam' : '', game.platform, game.launcher ?? ''];
  return launchers.some(id => SCAN_LAUNCHERS.includes(id)) && !launchers.some(id => failedLaunchers.has(id));
}

/** `errors` are the scan's texts "<source>: <reason>": a source that failed proves nothing. */
export function installedChanges(games: readonly LibraryGame[], found: ImportCandidate[], errors: string[]) {
  const failedLaunchers = new Set(errors.flatMap(error => LAUNCHERS_OF_SOURCE.get(error.split(':')[0] ?? '') ?? []));
  const matched = new Set(found.map(gameDuplicateTest(games)));
  return {
    marked: games.filter(game => !game.installed && matched.has(game)),
    unmarked: games.filter(game => game.installed && !matched.has(game) && isCoveredByScan(game, failedLaunchers)),
  };
}

const isSamePath = (one = '', other = '') => one !== '' && normWinPath(one) === normWinPath(other);

const isInPlace = (game: LibraryGame, { exe, installDir }: ImportCandidate) =>
  isSamePath(game.installDir, installDir) || isSamePath(game.exe, exe);

/** A game in a "Games" folder whose launcher the scan did not know yet: its program may refuse to start without it. */
const hadNoLauncher = ({ importSource }: LibraryGame) => importSource === 'games-folder-standalone';

/** Imported games that have moved since, or that an earlier scan knew less about. What the user typed stays. */
export function movedGames(games: readonly LibraryGame[], found: readonly ImportCandidate[]) {
  const importIsDuplicate = gameDuplicateTest(games);
  const matches = found.flatMap(candidate => {
    const game = importIsDuplicate(candidate);
    if (!game?.importSource) return [];
    const isOfLauncher = game.launcher === candidate.launcher || (hadNoLauncher(game) && isInPlace(game, candidate));
    return isOfLauncher ? { game, candidate } : [];
  });
  const inPlace = matches.filter(({ game, candidate }) => isInPlace(game, candidate));
  const settled = new Set(inPlace.map(({ game }) => game));
  // The name alone may be another copy's: the user has picked this one's folder, or the scan has found both.
  const elsewhere = matches.filter(({ game }) => !settled.has(game) && !isAddedByHand(game));

  const moved = new Map<LibraryGame, GamePlace>();
  for (const { game, candidate } of [...inPlace, ...elsewhere]) {
    const { installDir, launch } = candidate;
    const place = { exe: candidate.exe || game.exe, installDir, launch };
    const known = { exe: game.exe, installDir: game.installDir, launch: game.launch };
    if (!moved.has(game) && JSON.stringify(place) !== JSON.stringify(known)) moved.set(game, place);
  }
  return moved;
}
