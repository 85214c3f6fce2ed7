// The Settings card that takes back every game's customizations.
import { clearOverrides } from '../../core/stores/overrides.ts';
import { byId } from '../../core/ui/dom.ts';
import { home } from '../../home/api.ts';
import { players } from '../../players/api.ts';
import { pinStoreSyncDebounced } from '../pins/store.ts';
import { refreshArtwork } from '../repaint.ts';
import { confirmChange, say } from './form.ts';
import { dropAwaitedPictures } from './pictures.ts';

function resetAll() {
  if (!clearOverrides()) return;
  dropAwaitedPictures();
  refreshArtwork();
  pinStoreSyncDebounced();
  const hubGame = home.ask.hubGame();
  if (hubGame) {
    players.ask.loadTrailer(hubGame);
    players.ask.scheduleMusic(hubGame);
  }
  say('custom-status', 'All customizations cleared — every game is back to its default art, logo, music and trailer.');
  confirmChange('All customizations reset.');
}

export const startResetCard = () => byId('btn-reset-custom').addEventListener('click', resetAll);
