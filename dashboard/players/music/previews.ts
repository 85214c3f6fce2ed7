// Which 30-second preview a game gets, and what follows when it will not play:
// one reload, then a fresh address for the same song, then, unless the owner picked it, another song.
import { art } from '../../art/api.ts';
import { musicDiag } from '../../core/diag.ts';
import { missedNetwork } from '../../core/network.ts';
import { bakedTrack } from '../../core/stores/baked.ts';
import type { LibraryGame, MusicTrack } from '../../core/stores/model.ts';
import { ov, setOv } from '../../core/stores/overrides.ts';
import type { Clock } from '../clock.ts';
import type { Decks } from './decks.ts';
import { type MusicSearchResult, musicNorm, type ThemePickDetail } from './picker.ts';
import { fetchMusicPick, musicItunesTerm, refreshSameTrack, trackOf } from './search.ts';
import { hasOwnerPick, type NowPlaying, PROVEN_MS, SEARCH_SETTLE_MS, type Turn } from './turn.ts';

/** Ends the ladder even where every search answers with a new address that is dead too. */
const MOST_DEAD_ADDRESSES = 4;

const PICK_IS_GONE =
  "That song's preview link stopped working and a fresh copy could not be found. Your pick is still saved; pick the song again in Customize to relink it.";

const PICK_IS_OUT_OF_REACH = "That song's preview could not be loaded just now. Your pick is still saved.";

const songText = ({ trackName = '', artistName = '' }: MusicSearchResult) => `"${trackName}" by ${artistName}`;

function pickLine(title: string, { track, pass, score, runnerUp, runnerUpScore }: ThemePickDetail) {
  if (!track) return `auto-found nothing for ${title}`;
  const second = runnerUp ? `; runner-up ${songText(runnerUp)}, score ${runnerUpScore}` : '';
  return `auto-found for ${title}: ${songText(track)} (${pass} pass, score ${score}${second})`;
}

export type Previews = ReturnType<typeof createPreviews>;

export function createPreviews(clock: Clock, decks: Decks, { renderMusicLine, setMusicNote }: NowPlaying) {
  /** By game key, for the page's life. Null is proof that the game has no theme, which a failed search is not. */
  const musicCache = new Map<string, MusicTrack | null>();
  /** By game key, while they run. */
  const searches = new Map<string, Promise<void>>();
  /** Not searched for again either, until there is a network again or the page restarts. */
  const failedSearches = new Set<string>();

  function noteFailedSearch({ key }: LibraryGame) {
    failedSearches.add(key);
    missedNetwork();
  }

  function playMusicFor(turn: Turn, track: MusicTrack) {
    const { game, deadAddresses } = turn;
    renderMusicLine(game, track, 'preview');
    if (!turn.maySound) return;
    if (track.previewUrl) art.ask.notePlayedPreview(game, { ...track });
    const stored = art.ask.musicPlayUrlFor(game, track);
    const address = stored && !deadAddresses.has(stored) ? stored : (track.previewUrl ?? '');
    let reloadedAt: number | undefined;
    decks.play(address, hasPlayed => {
      if (reloadedAt === undefined || (hasPlayed && clock.now() - reloadedAt >= PROVEN_MS)) {
        reloadedAt = clock.now();
        return decks.reload();
      }
      decks.silenceDecks(0);
      deadAddresses.add(address);
      void recover(turn, track);
    });
  }

  /** A current address for the same song, if one is found. */
  async function refreshTrack({ game }: Turn, track: MusicSearchResult) {
    const fresh = await refreshSameTrack(track);
    if (fresh === undefined) noteFailedSearch(game);
    return fresh;
  }

  /** Makes it the game's preview for the page's life. */
  function adopt(turn: Turn, track: MusicTrack) {
    musicCache.set(turn.game.key, track);
    playMusicFor(turn, track);
  }

  const isWorthTrying = ({ deadAddresses }: Turn, track: MusicTrack) =>
    !deadAddresses.has(track.previewUrl) && deadAddresses.size < MOST_DEAD_ADDRESSES;

  async function recover(turn: Turn, failed: MusicTrack) {
    const { game, signal } = turn;
    // Only a new full song starts over: the one that this preview stands in for has just failed.
    if (ov(game).musicYt !== turn.musicYt) return turn.startOver();
    if (!failed.previewUrl) return autoFindAfterFailure(turn, hasOwnerPick(game));

    const name = failed.trackName || '?';
    musicDiag(`preview failed for ${game.title}: "${name}" at ${failed.previewUrl} — refreshing the same song`);
    const fresh = await refreshTrack(turn, failed);
    if (signal.aborted) return;
    if (!fresh || !isWorthTrying(turn, fresh)) {
      musicDiag(`same-song refresh found nothing for ${game.title}`);
      return autoFindAfterFailure(turn, hasOwnerPick(game));
    }
    musicDiag(`refreshed "${fresh.trackName}" for ${game.title} -> ${fresh.previewUrl}`);
    const { musicTrack } = ov(game);
    if (!musicTrack || musicNorm(musicTrack.trackName) !== musicNorm(failed.trackName)) return adopt(turn, fresh);
    setOv(game, { musicTrack: fresh });
    playMusicFor(turn, fresh);
  }

  async function autoFindAfterFailure(turn: Turn, wasOwnerPick: boolean) {
    const { game, signal } = turn;
    if (wasOwnerPick) {
      renderMusicLine(game, null);
      setMusicNote(failedSearches.has(game.key) ? PICK_IS_OUT_OF_REACH : PICK_IS_GONE);
      return musicDiag(
        `manual pick for ${game.title} could not be refreshed; record left unchanged, nothing substituted`,
      );
    }
    const term = musicItunesTerm(game);
    const track = term ? trackOf((await fetchMusicPick(term, game.title)).track) : null;
    if (signal.aborted) return;
    if (!track || !isWorthTrying(turn, track)) return turn.noteWithoutPreview && showNoTheme(turn);
    if (hasOwnerPick(game)) return turn.startOver();
    musicDiag(`auto-found replacement for ${game.title}: ${songText(track)}`);
    adopt(turn, track);
  }

  async function search(game: LibraryGame, term: string) {
    const pick = await fetchMusicPick(term, game.title);
    searches.delete(game.key);
    if (hasOwnerPick(game)) return;
    if (pick.pass) musicCache.set(game.key, trackOf(pick.track));
    else noteFailedSearch(game);
    musicDiag(pickLine(game.title, pick));
  }

  function showNoTheme({ game, noteWithoutPreview }: Turn) {
    renderMusicLine(game, null);
    if (noteWithoutPreview) setMusicNote(noteWithoutPreview);
  }

  function playCached(turn: Turn) {
    const { game } = turn;
    // A search that has failed, most often for want of a network, leaves what is kept on this PC.
    const track = musicCache.has(game.key) ? musicCache.get(game.key) : art.ask.storedPreview(game);
    if (track) playMusicFor(turn, track);
    else showNoTheme(turn);
  }

  async function searchAndPlay(turn: Turn, term: string) {
    const { game, signal } = turn;
    const running = searches.get(game.key) ?? search(game, term);
    searches.set(game.key, running);
    await running;
    if (signal.aborted) return;
    if (hasOwnerPick(game)) turn.startOver();
    else playCached(turn);
  }

  /** A shipped preview, else what an earlier search found, else a search. */
  function scheduleItunes(turn: Turn) {
    const { game } = turn;
    const shipped = bakedTrack(game);
    if (shipped === null) return showNoTheme(turn);
    if (shipped) return adopt(turn, shipped);
    renderMusicLine(game);
    if (!turn.maySound) return;
    const term = musicItunesTerm(game);
    if (!term) return showNoTheme(turn);
    const isDecided = () => musicCache.has(game.key) || failedSearches.has(game.key);
    if (isDecided()) return playCached(turn);
    clock.after(SEARCH_SETTLE_MS, () => (isDecided() ? playCached(turn) : searchAndPlay(turn, term)), turn.signal);
  }

  /** Lets every search that failed be made again, and answers whether this game's was one of them. */
  function forgetFailedSearches({ key }: LibraryGame): boolean {
    const hadFailed = failedSearches.has(key);
    failedSearches.clear();
    return hadFailed;
  }

  return {
    playMusicFor,
    adopt,
    refreshTrack,
    scheduleItunes,
    forgetFailedSearches,
    searchedPreview: ({ key }: LibraryGame) => musicCache.get(key),
  };
}
