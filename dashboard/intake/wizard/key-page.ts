// The wizard's page for the Steam API key.
import { SERVICES } from '../../../common/services.ts';
import { openInBrowser } from '../../core/desktop.ts';
import { byId } from '../../core/ui/dom.ts';
import { wireSteamKeyCard } from '../keys/steam-key.ts';
import { WIZARD_IDS } from './place.ts';

function wireKeyLink() {
  const link = byId<HTMLAnchorElement>('wiz2-apikey-link');
  link.href = `${SERVICES.steamCommunity}/dev/apikey`;
  link.textContent = link.host + link.pathname;
  link.addEventListener('click', event => {
    // Without this the click would also follow the link here, besides the call to `openInBrowser`.
    event.preventDefault();
    openInBrowser(link.href);
  });
}

/** Also takes back what an import has said below the pages. */
function say(text: string) {
  byId('wiz2-steam-status').textContent = text;
  byId('wiz-autoimport-status').textContent = '';
}

export function wireKeyPage() {
  wireKeyLink();
  const { fill, saveAndSync } = wireSteamKeyCard({
    idPrefix: WIZARD_IDS,
    onSavedWithoutKey: () => say('No key yet. You can add one later in Settings.'),
    onRemoved: () => say(''),
  });
  // `save` drops the promise, so Next turns the page without waiting for the key to be stored or
  // the sync to end.
  return { fill, save: () => void saveAndSync('Steam API key saved. Trying a sync.') };
}
