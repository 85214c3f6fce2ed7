// Which program of an install folder starts it.
import { bareName, bareTitleFor, cleanExeBase, isNamedAfter } from '../../../common/names.ts';
import { isPartOfGame, SIDE_PROGRAM_PREFIXES, SIDE_PROGRAM_WORDS } from '../../../common/side-programs.ts';
import type { Folder } from './machine.ts';

/** Named like a side program, it is Riot's client itself; what is named "Riot Client" beside it opens half a window. */
const RIOT_CLIENT = 'riotclientservices';

/** Whether a file is a side program, unless it carries the application's own name. */
export function isAppExeSkipped(fileName: string, appName: string): boolean {
  const ownName = bareName(cleanExeBase(fileName));
  if (ownName && [bareTitleFor(ownName, appName), RIOT_CLIENT].includes(ownName)) return false;
  const bare = bareName(fileName);
  return (
    SIDE_PROGRAM_PREFIXES.some(start => bare.startsWith(start)) || SIDE_PROGRAM_WORDS.some(part => bare.includes(part))
  );
}

interface Candidate {
  folder: Folder;
  file: string;
  score: number;
}

function likeness(file: string, title: string): number {
  const base = bareName(cleanExeBase(file));
  const nameKey = bareTitleFor(base, title);
  const isWhole = isPartOfGame(base) ? 0 : 1;
  if (!base || !nameKey) return isWhole;
  return (base.includes(nameKey) ? 100 : 0) + (isNamedAfter(base, nameKey) ? 100 : 0) + isWhole;
}

/** The best score, then the largest file, then the first listed. */
function choose(candidates: Candidate[]): string {
  const bestScore = candidates.reduce((best, { score }) => Math.max(best, score), 0);
  const finalists = candidates.filter(({ score }) => score === bestScore);
  const sizeOf = ({ folder, file }: Candidate) => (finalists.length > 1 ? folder.sizeOf(file) : 0);
  let best: { candidate: Candidate; size: number } | undefined;
  for (const candidate of finalists) {
    const size = sizeOf(candidate);
    if (!best || size > best.size) best = { candidate, size };
  }
  return best ? best.candidate.folder.pathOf(best.candidate.file) : '';
}

/** The program that starts what is installed here, else the best one a level below; "" when there is none. */
export function findAppExe(installed: Folder, displayName: string): string {
  const candidatesIn = (folder: Folder): Candidate[] =>
    folder
      .programs()
      .filter(file => !isAppExeSkipped(file, displayName))
      .map(file => ({ folder, file, score: likeness(file, displayName) }));
  return choose(candidatesIn(installed)) || choose(installed.folders().flatMap(candidatesIn));
}

/** Whether the folder has a program that is named like it, or the folder like its program. */
export const holdsItsProgram = (folder: Folder) =>
  folder
    .programs()
    .map(file => bareName(cleanExeBase(file)))
    .some(program => isNamedAfter(program, bareTitleFor(program, folder.name)));

/**
 * The largest program of a folder that is known to be a game; "" when there is none.
 * Unity's crash handler is larger than many games.
 */
export const findXboxExe = (game: Folder): string =>
  choose(game.programs().map(file => ({ folder: game, file, score: /crash/i.test(file) ? 0 : 1 })));
