// The editor's music and trailer sections. Both choices are videos on YouTube, and both apply at once.
import type { FoundVideo } from '../../../bridge/host.ts';
import { SERVICES } from '../../../common/services.ts';
import { askHost, desktop } from '../../core/desktop.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { ov, setOv } from '../../core/stores/overrides.ts';
import { parseYtId } from '../../core/stores/values.ts';
import { bold, byId, el } from '../../core/ui/dom.ts';
import { markApplied } from '../../core/ui/picks.ts';
import { toast } from '../../core/ui/toast.ts';
import { home } from '../../home/api.ts';
import { library } from '../../library/api.ts';
import { players } from '../../players/api.ts';
import { type Current, currentMusic, currentTrailer } from './currents.ts';
import { confirmChange, input, onClick, onEnter, say } from './form.ts';

/**
 * The two words are spliced into element ids such as ed-music-yt and index DEFAULTS, so a new
 * medium needs its own elements and its own entry there.
 */
type Medium = 'music' | 'trailer';

const linkField = (medium: Medium) => input(`ed-${medium}-yt`);
const results = () => byId('ed-music-results');

function showLink(medium: Medium, id?: string) {
  linkField(medium).value = id ? `${SERVICES.youtube}/watch?v=${id}` : '';
}

const sayCurrent = (medium: Medium, [name, rest]: Current) =>
  say(`ed-${medium}-current`, 'Current: ', bold(name), rest);

function edRenderCurrents(game: LibraryGame) {
  sayCurrent('music', currentMusic(game));
  sayCurrent('trailer', currentTrailer(game));
}

/** Plays what was chosen. The song is forced: it should be heard even over a view that has no theme music. */
function edApplyEffects(game: LibraryGame, changed: Medium) {
  const isOnHome = home.ask.hubGame() === game;
  // Music restarts if the game is in Home's hub or the library's detail, the trailer only in the
  // hub. Games are compared by identity, so an equal copy would not match.
  if (changed === 'music' && (isOnHome || library.ask.detailGame() === game)) players.ask.scheduleMusic(game, true);
  if (changed === 'trailer' && isOnHome) players.ask.loadTrailer(game);
  edRenderCurrents(game);
}

// ---- choosing

/** Answers whether it was stored. */
function setSong(game: LibraryGame, id: string, name: string): boolean {
  // Clearing musicTrack keeps one pick in force, so an earlier preview does not come back behind
  // the video. A refused store returns before anything plays or is confirmed.
  if (!setOv(game, { musicYt: id, musicYtName: name, musicTrack: null, musicManual: true })) return false;
  edApplyEffects(game, 'music');
  confirmChange(`Full-song video set for ${game.title}.`);
  return true;
}

function setTrailer(game: LibraryGame, id: string) {
  if (!setOv(game, { trailerYt: id, trailerName: 'Custom trailer' })) return;
  edApplyEffects(game, 'trailer');
  confirmChange(`Trailer set for ${game.title}.`);
}

function withPastedVideo(medium: Medium, use: (id: string) => void) {
  const id = parseYtId(linkField(medium).value);
  if (id) use(id);
  else toast('That doesn’t look like a YouTube link — paste the full video URL.');
}

/**
 * A bare link carries no title, so the stored name is a fixed one; songRow passes the video's real
 * title through the same setSong.
 */
const usePastedSong = (game: LibraryGame) => withPastedVideo('music', id => setSong(game, id, 'Custom song'));
const usePastedTrailer = (game: LibraryGame) => withPastedVideo('trailer', id => setTrailer(game, id));

/**
 * Lists exactly the fields that setSong and setTrailer write. One added there but not here would
 * outlive the reset.
 */
const DEFAULTS = {
  music: { label: 'Music', fields: { musicYt: null, musicYtName: null, musicTrack: null, musicManual: null } },
  trailer: { label: 'Trailer', fields: { trailerYt: null, trailerName: null } },
};

function useDefault(game: LibraryGame, medium: Medium) {
  const { label, fields } = DEFAULTS[medium];
  setOv(game, fields);
  showLink(medium);
  edApplyEffects(game, medium);
  confirmChange(`${label} back to default for ${game.title}.`);
}

// ---- searching for a song

function songRow(game: LibraryGame, { id, title, channel, duration, thumb }: FoundVideo) {
  const use = () => {
    if (!setSong(game, id, title)) return;
    showLink('music', id);
    // row is declared further down, which works because use runs on a click, after songRow has
    // finished.
    markApplied(results(), button => button === row);
    say('ed-music-note', `Set as this game’s full song: ${title}.`);
  };
  const picture: HTMLElement = el('img', {
    loading: 'lazy',
    src: thumb,
    alt: '',
    onerror: () => picture.classList.add('failed'),
  });
  // Blank parts drop out with their separator: "Band" and "3:45" give "Band · 3:45", while a video
  // with neither gives just "YouTube".
  const source = [channel || 'YouTube', duration].filter(Boolean).join(' · ');
  const row = el(
    'button',
    { onclick: use },
    picture,
    el('span', {}, bold(title), el('small', {}, source)),
    el('em', {}, 'Use'),
  );
  return row;
}

/** Counted, so that an answer which has been overtaken is dropped. */
let searches = 0;

/**
 * Raising the count also disowns a search still under way, so fillVideos can call this when the
 * editor turns to another game without old rows arriving later.
 */
function clearSongs() {
  searches += 1;
  results().replaceChildren();
}

async function searchSongs(game: LibraryGame) {
  const query = input('ed-music-q').value.trim();
  if (!query) return toast('Type a search first.');
  if (!desktop?.searchYouTube) {
    open(`${SERVICES.youtube}/results?search_query=${encodeURIComponent(query)}`, '_blank', 'noopener');
    return toast('YouTube search opened. Copy a video link and paste it below.');
  }

  clearSongs();
  // Taken after clearSongs has raised the count. If that made it 5, mine is 5; a second search
  // makes it 6, and the first answer then fails the check below.
  const mine = searches;
  say('ed-music-note', 'Searching YouTube…');
  const answer = await askHost('searchYouTube', query);
  // Stands ahead of the failure branch too, so an overtaken search that failed cannot overwrite
  // the newer one's note.
  if (mine !== searches) return;
  if (!answer?.ok) {
    say('ed-music-note', answer?.error || 'YouTube search failed. Paste a video link below instead.');
    return toast('YouTube search didn’t work. See the note in the editor.');
  }
  say('ed-music-note');
  results().replaceChildren(...answer.results.map(video => songRow(game, video)));
}

// ---- wiring

export function fillVideos(game: LibraryGame) {
  input('ed-music-q').value = players.ask.musicSearchTerm(game) ?? '';
  showLink('music', ov(game).musicYt);
  showLink('trailer', ov(game).trailerYt);
  clearSongs();
  say('ed-music-note');
  edRenderCurrents(game);
}

/**
 * The form helpers hand each handler the game, which is why the same function serves both the
 * button and Enter.
 */
export function startVideos() {
  onClick('#ed-music-search', searchSongs);
  onEnter('ed-music-q', searchSongs);
  onClick('#ed-music-yt-apply', usePastedSong);
  onEnter('ed-music-yt', usePastedSong);
  onClick('#ed-trailer-apply', usePastedTrailer);
  onEnter('ed-trailer-yt', usePastedTrailer);
  onClick('[data-ed-default="music"]', game => useDefault(game, 'music'));
  onClick('[data-ed-default="trailer"]', game => useDefault(game, 'trailer'));
}
