// The App editor's icon: an address, or a picture that was uploaded or taken from the program itself.
import { initialOf } from '../../../common/words.ts';
import { byId } from '../../core/ui/dom.ts';
import { NOT_A_PICTURE, squarePicture } from '../../core/ui/picture.ts';
import { paintAvatar } from '../profile/avatar.ts';
import { field } from './fields.ts';

const SIDE_PX = 128;

/** As a data address; "" for none. It stands above the typed address. */
let pendingAppIconData = '';

export const appIconData = () => pendingAppIconData;

export const appIcon = () => pendingAppIconData || field('app-f-icon').value.trim();

export function syncAppPreview() {
  const letter = initialOf(field('app-f-name').value, '?');
  paintAvatar(byId('app-f-preview-img'), byId('app-f-preview-letter'), appIcon(), letter);
}

/** The one takes the place of the other. */
export function setAppIcon({ data = '', url = '' }: { data?: string; url?: string }) {
  pendingAppIconData = data;
  field('app-f-icon').value = url;
  syncAppPreview();
}

function onUrlTyped() {
  if (field('app-f-icon').value.trim()) pendingAppIconData = '';
  syncAppPreview();
}

async function upload(picker: HTMLInputElement) {
  const file = picker.files?.[0];
  if (!file) return;
  const iconBefore = appIcon();
  const data = await squarePicture(file, SIDE_PX);
  const isOvertaken = picker.files?.[0] !== file || appIcon() !== iconBefore;
  if (isOvertaken) return;
  if (data) return setAppIcon({ data });
  picker.value = '';
  byId('app-f-status').textContent = NOT_A_PICTURE;
}

export function startAppIcon() {
  const picker = field('app-f-icon-file');
  field('app-f-name').addEventListener('input', syncAppPreview);
  field('app-f-icon').addEventListener('input', onUrlTyped);
  // The same file can be chosen again after another icon has taken its place.
  picker.addEventListener('click', () => {
    picker.value = '';
  });
  picker.addEventListener('change', () => upload(picker));
}
