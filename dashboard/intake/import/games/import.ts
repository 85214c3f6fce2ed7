// Adds the ticked games of a results list to the library: their art is looked up one by one, then all go in at once.
import { counted, messageOf } from '../../../../common/words.ts';
import { diagErrText, playbackDiag } from '../../../core/diag.ts';
import { inBatch } from '../../../core/events.ts';
import { addCustomGames, GAMES } from '../../../core/stores/library.ts';
import type { CustomGameRecord, LibraryGame } from '../../../core/stores/model.ts';
import { setInstalledFlags, takeSteamGames } from '../../../core/stores/steam-games.ts';
import { toast } from '../../../core/ui/toast.ts';
import { players } from '../../../players/api.ts';
import type { ImportArt } from '../../api.ts';
import { notSaved, startArtIntake } from '../../follow-up.ts';
import type { Listing } from '../results-list.ts';
import { beginWork, type ImportScope, setImportProgress, updateImportStatus } from '../scope.ts';
import { countedWere, leftUnselected } from '../words.ts';
import { enrichImportedGames } from './art.ts';
import { gameDuplicateTest, type ImportCandidate } from './duplicates.ts';
import { gameList } from './list.ts';

type FoundGame = ImportCandidate & ImportArt;

/** What is stored so far. */
interface Tally {
  imported: number;
  fromSteam: number;
  newGames: LibraryGame[];
}

const isSteamGame = ({ launcher, appid }: ImportCandidate) => launcher === 'steam' && Boolean(appid);

/** A sync may have brought one of them while the art was looked up; that one is only marked installed. */
function addSteamGames(candidates: ImportCandidate[], tally: Tally) {
  const inLibrary = new Map(GAMES.map(game => [game.appid, game]));
  const added = candidates.flatMap(({ name, appid }) =>
    appid && !inLibrary.has(appid) ? { title: name, appid, hours: '' } : [],
  );
  const games = added.length > 0 ? takeSteamGames({ added, areInstalled: true }) : [];
  if (!games) throw new Error(notSaved(`${counted(added.length, 'game')} from Steam`));
  setInstalledFlags(candidates.flatMap(({ appid }) => inLibrary.get(appid) ?? []));
  tally.imported += candidates.length;
  tally.fromSteam += games.length;
  tally.newGames.push(...games);
}

const recordOf = (game: FoundGame, number: number): CustomGameRecord => ({
  id: `import-${Date.now().toString(36)}-${number}`,
  name: game.name,
  platform: game.launcher,
  launcher: game.launcher,
  exe: game.exe,
  installDir: game.installDir,
  launch: game.launch,
  epicAppName: game.epicAppName,
  coverUrl: game.coverUrl,
  heroUrl: game.heroUrl,
  steamAppid: game.steamAppid,
  importSource: game.source || 'scan',
  installed: true,
});

/** The other card may have imported some of them while the art was looked up. */
function addOtherGames(found: FoundGame[], tally: Tally) {
  const importIsDuplicate = gameDuplicateTest(GAMES);
  const records = found
    .filter(game => !importIsDuplicate(game))
    .map((game, index) => recordOf(game, tally.imported + index));
  const games = records.length > 0 ? addCustomGames(records) : [];
  if (!games) throw new Error(notSaved(`${counted(records.length, 'game')} from outside Steam`));
  tally.imported += games.length;
  tally.newGames.push(...games);
}

function report({ imported, fromSteam }: Tally, { found, dupCount }: Listing<ImportCandidate>, scope: ImportScope) {
  playbackDiag(
    'library',
    `game import finished: ${imported} imported (${fromSteam} from Steam), ${dupCount} skipped as duplicates`,
  );
  updateImportStatus(
    `Imported ${counted(imported, 'new game')} (${fromSteam} from Steam, ` +
      `${imported - fromSteam} from other launchers / standalone). ` +
      `${countedWere(dupCount, 'found game')} already in your library and skipped.` +
      leftUnselected(found, 'game'),
    scope,
  );
  toast(`Imported ${counted(imported, 'new game')} into your Library.`);
}

function reportFailure(error: unknown, { imported }: Tally, scope: ImportScope) {
  playbackDiag(
    'library',
    `game import stopped part-way: ${diagErrText(error)} (${imported} imported before the error)`,
  );
  updateImportStatus(
    `Import stopped part-way: ${messageOf(error)}. ${counted(imported, 'game')} imported before the error.`,
    scope,
  );
}

export async function importFoundGames(scope: ImportScope) {
  const listing = gameList.listingOf(scope);
  const chosen = gameList.chosen(scope);
  if (!listing || chosen.length === 0) return;
  const endWork = beginWork(scope, `Importing ${counted(chosen.length, 'game')}. Pulling cover art…`, 0);
  const tally: Tally = { imported: 0, fromSteam: 0, newGames: [] };
  try {
    const fromElsewhere = chosen.filter(candidate => !isSteamGame(candidate));
    const others = await enrichImportedGames(fromElsewhere, done =>
      setImportProgress((100 * done) / fromElsewhere.length, scope),
    );
    inBatch(() => {
      addSteamGames(chosen.filter(isSteamGame), tally);
      addOtherGames(others, tally);
    });
    setImportProgress(100, scope);
    report(tally, listing, scope);
    // A folder scan may have filled the list meanwhile.
    if (gameList.listingOf(scope)?.found === listing.found) gameList.clear(scope);
  } catch (error) {
    reportFailure(error, tally, scope);
  }
  endWork();
  // After a failure the list's counts are out of date: only a new one enables the button.
  if (gameList.listingOf(scope) !== listing) gameList.updateAddBtn(scope);
  if (tally.newGames.length === 0) return;
  startArtIntake();
  players.ask.enrichNewGames(tally.newGames);
}
