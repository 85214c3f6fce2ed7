// Escape closes the one thing on top; with nothing open it steps back: to Home, and from Home into Settings.
import { art } from '../../art/api.ts';
import { home } from '../../home/api.ts';
import { intake } from '../../intake/api.ts';
import { library } from '../../library/api.ts';
import { news } from '../../news/api.ts';
import { settingsPanel } from '../../settings/api.ts';
import { shop } from '../../shop/api.ts';
import { steam } from '../../steam/api.ts';
import { byId } from '../ui/dom.ts';
import { hideWindow } from '../ui/windows.ts';
import { closeOverlay, overlayOpen } from './search.ts';
import { currentView, showView } from './views.ts';

interface Layer {
  isOpen(): boolean | undefined;
  close(): void;
}

const isWindowOpen = (id: string) => document.getElementById(id)?.classList.contains('open');

const asWindow = (id: string, close: () => void): Layer => ({ isOpen: () => isWindowOpen(id), close });

const appEditor: Layer = { isOpen: () => library.ask.appEditorOpen(), close: () => library.ask.closeAppEditor() };
const addGame: Layer = { isOpen: () => library.ask.agOpen(), close: () => library.ask.closeAddGame() };

/** A trailer, a store page's film, a player by its own button. The engine leaves it by itself only for the real key. */
const wholeScreen: Layer = {
  isOpen: () => document.fullscreenElement !== null,
  close: () => void document.exitFullscreen().catch(() => {}), // it has been left already
};

/** Both can be opened from the first-run wizard; then they lie above it. */
const overWizard = ({ isOpen, close }: Layer): Layer => ({
  isOpen: () => isWindowOpen('setup-wizard') && isOpen(),
  close,
});

/** From the top down. */
const LAYERS: Layer[] = [
  { isOpen: () => shop.ask.shopWindowOpen(), close: () => shop.ask.closeShopWindow() },
  wholeScreen,
  asWindow('update-modal', () => settingsPanel.ask.closeUpdatePopup()),
  { isOpen: () => home.ask.runMenuOpen(), close: () => home.ask.closeRunMenu(true) },
  { isOpen: () => steam.ask.friendMenuOpen(), close: () => steam.ask.closeFriendMenu(true) },
  { isOpen: () => shop.ask.shopMenuOpen(), close: () => shop.ask.closeShopMenu() },
  { isOpen: () => intake.ask.launcherMenuOpen(), close: () => intake.ask.closeLauncherMenu() },
  asWindow('wiki-modal', () => home.ask.closeWikiPopup()),
  asWindow('manual-choice-modal', () => intake.ask.closeManualAddChoice()),
  asWindow('news-modal', () => news.ask.closeNewsDetail()),
  asWindow('notes-modal', () => settingsPanel.ask.closeNotesModal()),
  asWindow('steam-login-modal', () => steam.ask.cancelSteamLogin()),
  asWindow('dice-modal', () => hideWindow(byId('dice-modal'))),
  asWindow('friends-modal', () => steam.ask.closeFriends()),
  overWizard(appEditor),
  overWizard(addGame),
  asWindow('setup-wizard', () => intake.ask.closeWizard(true)),
  { isOpen: () => art.ask.editorOpen(), close: () => art.ask.closeEditor() },
  { isOpen: () => settingsPanel.ask.settingsOpen(), close: () => settingsPanel.ask.closeSettings() },
  appEditor,
  addGame,
  { isOpen: () => library.ask.detailOpen(), close: () => library.ask.closeDetail() },
  { isOpen: () => overlayOpen, close: closeOverlay },
];

/** Whether a window or menu lies over the page; its keys are its own. */
export const isLayerOpen = () => LAYERS.some(layer => layer.isOpen());

/** Fields keep an Escape of their own, for example to take back what was typed. */
const isField = (target: EventTarget | null) =>
  target instanceof HTMLElement && (target.matches('input, textarea, select') || target.isContentEditable);

function universalEscape(event: KeyboardEvent) {
  if (event.key !== 'Escape' || home.ask.launchActive()) return;
  const top = LAYERS.find(layer => layer.isOpen());
  if (top) top.close();
  else if (isField(event.target)) return;
  else if (currentView === 'home') settingsPanel.ask.openSettings();
  else showView('home');
  event.preventDefault();
  event.stopPropagation();
}

export const startEscape = () => document.addEventListener('keydown', universalEscape, { capture: true });
