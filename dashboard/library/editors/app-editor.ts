// The window that adds an entry to the Apps row or changes one.

import { unquotedPath } from '../../../common/paths.ts';
import { initialOf } from '../../../common/words.ts';
import { sndBack, sndFocus } from '../../core/sound/sounds.ts';
import { APPS, setApps } from '../../core/stores/library.ts';
import type { AppEntry } from '../../core/stores/model.ts';
import { notStored } from '../../core/stores/storage.ts';
import { byId } from '../../core/ui/dom.ts';
import { dismissOnScrim } from '../../core/ui/scrim.ts';
import { toast } from '../../core/ui/toast.ts';
import { hideWindow, showWindow } from '../../core/ui/windows.ts';
import { appEdPending, resetAppArt, startAppArt } from './app-art.ts';
import { resetAutoFill, startAutoFill } from './app-autofill.ts';
import { appIconData, setAppIcon, startAppIcon } from './app-icon.ts';
import { field, textFields } from './fields.ts';

/** Placeholder styles that new apps take in turn. */
const GRADS = ['grad-discord', 'grad-blender', 'grad-maya', 'grad-chrome', 'grad-gold', 'grad-teal', 'grad-epic'];

/**
 * The keys are field names of `AppEntry`, so a stored app can be handed to `fill` as it is. The
 * admin box, the uploaded icon and the two card pictures are kept outside this list.
 */
const texts = textFields({
  title: 'app-f-name',
  sub: 'app-f-sub',
  iconUrl: 'app-f-icon',
  exe: 'app-f-exe',
  args: 'app-f-args',
  cwd: 'app-f-cwd',
  url: 'app-f-url',
});

let isOpen = false;

/** The app as it is stored; null for a new one. */
let edited: AppEntry | null = null;

const say = (text: string) => {
  byId('app-f-status').textContent = text;
};

// ---- opening and closing

function open(app: AppEntry | null) {
  edited = app;
  byId('app-ed-h').textContent = app ? 'Edit app' : 'Add app';
  texts.fill(app ?? {});
  field('app-f-admin').checked = app?.admin === true;
  field('app-f-icon-file').value = '';
  // Called for a new app too, with nothing in it, so that the icon of the app edited before
  // doesn't linger.
  setAppIcon({ data: app?.iconData, url: app?.iconUrl });
  resetAppArt(app);
  resetAutoFill();
  say('');
  byId('app-f-delete').classList.toggle('hidden', !app);
  isOpen = true;
  showWindow(byId('app-modal'));
  // The window is reused and would otherwise open where it was last scrolled to.
  byId('app-modal').querySelector('.win-body')?.scrollTo(0, 0);
}

/**
 * An index with no app behind it opens the empty form for a new one.
 */
export const openAppEditor = (index: number) => open(APPS[index] ?? null);

/**
 * Clears the staged pictures, so the entry has to be built before this runs, as `save` does.
 * `edited` keeps its value, which `remove` relies on.
 */
export function closeAppEditor() {
  if (!isOpen) return;
  isOpen = false;
  resetAppArt(null);
  resetAutoFill();
  hideWindow(byId('app-modal'));
  sndBack();
}

// ---- saving

/** What stands below the name when the user wrote nothing. */
function descriptorFor({ exe, url }: Pick<AppEntry, 'exe' | 'url'>): string {
  // A stored "Mail" is kept. "Custom app" gives way to "Custom link" if there is a link, or to
  // "Desktop app" if there is just a program.
  const own = edited?.sub;
  if (own && own !== 'Custom app') return own;
  if (url) return 'Custom link';
  return exe ? 'Desktop app' : (own ?? 'Custom app');
}

/** An untouched picture stays as it was; going back to the automatic one drops the pick. */
function pickedArt(): Partial<AppEntry> {
  // null adds no key at all, so the stored pick shows through. "" adds the key with undefined,
  // which overrides it.
  const [hero, logo] = [appEdPending('hero'), appEdPending('logo')];
  return {
    ...(hero !== null && { heroPick: hero || undefined }),
    ...(logo !== null && { logoPick: logo || undefined }),
  };
}

/**
 * Starts from the stored app, so that what the form doesn't show, such as its automatic art,
 * survives. The form's values come after it and win; an emptied field becomes undefined and so
 * removes the old value.
 */
function entryFromForm(): AppEntry {
  const { title, sub, iconUrl, exe, args, cwd, url } = texts.read();
  // Only a new app gets a style and a letter. With nine apps in the row, 9 % 7 is 2, which gives
  // "grad-maya".
  const isNew = !edited;
  return {
    ...edited,
    ...(isNew && { grad: GRADS[APPS.length % GRADS.length], icon: initialOf(title, '') }),
    title,
    sub: sub || descriptorFor({ exe, url }),
    iconUrl: iconUrl || undefined,
    iconData: appIconData() || undefined,
    exe: unquotedPath(exe) || undefined,
    args: args || undefined,
    cwd: unquotedPath(cwd) || undefined,
    admin: field('app-f-admin').checked || undefined,
    url: url || undefined,
    ...pickedArt(),
  };
}

/** Replaces the edited app by what takes its place, if anything. Answers whether that was stored. */
function store(...entries: AppEntry[]): boolean {
  // Finds the app by identity, not by title, so two apps of the same name aren't confused. A new
  // one has no place yet and goes to the end.
  const at = edited ? APPS.indexOf(edited) : -1;
  // Works on a copy. With three apps, one entry given replaces the edited app, and none given
  // leaves two.
  if (!setApps(at >= 0 ? APPS.toSpliced(at, 1, ...entries) : [...APPS, ...entries])) {
    say(notStored());
    return false;
  }
  // Reached only after storing, so a failure leaves the window open with everything typed.
  closeAppEditor();
  return true;
}

function save() {
  const entry = entryFromForm();
  if (!entry.title) return say('Give the app a name first.');
  if (!store(entry)) return;
  toast(`App saved: ${entry.title}.`);
  sndFocus();
}

function remove() {
  // Without entries `store` just takes the app out. The window is closed by the time the message
  // is made, but `edited` still has the title.
  if (edited && store()) toast(`Removed ${edited.title}.`);
}

/**
 * The icon, art and auto-fill parts attach their own handlers; the ones here concern the window as
 * a whole.
 */
export function startAppEditor() {
  startAppIcon();
  startAppArt();
  startAutoFill();
  byId('app-f-save').addEventListener('click', save);
  byId('app-f-delete').addEventListener('click', remove);
  byId('app-ed-close').addEventListener('click', closeAppEditor);
  dismissOnScrim(byId('app-modal'), closeAppEditor);
}
