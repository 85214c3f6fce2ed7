// One play of a game's trailer: the first source by precedence, then the steps after a failure.
// Each source starts at most once and there is at most one fresh lookup, so it always comes to rest.
import { art } from '../../art/api.ts';
import { missedNetwork } from '../../core/network.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { ov } from '../../core/stores/overrides.ts';
import { trailerSteamEntry, ytEntry } from '../../core/stores/trailers.ts';
import { trailerDiag } from './log.ts';
import { ensureLiveTrailer, findStandIn, searchYtTrailer } from './lookup.ts';
import type { Screen } from './screen.ts';
import { trailerProvenNone, trailerSteamSettled } from './sources.ts';
import { chooseStream } from './stream-address.ts';

const UNNAMED = 'Official Trailer';
const COULD_NOT_START = "Trailer couldn't start in this app.";

/** The game has a source; the session lasts until the signal ends. */
export function playTrailer(game: LibraryGame, screen: Screen, signal: AbortSignal) {
  const { title } = game;
  let trailerTriedHls = false;
  let trailerTriedYt = false;
  let trailerTriedLookup = false;

  function startStream([name, hls]: [string, string]) {
    trailerTriedHls = true;
    const { address, isLocal } = chooseStream(game, name || UNNAMED, hls);
    let isCopyInDoubt = isLocal;
    screen.start('hls', { name: name || UNNAMED, source: address, title }, trouble => {
      if (isCopyInDoubt && trouble !== 'unclear') art.ask.pinStoreReportSuspect(game);
      isCopyInDoubt = false;
      fallBackToYouTube(!isLocal && trouble === 'gone');
    });
  }

  function startEmbed(id: string, name: string | undefined) {
    trailerTriedYt = true;
    screen.start('yt', { name: name || UNNAMED, source: id, title }, fallBackToSteam);
  }

  function stepToYouTube(): boolean {
    const entry = ytEntry(game);
    if (!entry || trailerTriedYt) return false;
    trailerDiag(`stepping to the YouTube trailer for ${title}`);
    startEmbed(...entry);
    return true;
  }

  function stepToSteam(): boolean {
    const entry = trailerSteamEntry(game);
    if (!entry || trailerTriedHls) return false;
    trailerDiag(`stepping to the Steam trailer for ${title}`);
    startStream(entry);
    return true;
  }

  function trailerFailed(status: string) {
    trailerDiag(`resting failure shown: ${status}`);
    screen.show({ isStarting: false, status, offersRetry: true });
    missedNetwork();
  }

  /** Answers what to call when the lookup has ended. A player that started late in the meantime is left to play. */
  function beginLookup(site: string, step: () => boolean) {
    trailerTriedLookup = true;
    screen.show({ isStarting: true, status: `Checking ${site} for this game's trailer…` });
    return () => {
      if (!signal.aborted && screen.hasFailed() && !step()) trailerFailed(COULD_NOT_START);
    };
  }

  /** A trailer that Steam still has keeps its place: another one stands in until the page restarts. */
  function fallBackToYouTube(isSteamsGone: boolean) {
    if (stepToYouTube()) return;
    if (trailerTriedLookup || trailerProvenNone(game)) return trailerFailed(COULD_NOT_START);
    const goOn = beginLookup('YouTube', stepToYouTube);
    const search = isSteamsGone ? searchYtTrailer(game, true) : findStandIn(game);
    void search.then(goOn, goOn);
  }

  function fallBackToSteam() {
    if (ov(game).trailerYt) {
      trailerDiag(
        `the owner's custom trailer for ${title} could not start; the automatic source is not substituted (owner pick outranks it)`,
      );
      return trailerFailed("Your custom trailer couldn't start in this app.");
    }
    if (stepToSteam()) return;
    if (!trailerTriedLookup && !trailerSteamSettled(game)) {
      return ensureLiveTrailer(game, beginLookup('Steam', stepToSteam));
    }
    if (!trailerSteamEntry(game))
      trailerDiag(`no Steam trailer exists for ${title} (proven by lookup); resting failure`);
    trailerFailed("YouTube would not play this game's trailer inside the app.");
  }

  const { trailerYt, trailerName } = ov(game);
  const [fromSteam, fromYouTube] = [trailerSteamEntry(game), ytEntry(game)];
  if (trailerYt) {
    trailerDiag(`playing the owner's custom trailer for ${title} (owner pick outranks the automatic source)`);
    startEmbed(trailerYt, trailerName);
  } else if (fromSteam) {
    trailerDiag(`playing the automatic Steam trailer for ${title} (no owner pick)`);
    startStream(fromSteam);
  } else if (fromYouTube) {
    trailerDiag(`playing the automatic YouTube trailer for ${title} (no owner pick)`);
    startEmbed(...fromYouTube);
  }
}
