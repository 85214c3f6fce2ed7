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
import { hideWindow, topWindow } from '../ui/windows.ts';
import { closeOverlay } from './search.ts';
import { currentView, showView } from './views.ts';

interface Layer {
  isOpen(): boolean | undefined;
  close(): void;
}

/** A trailer, a store page's film, a player by its own button. The engine leaves it by itself only for the real key. */
const wholeScreen: Layer = {
  isOpen: () => document.fullscreenElement !== null,
  close: () => void document.exitFullscreen().catch(() => {}), // it has been left already
};

/** How each window is closed. */
const WINDOWS: Record<string, () => void> = {
  'update-modal': () => settingsPanel.ask.closeUpdatePopup(),
  'steam-login-modal': () => steam.ask.cancelSteamLogin(),
  'friends-modal': () => steam.ask.closeFriends(),
  'wiki-modal': () => home.ask.closeWikiPopup(),
  'news-modal': () => news.ask.closeNewsDetail(),
  'dice-modal': () => hideWindow(byId('dice-modal')),
  'app-modal': () => library.ask.closeAppEditor(),
  'addgame-modal': () => library.ask.closeAddGame(),
  'editor-modal': () => art.ask.closeEditor(),
  'notes-modal': () => settingsPanel.ask.closeNotesModal(),
  'manual-choice-modal': () => intake.ask.closeManualAddChoice(),
  'setup-wizard': () => intake.ask.closeWizard(true),
  'settings-modal': () => settingsPanel.ask.closeSettings(),
  'detail-modal': () => library.ask.closeDetail(),
  overlay: closeOverlay,
};

/** A friend's card is a part of the friends window and closes with it. */
const topId = () => topWindow()?.closest('.modal')?.id ?? '';

/** From the top down. A menu lies over the window that it belongs to; only the update's window comes up by itself. */
const LAYERS: Layer[] = [
  { isOpen: () => shop.ask.shopWindowOpen(), close: () => shop.ask.closeShopWindow() },
  wholeScreen,
  { isOpen: () => topId() === 'update-modal', close: () => WINDOWS['update-modal']?.() },
  { isOpen: () => home.ask.runMenuOpen(), close: () => home.ask.closeRunMenu(true) },
  { isOpen: () => steam.ask.friendMenuOpen(), close: () => steam.ask.closeFriendMenu(true) },
  { isOpen: () => shop.ask.shopMenuOpen(), close: () => shop.ask.closeShopMenu() },
  { isOpen: () => intake.ask.launcherMenuOpen(), close: () => intake.ask.closeLauncherMenu() },
  { isOpen: () => topId() in WINDOWS, close: () => WINDOWS[topId()]?.() },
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
