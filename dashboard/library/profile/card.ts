// The Profile card in Settings: the name and picture that the top bar shows.

import { sndFocus } from '../../core/sound/sounds.ts';
import { saveSettings, settings } from '../../core/stores/settings.ts';
import { NOT_STORED } from '../../core/stores/storage.ts';
import { byId } from '../../core/ui/dom.ts';
import { NOT_A_PICTURE, shrinkPicture } from '../../core/ui/picture.ts';
import { toast } from '../../core/ui/toast.ts';
import { initialOf, paintFace } from '../face.ts';
import { applyProfile } from './chip.ts';

const LONGEST_SIDE_PX = 256;

/** An uploaded picture that is not saved yet. */
let pendingPic: string | null = null;

const nameField = () => byId<HTMLInputElement>('profile-name');
const urlField = () => byId<HTMLInputElement>('profile-pic-url');
const picker = () => byId<HTMLInputElement>('profile-pic-file');

const say = (text: string) => {
  byId('profile-status').textContent = text;
};

const isTyped = (field: HTMLInputElement) => field.value !== field.defaultValue;

function fill(field: HTMLInputElement, saved: string) {
  field.defaultValue = saved;
  field.value = saved;
}

/** A field follows the saved value until the user types into it. */
function follow(field: HTMLInputElement, saved: string) {
  if (!isTyped(field) && document.activeElement !== field) fill(field, saved);
}

/** Drops a file that is still being read, and lets the same one be chosen again. */
function dropUpload() {
  pendingPic = null;
  picker().value = '';
}

/** An uploaded picture is never shown as text. */
const savedUrl = () => (/^https?:\/\//i.test(settings.profilePic) ? settings.profilePic : '');

function paintPreview(picture: string) {
  const name = nameField().value.trim() || settings.profileName.trim() || 'User';
  paintFace(byId('profile-pic-pv-img'), byId('profile-pic-pv-letter'), picture, initialOf(name, 'U'));
}

export function syncProfileUI() {
  follow(nameField(), settings.profileName);
  follow(urlField(), savedUrl());
  paintPreview(pendingPic ?? settings.profilePic);
}

function onUrlTyped() {
  dropUpload();
  paintPreview(urlField().value.trim());
}

async function onFileChosen() {
  const file = picker().files?.[0];
  if (!file) return;
  const picture = await shrinkPicture(file, {
    width: LONGEST_SIDE_PX,
    height: LONGEST_SIDE_PX,
    type: 'image/jpeg',
    quality: 0.85,
  });
  if (picker().files?.[0] !== file) return;
  if (!picture) {
    picker().value = '';
    return say(NOT_A_PICTURE);
  }
  pendingPic = picture;
  fill(urlField(), '');
  paintPreview(picture);
  say('Picture ready — press Save profile to use it.');
}

function store(change: Partial<typeof settings>): boolean {
  const before = { ...settings };
  Object.assign(settings, change);
  if (saveSettings()) return true;
  Object.assign(settings, before);
  say(NOT_STORED);
  return false;
}

function showStored(message: string) {
  dropUpload();
  fill(urlField(), savedUrl());
  applyProfile();
  syncProfileUI();
  say(message);
  sndFocus();
}

function saveProfile() {
  const profileName = nameField().value.trim();
  const profilePic = pendingPic ?? (urlField().value.trim() || settings.profilePic);
  if (!store({ profileName, profilePic })) return;
  fill(nameField(), profileName);
  showStored('Profile saved — the top bar now shows it.');
  toast('Profile saved.');
}

function removePicture() {
  if (store({ profilePic: '' })) showStored('Picture removed — back to the letter avatar.');
}

export function startProfileCard() {
  picker().addEventListener('change', onFileChosen);
  urlField().addEventListener('input', onUrlTyped);
  byId('profile-save').addEventListener('click', saveProfile);
  byId('profile-pic-remove').addEventListener('click', removePicture);
}
