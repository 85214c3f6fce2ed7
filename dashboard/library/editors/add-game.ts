// The window that adds a game by hand, usually one of a launcher that the scans did not find.

import { agExeBaseName } from '../../../common/names.ts';
import { unquotedPath, winDirname, withoutTrailingSeparators } from '../../../common/paths.ts';
import { initialOf } from '../../../common/words.ts';
import { askHost, desktop } from '../../core/desktop.ts';
import { ensureAudio, sndBack, sndFocus } from '../../core/sound/sounds.ts';
import { addCustomGames, CUSTOM_GRADS, customGames } from '../../core/stores/library.ts';
import type { CustomGameRecord } from '../../core/stores/model.ts';
import { notStored } from '../../core/stores/storage.ts';
import { byId } from '../../core/ui/dom.ts';
import { ddSetValue } from '../../core/ui/dropdowns.ts';
import { NOT_A_PICTURE, shrinkPicture } from '../../core/ui/picture.ts';
import { dismissOnScrim } from '../../core/ui/scrim.ts';
import { toast } from '../../core/ui/toast.ts';
import { hideWindow, showWindow } from '../../core/ui/windows.ts';
import { paintAvatar } from '../profile/avatar.ts';
import { field, textFields } from './fields.ts';
import { findArt } from './found-art.ts';

/**
 * Limits width and height alike, so a cover of 1000×2000 becomes 360×720.
 */
const COVER_SIDE_PX = 720;

/**
 * The keys are the names that `readForm` passes on to `recordOf`. Platform, the installed switch
 * and the uploaded cover are no text fields and are handled one by one.
 */
const texts = textFields({
  name: 'ag-name',
  launchUrl: 'ag-launch',
  exe: 'ag-exe',
  hours: 'ag-hours',
  coverUrl: 'ag-cover',
});

/**
 * Makes closing twice harmless and keeps the focus timer from acting on a closed window.
 */
let isOpen = false;
let isInstalled = true;

/** An uploaded cover; it stands above a typed address. */
let coverData = '';

/** Counts the openings: what was asked for in an earlier one has no place in this one. */
let opening = 0;

const platform = () => byId<HTMLSelectElement>('ag-platform');

const say = (text: string) => {
  byId('ag-status').textContent = text;
};

function showInstalled() {
  const toggle = byId('ag-installed');
  toggle.classList.toggle('on', isInstalled);
  // The class only changes the look; this tells screen readers the same state.
  toggle.setAttribute('aria-pressed', String(isInstalled));
}

/**
 * An uploaded cover goes before a typed address. The letter comes from the name, with "?" while
 * there is none. Setting a field from code fires no input event, so code that fills one has to
 * call this itself.
 */
function syncAgPreview() {
  const { name, coverUrl } = texts.read();
  paintAvatar(byId('ag-preview-img'), byId('ag-preview-letter'), coverData || coverUrl, initialOf(name, '?'));
}

// ---- opening and closing

const readForm = () => ({ ...texts.read(), platform: platform().value, isInstalled, coverData });

type Form = ReturnType<typeof readForm>;

/**
 * The same elements serve every opening, so all of them are reset before the window shows;
 * otherwise a cancelled game would come back.
 */
export function openAddGame() {
  texts.fill({});
  field('ag-file').value = '';
  ddSetValue(platform(), 'other');
  isInstalled = true;
  coverData = '';
  say('');
  showInstalled();
  syncAgPreview();

  isOpen = true;
  // Raised on closing as well, so that an answer arriving while the window is shut is already out
  // of date.
  opening += 1;
  showWindow(byId('addgame-modal'));
  // The window may be closed again within the 40 ms, hence the second look at `isOpen`.
  setTimeout(() => isOpen && field('ag-name').focus(), 40);
}

export function closeAddGame() {
  if (!isOpen) return;
  isOpen = false;
  opening += 1;
  hideWindow(byId('addgame-modal'));
  sndBack();
}

// ---- filling it

async function browse() {
  ensureAudio();
  if (!desktop?.pickExe) return say('The file picker needs the desktop app.');
  const mine = opening;
  const answer = await askHost('pickExe');
  // Drops an answer meant for an earlier opening, a failed one, and one that brings no path. The
  // form stays as it is.
  if (mine !== opening || !answer?.ok || !answer.path) return;
  field('ag-exe').value = answer.path;
  // A typed name stays. Otherwise the file name supplies one: "Wanderer-Win64-Shipping.exe" gives
  // "Wanderer".
  if (!texts.read().name) field('ag-name').value = agExeBaseName(answer.path);
  syncAgPreview();
  say('Executable picked. Press Add game to save it.');
}

async function takeCover(picker: HTMLInputElement) {
  const file = picker.files?.[0];
  if (!file) return;
  const mine = opening;
  const size = { width: COVER_SIDE_PX, height: COVER_SIDE_PX };
  const picture = await shrinkPicture(file, { ...size, type: 'image/jpeg', quality: 0.85 });
  // Another file may have been chosen, or an address typed, while this one was read.
  if (mine !== opening || picker.files?.[0] !== file) return;
  if (!picture) {
    // Emptied so that choosing the same file again counts as a change. `coverData` is not touched,
    // so a cover taken earlier stays in use.
    picker.value = '';
    return say(NOT_A_PICTURE);
  }
  coverData = picture;
  // Only one source may stand. Emptying the field from code doesn't fire its input event, so
  // `onCoverTyped` won't wipe the picture just taken.
  field('ag-cover').value = '';
  syncAgPreview();
  say('Cover uploaded. Press Add game to save it.');
}

/**
 * The address replaces an upload. Emptying the file field also stops a `takeCover` still at work,
 * which finds its file gone from the picker.
 */
function onCoverTyped() {
  coverData = '';
  field('ag-file').value = '';
  syncAgPreview();
}

function toggleInstalled() {
  isInstalled = !isInstalled;
  showInstalled();
  sndFocus();
}

// ---- saving it

/** "" for a whole drive: every program on it would count as this game. */
function installDirOf(exe: string): string {
  // For C:\rooted.exe this leaves just "C:", which the next line turns into "".
  // D:\Games\Wanderer\Wanderer.exe keeps D:\Games\Wanderer.
  const dir = withoutTrailingSeparators(winDirname(exe));
  return /^[a-z]:$/i.test(dir) ? '' : dir;
}

/**
 * The time in milliseconds, then a random number below 100,000, both in base 36; the second part
 * tells apart games made in the same millisecond.
 */
const newId = () => Date.now().toString(36) + Math.floor(Math.random() * 100_000).toString(36);

function recordOf({ name, launchUrl, hours, coverUrl, ...form }: Form): CustomGameRecord {
  const exe = unquotedPath(form.exe);
  // Reads the number at the start, so "12.5 h" counts as 12.5. Plain words give NaN, which fails
  // the comparison below just as 0 and negative numbers do; "Infinity" is stopped by the second
  // check.
  const hoursPlayed = Number.parseFloat(hours);
  return {
    id: newId(),
    name,
    platform: form.platform,
    launchUrl,
    exe,
    installDir: installDirOf(exe),
    steamAppid: null,
    installed: form.isInstalled,
    hours: hoursPlayed > 0 && Number.isFinite(hoursPlayed) ? String(hoursPlayed) : '',
    coverUrl: form.coverData || coverUrl,
    grad: CUSTOM_GRADS[customGames.length % CUSTOM_GRADS.length],
  };
}

/**
 * Closes the window only once the game is stored. After a missing name or a full storage the form
 * stays open as typed, ready for another try.
 */
function save() {
  const form = readForm();
  if (!form.name) return say('Give the game a name first.');
  const record = recordOf(form);
  // Without an answer from the store `game` is undefined, which counts as not saved.
  const [game] = addCustomGames([record]) ?? [];
  if (!game) return say(notStored());
  closeAddGame();
  toast(`${form.name} added to the Library. Pin it to Home from its tile whenever you like.`);
  sndFocus();
  // Not waited for: the game is already in the Library, and a picture found for it can follow.
  if (!record.coverUrl) void findArt(record, game);
}

/**
 * Looks its elements up at once, so the window's markup has to be in the page before this runs.
 */
export function startAddGame() {
  const picker = field('ag-file');
  byId('btn-add-game').addEventListener('click', () => {
    ensureAudio();
    sndFocus();
    openAddGame();
  });
  field('ag-name').addEventListener('input', syncAgPreview);
  field('ag-cover').addEventListener('input', onCoverTyped);
  picker.addEventListener('change', () => takeCover(picker));
  byId('ag-exe-browse').addEventListener('click', browse);
  byId('ag-installed').addEventListener('click', toggleInstalled);
  byId('ag-save').addEventListener('click', save);
  byId('ag-cancel').addEventListener('click', closeAddGame);
  byId('ag-close').addEventListener('click', closeAddGame);
  dismissOnScrim(byId('addgame-modal'), closeAddGame);
}
