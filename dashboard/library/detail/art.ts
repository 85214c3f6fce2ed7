// The top of the detail window: the game's wide picture and its logo.
import { art } from '../../art/api.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { byId } from '../../core/ui/dom.ts';
import { detail } from './game.ts';

/** Shows the first address that can be shown; `failed` gets the last one when none can. */
function showFirst(image: HTMLImageElement, addresses: string[], failed: (last: string) => void) {
  const [first = ''] = addresses;
  // What failed earlier, most often for want of a network, is loaded anew.
  const isDue = image.getAttribute('src') !== first || (image.complete && image.naturalWidth === 0);
  // Until the new picture has come, the element would go on showing the game before.
  image.classList.toggle('loading', isDue || !image.complete);
  image.onload = () => image.classList.remove('loading');

  let at = 0;
  const next = () => {
    at += 1;
    const address = addresses[at];
    if (address) image.src = address;
    else {
      image.onerror = null;
      failed(addresses[at - 1] ?? '');
    }
  };
  image.onerror = next;
  if (isDue) image.src = first;
}

function paintHero(game: LibraryGame) {
  const image = byId<HTMLImageElement>('dt-hero-img');
  const gradient = byId('dt-hero-grad');
  const showPicture = (isShown: boolean) => {
    image.classList.toggle('hidden', !isShown);
    gradient.className = isShown ? 'hidden' : game.grad || 'grad-epic';
  };
  const addresses = art.ask.detailHeroCandidates(game) ?? [];
  image.onerror = null;
  showPicture(addresses.length > 0);
  if (addresses.length === 0) return image.removeAttribute('src');
  showFirst(image, addresses, last => {
    showPicture(false);
    art.ask.noteArtSuspect(game, 'hero', last);
    art.ask.repairMissingArt();
  });
}

function paintName(game: LibraryGame) {
  const logo = byId<HTMLImageElement>('dt-logo');
  const title = byId('dt-title');
  const showLogo = (isShown: boolean) => {
    logo.classList.toggle('hidden', !isShown);
    title.classList.toggle('hidden', isShown);
  };
  const address = art.ask.logoSrcFor(game) ?? '';
  title.textContent = game.title;
  logo.alt = game.title;
  logo.onerror = null;
  showLogo(address !== '');
  if (!address) return logo.removeAttribute('src');
  showFirst(logo, [address], () => {
    showLogo(false);
    art.ask.noteArtSuspect(game, 'logo', address);
  });
}

const addressesOf = (game: LibraryGame) =>
  [game.key, art.ask.logoSrcFor(game), ...(art.ask.detailHeroCandidates(game) ?? [])].join('\n');

/** What the window was last painted for. */
let painted = '';

export function paintDetailArt(game: LibraryGame) {
  painted = addressesOf(game);
  paintHero(game);
  paintName(game);
}

/** The art client may find a game's pictures while its window is open. */
export function followDetailArt() {
  if (detail.game && addressesOf(detail.game) !== painted) paintDetailArt(detail.game);
}
