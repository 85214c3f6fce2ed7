// The two pictures of an app's card, as the App editor offers them: found on SteamGridDB, by address, or uploaded.
// A pick waits here until the app is saved.
import {
  SGDB_HERO,
  SGDB_LOGO,
  type SgdbGame,
  type SgdbImage,
  sgdbCompare,
  sgdbPickMatch,
} from '../../../common/sgdb.ts';
import { isWebAddress } from '../../../common/urls.ts';
import { counted, messageOf } from '../../../common/words.ts';
import { sgdbList } from '../../art/api.ts';
import { sndFocus } from '../../core/sound/sounds.ts';
import type { AppEntry } from '../../core/stores/model.ts';
import { settings } from '../../core/stores/settings.ts';
import { bold, byId } from '../../core/ui/dom.ts';
import { markApplied, thumbButton } from '../../core/ui/picks.ts';
import { NOT_A_PICTURE, shrinkPicture } from '../../core/ui/picture.ts';
import { toast } from '../../core/ui/toast.ts';
import { field } from './fields.ts';

/**
 * These words are also built into element ids and field names: "hero" leads to `app-ed-hero-grid`,
 * `heroPick` and `heroAuto`. Renaming one means renaming those too.
 */
type ArtKind = 'hero' | 'logo';

/**
 * What differs between the two pictures: the label in messages, the SteamGridDB list to ask, the
 * shape to prefer when sorting results, and the box and format an upload is shrunk to.
 */
const APP_ED_SECTIONS = {
  hero: {
    label: 'Card background',
    list: 'heroes',
    want: SGDB_HERO,
    upload: { width: 1280, height: 720, type: 'image/jpeg', quality: 0.88 },
  },
  logo: {
    label: 'Card logo',
    list: 'logos',
    want: SGDB_LOGO,
    // PNG keeps what is transparent.
    upload: { width: 512, height: 512, type: 'image/png' },
  },
} as const;

const ART_KINDS: ArtKind[] = ['hero', 'logo'];

interface Section {
  /** The new pick; "" goes back to the automatic picture, null leaves the app's own. */
  pending: string | null;
  // Both count, so that an answer which has been overtaken is dropped.
  searches: number;
  /**
   * Raised by every change of `pending`, and by an upload as it starts. A choice made while a
   * picture is being shrunk therefore wins over it.
   */
  picks: number;
}

/**
 * A function, so that each kind gets an object of its own; a shared one would mix the picks of
 * background and logo.
 */
const untouched = (): Section => ({ pending: null, searches: 0, picks: 0 });

const sections: Record<ArtKind, Section> = { hero: untouched(), logo: untouched() };

/** The app as stored; null for a new one. */
let edited: AppEntry | null = null;

/**
 * Read when the app is saved. The caller has to tell "" from null, since one drops the stored pick
 * and the other keeps it.
 */
export const appEdPending = (kind: ArtKind) => sections[kind].pending;

const part = (kind: ArtKind, name: string) => byId(`app-ed-${kind}-${name}`);
const input = (kind: ArtKind, name: string) => field(`app-ed-${kind}-${name}`);

/**
 * Gives "" for a new app as well as for one without a pick.
 */
const pickOf = (app: AppEntry | null, kind: ArtKind) => app?.[`${kind}Pick`] ?? '';
const automaticOf = (app: AppEntry | null, kind: ArtKind) => app?.[`${kind}Auto`] ?? '';

// ---- what shows

function currentLine(kind: ArtKind): (string | Node)[] {
  const { pending } = sections[kind];
  if (pending) return ['On save: ', bold('your pick'), ' will be used.'];
  // Has to be compared with "" itself: null is falsy too, but means that nothing was changed.
  if (pending === '') return ['On save: back to the ', bold('automatic'), ' art.'];
  if (!edited) return ['No art yet — search SteamGridDB, paste a URL, or upload your own, then save the app.'];
  if (pickOf(edited, kind)) return ['Current: ', bold('your pick'), '.'];
  if (automaticOf(edited, kind)) return ['Current: ', bold('automatic'), " — SteamGridDB's top result."];
  return ['Current: no art yet — the card stays plain until SteamGridDB finds some or you add your own.'];
}

const appEdCurrentLine = (kind: ArtKind) => part(kind, 'current').replaceChildren(...currentLine(kind));

const say = (kind: ArtKind, ...words: (string | Node)[]) => part(kind, 'note').replaceChildren(...words);

/**
 * While `pending` is null no thumbnail matches, so this also clears an earlier mark.
 */
const markPending = (kind: ArtKind) =>
  markApplied(part(kind, 'grid'), ({ dataset }) => dataset.url === sections[kind].pending);

/**
 * Every change of `pending` goes through here, which keeps the line above the pictures and the
 * marked thumbnail in step with it.
 */
function appEdSetPending(kind: ArtKind, pick: string | null) {
  sections[kind].pending = pick;
  sections[kind].picks += 1;
  appEdCurrentLine(kind);
  markPending(kind);
}

/** `message` follows the name of the picture. */
function stage(kind: ArtKind, pick: string, message: string) {
  appEdSetPending(kind, pick);
  toast(`${APP_ED_SECTIONS[kind].label} ${message}`);
  sndFocus();
}

// ---- SteamGridDB

async function findPictures(kind: ArtKind, name: string): Promise<SgdbImage[]> {
  const { list, want } = APP_ED_SECTIONS[kind];
  // First the name is turned into a game id, then the pictures are asked for by that id. The
  // second request can't start before the first has answered.
  const id = sgdbPickMatch(await sgdbList<SgdbGame>(`/search/autocomplete/${encodeURIComponent(name)}`), name);
  // A code word rather than a sentence: `showFailure` looks for it and puts it in words.
  if (id === null) throw new Error('notfound');
  const found = await sgdbList<SgdbImage>(`/${list}/game/${id}?limit=24`);
  // Entries without an address go, as a click on them would have nothing to use. The filter makes
  // a new array, so sorting doesn't reorder the one that was received.
  return found.filter(({ url }) => url).sort((a, b) => sgdbCompare(a, b, want));
}

function thumbOf(kind: ArtKind, image: SgdbImage) {
  // Only stages the picture: the app keeps its stored one until it is saved.
  const onclick = () => {
    input(kind, 'url').value = image.url;
    stage(kind, image.url, 'picked — press Save app to use it.');
  };
  return thumbButton(image, { 'aria-label': `Use this ${APP_ED_SECTIONS[kind].label.toLowerCase()}`, onclick });
}

/**
 * Tells errors apart by their message alone. Whatever is neither "badkey" nor "notfound" is
 * reported as a failed request.
 */
function showFailure(kind: ArtKind, error: unknown) {
  const reason = messageOf(error);
  const instead = 'paste an image URL below or upload your own';
  if (reason === 'badkey') {
    say(kind, bold('SteamGridDB rejected the key.'), ` Art stays as-is — ${instead} instead.`);
  } else if (reason === 'notfound') {
    say(kind, "SteamGridDB doesn't know that app name — try the exact name.");
  } else {
    say(kind, `SteamGridDB couldn't be reached (the request failed or timed out). You can still ${instead}.`);
  }
}

async function appEdSearchArt(kind: ArtKind) {
  const section = sections[kind];
  // Counted before the key and the name are checked, so that a search which ends early still shuts
  // out the one before it. Its pictures would otherwise land in the grid emptied below.
  section.searches += 1;
  const mine = section.searches;
  const typed = input(kind, 'q').value.trim();
  // Words typed for the search go first, then the stored title, and the name in the form serves an
  // app that has no stored title.
  const name = typed || edited?.title || field('app-f-name').value.trim();
  part(kind, 'grid').replaceChildren();
  if (!settings.sgdbKey) {
    const why =
      " The built-in key isn't available on this install — paste an image URL below or upload your own instead.";
    return say(kind, bold('SteamGridDB art is off.'), why);
  }
  if (!name) return say(kind, 'Give the app a name first, or type a name to search for.');

  say(kind, 'Searching SteamGridDB…');
  try {
    const found = await findPictures(kind, name);
    // If search 3 began while search 2 was waiting, `mine` is 2 and the counter 3, so these
    // pictures are dropped.
    if (mine !== section.searches) return;
    part(kind, 'grid').replaceChildren(...found.map(image => thumbOf(kind, image)));
    // The thumbnails are new, so a pick made before this search has to be marked again if it is
    // among them.
    markPending(kind);
    const count = `${counted(found.length, 'result')} — click one to use it.`;
    say(kind, found.length ? count : 'No results on SteamGridDB for that search.');
  } catch (error) {
    // A failure that comes too late is kept quiet as well, or it would overwrite the note of the
    // newer search.
    if (mine === section.searches) showFailure(kind, error);
  }
}

// ---- other sources

function useUrl(kind: ArtKind) {
  const url = input(kind, 'url').value.trim();
  // A refused address leaves the earlier pick as it was.
  if (!isWebAddress(url)) return toast('Paste a full image URL (starting http) first.');
  stage(kind, url, 'set — press Save app to use it.');
}

function useDefault(kind: ArtKind) {
  input(kind, 'url').value = '';
  // "" and not null: on save it removes the stored pick, where null would leave it.
  stage(kind, '', 'back to automatic — press Save app to apply.');
}

async function appEdUpload(kind: ArtKind, file: File) {
  const section = sections[kind];
  // Counted before the shrinking starts. If a second file or a thumbnail is chosen meanwhile, the
  // number no longer matches and this picture is dropped.
  section.picks += 1;
  const mine = section.picks;
  const picture = await shrinkPicture(file, APP_ED_SECTIONS[kind].upload);
  if (mine !== section.picks) return;
  if (!picture) return say(kind, NOT_A_PICTURE);
  // The field stands for an address, and an uploaded picture has none.
  input(kind, 'url').value = '';
  stage(kind, picture, 'uploaded — press Save app to use it.');
}

// ---- the editor opens or closes

/** Begins anew, with null for an app that is still to be added; what is on its way is dropped. */
export function resetAppArt(app: AppEntry | null) {
  edited = app;
  for (const kind of ART_KINDS) {
    // The counters only go up. Set back to 0, they could reach the number of an answer still on
    // its way and let it in. The one for picks is raised by the next call.
    sections[kind].searches += 1;
    appEdSetPending(kind, null);
    input(kind, 'q').value = app?.title ?? '';
    input(kind, 'url').value = pickOf(app, kind);
    part(kind, 'grid').replaceChildren();
    say(kind);
    // A stored app is searched for at once. A new one has no name yet, and closing the editor
    // passes null, so neither sends a request.
    if (app && settings.sgdbKey) void appEdSearchArt(kind);
  }
}

export function startAppArt() {
  for (const kind of ART_KINDS) {
    const onClick = (name: string, act: (kind: ArtKind) => void) =>
      part(kind, name).addEventListener('click', () => act(kind));
    onClick('search', appEdSearchArt);
    onClick('use', useUrl);
    onClick('reset', useDefault);
    input(kind, 'q').addEventListener('keydown', event => event.key === 'Enter' && appEdSearchArt(kind));

    const picker = input(kind, 'file');
    picker.addEventListener('change', () => {
      // Must be read before the picker is emptied, which clears its list of files. The file itself
      // stays usable.
      const file = picker.files?.[0];
      // So that the same file can be chosen again.
      picker.value = '';
      if (file) void appEdUpload(kind, file);
    });
  }
}
