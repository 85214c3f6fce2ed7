// Fills the App editor in from a program on this PC: its icon, and what the package catalog knows about it.

import type { Desktop } from '../../../bridge/desktop.ts';
import { unquotedPath, winBase } from '../../../common/paths.ts';
import { askHost, desktop } from '../../core/desktop.ts';
import { ensureAudio } from '../../core/sound/sounds.ts';
import { byId } from '../../core/ui/dom.ts';
import { isPictureAt } from '../../core/ui/picture.ts';
import { appIcon, setAppIcon, syncAppPreview } from './app-icon.ts';
import { field } from './fields.ts';

/** Counts what was asked for: only the newest answer may come in. */
let asked = 0;

/**
 * Hands out a number and a way to ask whether it is still the newest. After a second call `isLate`
 * of the first answers true for good, and `resetAutoFill` has the same effect.
 */
function ask() {
  ensureAudio();
  asked += 1;
  const mine = asked;
  return { isLate: () => mine !== asked };
}

const say = (text: string) => {
  byId('app-f-exe-note').textContent = text;
};

/**
 * Makes a readable name of the file name: "C:\Tools\my_paint-tool.exe" becomes "my paint tool".
 */
const appNameFromExe = (path: string) =>
  winBase(path)
    .replace(/\.exe$/i, '')
    .replace(/[-_]+/g, ' ')
    .trim();

// ---- from the program

async function takeFirstLogo(urls: string[], isLate: () => boolean) {
  // Tried one after the other, so the first address that works wins, even where a later one would
  // load faster.
  for (const url of urls) {
    const isFine = await isPictureAt(url);
    // Looked at after each wait: by then the editor may have closed, or an icon may have been
    // chosen that a logo must not replace.
    if (isLate() || appIcon()) return;
    if (isFine) return setAppIcon({ url });
  }
}

/** Answers whether the program has an icon, null when the host failed. One that the user chose meanwhile stays. */
async function pullIcon(path: string, isLate: () => boolean): Promise<boolean | null> {
  const iconBefore = appIcon();
  const answer = await askHost('getFileIcon', { path });
  if (!answer) return null;
  if (isLate() || !answer.ok || !answer.icon) return false;
  // An icon that was there before the question is replaced; one set while waiting differs from
  // `iconBefore` and stays. The answer is true either way, as the program does have an icon.
  if (appIcon() === iconBefore) setAppIcon({ data: answer.icon });
  return true;
}

/**
 * Taken from the bridge's own type, narrowed to the successful answer, so it follows any change
 * there.
 */
type Brand = Extract<Awaited<ReturnType<Desktop['lookupAppBrand']>>, { ok: true }>;

/** Names and links that the user typed stay. */
function takeBrand({ name, homepage }: Brand, derivedName: string) {
  const nameField = field('app-f-name');
  const link = field('app-f-url');
  // The name from the file may be replaced, one of the user's may not. With "wavelorn" derived
  // from the file, a typed "Wavelorn" differs by its capital and stays.
  if (name && ['', derivedName].includes(nameField.value.trim())) nameField.value = name;
  if (!link.value.trim()) link.value = homepage ?? '';
  syncAppPreview();
}

function brandLine({ name, publisher, logoUrls }: Brand, hasIcon: boolean): string {
  const brand = `“${name}”${publisher ? ` by ${publisher}` : ''}`;
  if (hasIcon) return name ? `Icon pulled from the app — found ${brand}.` : 'Icon pulled from the app.';
  if (!name) return "Couldn't pull an icon from this app.";
  return `Found ${brand} — brand art ${logoUrls?.length ? 'loading' : 'not available'}.`;
}

/**
 * The order matters: the file name fills an empty name first, which gives the preview its letter
 * and the catalog something to look up. The icon comes next, and brand logos are tried only if
 * there is still none.
 */
async function fillFrom(path: string, isLate: () => boolean) {
  const nameField = field('app-f-name');
  const derivedName = appNameFromExe(path);
  if (!nameField.value.trim()) nameField.value = derivedName;
  // Fields set from code fire no input event, so the preview has to be told.
  syncAppPreview();

  say('Pulling the icon from the app…');
  const hasIcon = await pullIcon(path, isLate);
  const name = nameField.value.trim();
  // No lookup when the host failed on the icon, when there is no name, when the answer would be
  // late, or when the host can't do it.
  const looksUp = hasIcon !== null && name !== '' && !isLate() && desktop?.lookupAppBrand !== undefined;
  // null may mean that nothing was asked or that the host failed; `looksUp` tells the two apart
  // when the message is chosen.
  const brand = looksUp ? await askHost('lookupAppBrand', { name }) : null;
  // Has to stand before the first write to the form, which may show another app by now.
  if (isLate()) return;
  if (brand?.ok) {
    takeBrand(brand, derivedName);
    say(brandLine(brand, hasIcon === true));
    if (!appIcon()) void takeFirstLogo(brand.logoUrls ?? [], isLate);
  } else if (hasIcon) say('Icon pulled from the app.');
  else if (hasIcon === null || (looksUp && !brand))
    say("Couldn't auto-fill this app. The fields can still be filled in by hand.");
  else say("Couldn't pull an icon from this app. Paste a logo URL or upload one above.");
}

/**
 * Takes a number of its own, even if the path is empty. The number held by `browse` or `detect` is
 * outdated from then on, so they must not check it after calling this.
 */
async function autoFillAppFromExe() {
  const path = unquotedPath(field('app-f-exe').value);
  const { isLate } = ask();
  if (!path) return say('Pick an app location first (Browse or Auto-detect).');
  if (!desktop?.getFileIcon) {
    return say("Auto-fill isn't available here. The icon can still be pasted or uploaded above.");
  }
  await fillFrom(path, isLate);
}

// ---- finding the program

async function browse() {
  const { isLate } = ask();
  if (!desktop?.pickExe) return say("The file picker isn't available here. Type or paste the path instead.");
  const answer = await askHost('pickExe');
  if (isLate()) return;
  if (!answer) return say("Couldn't open the file picker.");
  if (!answer.ok) return say(`Couldn't open the file picker: ${answer.error || 'unknown error'}`);
  // Without a path neither the field nor the note changes.
  if (!answer.path) return;
  field('app-f-exe').value = answer.path;
  await autoFillAppFromExe();
}

async function detect() {
  const { isLate } = ask();
  if (!desktop?.detectAppPaths) return say("Auto-detect isn't available here. Type or paste the path instead.");
  say('Checking the usual install locations…');
  const answer = await askHost('detectAppPaths');
  if (isLate()) return;
  if (!answer?.ok || !answer.paths) return say("Couldn't check install locations.");

  const name = field('app-f-name').value.trim();
  const found = Object.keys(answer.paths);
  // The name has to match exactly, capitals included. Looking among the object's own keys keeps a
  // name such as "constructor" from finding something inherited.
  const path = found.includes(name) && answer.paths[name];
  if (path) {
    field('app-f-exe').value = path;
    // Arguments already typed stay, whereas the path above is replaced.
    field('app-f-args').value ||= answer.args?.[name] ?? '';
    say(`Found: ${path}`);
    await autoFillAppFromExe();
  } else if (found.length) {
    say(`No install found for “${name}”. Found: ${found.join(', ')}.`);
  } else {
    say('No known apps found in the usual install locations.');
  }
}

/** When the editor opens or closes, what is on its way is dropped. */
export function resetAutoFill() {
  // The host isn't stopped; its answer merely finds that it is late.
  asked += 1;
  say('');
}

export function startAutoFill() {
  byId('app-f-exe-browse').addEventListener('click', browse);
  byId('app-f-exe-detect').addEventListener('click', detect);
  byId('app-f-exe-autofill').addEventListener('click', autoFillAppFromExe);
}
