// The Profile card, in Settings and in the wizard: the name and picture that the top bar shows.

import { isWebAddress } from '../../../common/urls.ts';
import { initialOf } from '../../../common/words.ts';
import { sndFocus } from '../../core/sound/sounds.ts';
import { settings, storeSettings } from '../../core/stores/settings.ts';
import { notStored } from '../../core/stores/storage.ts';
import { byId, fillField } from '../../core/ui/dom.ts';
import { NOT_A_PICTURE, shrinkPicture } from '../../core/ui/picture.ts';
import { toast } from '../../core/ui/toast.ts';
import type { ProfileCard } from '../api.ts';
import { paintAvatar } from './avatar.ts';
import { applyProfile } from './chip.ts';

/**
 * Width and height are upper bounds, not a fixed size: the 1024×512 picture of the page test comes
 * out as 256×128.
 */
const UPLOAD = { width: 256, height: 256, type: 'image/jpeg', quality: 0.85 } as const;

/**
 * The card in Settings. It stays undefined until startProfileCard runs, and syncProfileUI does
 * nothing before that.
 */
let settingsCard: ProfileCard | undefined;

/** An uploaded picture is never shown as text. */
const savedUrl = () => (isWebAddress(settings.profilePic) ? settings.profilePic : '');

export const syncProfileUI = () => settingsCard?.fill();

/**
 * Wires the card whose element ids begin with `idPrefix`; "" means the card in Settings. The
 * caller gets `fill`, which loads the saved values into the fields, and `save`, which answers
 * whether they were stored.
 */
export function wireProfileCard(idPrefix: string): ProfileCard {
  const part = <Kind extends HTMLElement = HTMLInputElement>(name: string) => byId<Kind>(`${idPrefix}profile-${name}`);
  const [nameField, urlField, picker] = [part('name'), part('pic-url'), part('pic-file')];

  /** An uploaded picture that is not saved yet. */
  let pendingPic: string | null = null;

  const say = (text: string) => {
    part('status').textContent = text;
  };

  // An upload that waits for Save wins, then the typed address, then the saved picture. The last
  // one matters because an uploaded picture leaves the address field empty, and saving just a new
  // name must not lose it.
  const chosenPicture = () => pendingPic ?? (urlField.value.trim() || settings.profilePic);

  /** Drops a file that is still being read, and lets the same one be chosen again. */
  function dropUpload() {
    pendingPic = null;
    picker.value = '';
  }

  function paintPreview(picture = chosenPicture()) {
    const name = nameField.value.trim() || settings.profileName.trim() || 'User';
    paintAvatar(part<HTMLImageElement>('pic-pv-img'), part('pic-pv-letter'), picture, initialOf(name, 'U'));
  }

  function fill() {
    fillField(nameField, settings.profileName);
    fillField(urlField, savedUrl());
    paintPreview();
  }

  async function onFileChosen() {
    const file = picker.files?.[0];
    if (!file) return;
    const picture = await shrinkPicture(file, UPLOAD);
    // Shrinking takes time. If another file was chosen meanwhile, or dropUpload emptied the
    // picker, this result is out of date and must not replace the newer choice.
    if (picker.files?.[0] !== file) return;
    if (!picture) {
      picker.value = '';
      return say(NOT_A_PICTURE);
    }
    pendingPic = picture;
    // Setting the value from code fires no input event, so the listener below does not drop the
    // picture that was just kept.
    urlField.value = '';
    paintPreview();
    say('Picture ready — press Save profile to use it.');
  }

  // Changes the settings in memory, then writes them. If the write fails, the copy in `before` is
  // put back, so that the page does not go on with values that were not stored.
  function store(change: Partial<typeof settings>): boolean {
    const before = { ...settings };
    Object.assign(settings, change);
    if (!storeSettings()) {
      Object.assign(settings, before);
      say(notStored());
      return false;
    }
    // Comes after the write has succeeded: on a failure the upload stays pending, and the user can
    // press Save again without choosing the file anew.
    dropUpload();
    urlField.value = savedUrl();
    paintPreview();
    applyProfile();
    // A card with a prefix also refills the one in Settings, which would otherwise keep showing
    // the old values.
    if (idPrefix) syncProfileUI();
    return true;
  }

  function save() {
    nameField.value = nameField.value.trim();
    return store({ profileName: nameField.value, profilePic: chosenPicture() });
  }

  picker.addEventListener('change', onFileChosen);
  nameField.addEventListener('input', () => paintPreview());
  urlField.addEventListener('input', () => {
    dropUpload();
    paintPreview(urlField.value.trim());
  });
  part('save').addEventListener('click', () => {
    if (!save()) return;
    say('Profile saved — the top bar now shows it.');
    toast('Profile saved.');
    sndFocus();
  });
  part('pic-remove').addEventListener('click', () => {
    if (!store({ profilePic: '' })) return;
    say('Picture removed — back to the letter avatar.');
    sndFocus();
  });

  return { fill, save };
}

export function startProfileCard() {
  settingsCard = wireProfileCard('');
}
