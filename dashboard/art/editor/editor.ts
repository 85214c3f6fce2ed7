// The Customize window of one game: opens with every section filled, closes, and removes a game that the user added.
import { playbackDiag } from '../../core/diag.ts';
import { ensureAudio, sndBack, sndFocus } from '../../core/sound/sounds.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { removeCustomGame } from '../../core/stores/removal.ts';
import { byId } from '../../core/ui/dom.ts';
import { dismissOnScrim } from '../../core/ui/scrim.ts';
import { hideWindow, showWindow } from '../../core/ui/windows.ts';
import { home } from '../../home/api.ts';
import { library } from '../../library/api.ts';
import { players } from '../../players/api.ts';
import { fillDetails, startDetails } from './details.ts';
import { confirmChange, editor, onClick, say } from './form.ts';
import { fillPictures, startPictures } from './pictures.ts';
import { fillVideos, startVideos } from './videos.ts';

const editorModal = () => byId('editor-modal');
const removeButton = () => byId('ed-remove-game');

const editorOpen = () => editorModal().classList.contains('open');

function armRemoval(game: LibraryGame | null) {
  removeButton().dataset.armed = game ? '1' : '';
  removeButton().textContent = game ? `Click again to remove ${game.title}` : 'Remove game';
}

export function openEditor(game: LibraryGame) {
  editor.game = game;
  say('ed-game-line', `Editing “${game.title}” — changes save on this device and apply right away.`);
  fillPictures(game);
  fillVideos(game);
  fillDetails(game);
  byId('ed-sec-remove').classList.toggle('hidden', !game.userAdded);
  armRemoval(null);
  showWindow(editorModal());
  byId('ed-scroll').scrollTo({ top: 0, behavior: 'instant' });
}

export function closeEditor() {
  if (!editorOpen()) return;
  hideWindow(editorModal());
  sndBack();
  const beneath = library.ask.detailGame();
  if (!beneath) return;
  library.ask.fillDetail(beneath);
  players.ask.scheduleMusic(beneath);
}

/** It takes two clicks. */
function removeGame(game: LibraryGame) {
  if (!game.userAdded) return;
  if (!removeButton().dataset.armed) return armRemoval(game);
  if (library.ask.detailGame() === game) library.ask.closeDetail({ silently: true });
  closeEditor();
  if (!removeCustomGame(game)) return;
  playbackDiag('library', `game removed from the library: ${game.title}`);
  confirmChange(`${game.title} removed from the Library.`);
}

function customizeHubGame() {
  ensureAudio();
  const game = home.ask.hubGame();
  if (!game) return;
  sndFocus();
  openEditor(game);
}

export function startEditor() {
  byId('btn-customize').addEventListener('click', customizeHubGame);
  byId('ed-close').addEventListener('click', closeEditor);
  dismissOnScrim(editorModal(), closeEditor);
  onClick('#ed-remove-game', removeGame);
  startPictures();
  startVideos();
  startDetails();
}
