// A game's own window over the Library: its art, what can be done with it, and what is known about it.

import { art } from '../../art/api.ts';
import { on } from '../../core/events.ts';
import { currentView } from '../../core/shell/views.ts';
import { sndBack, sndFocus } from '../../core/sound/sounds.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { isPinned } from '../../core/stores/pins.ts';
import { effHours, effPlatform, fmtHours, platformName } from '../../core/stores/values.ts';
import { byId } from '../../core/ui/dom.ts';
import { setRating, toggleInstalled, togglePinned } from '../../core/ui/game-actions.ts';
import { dismissOnScrim } from '../../core/ui/scrim.ts';
import { lightStars, starButtons } from '../../core/ui/stars.ts';
import { hideWindow, showWindow } from '../../core/ui/windows.ts';
import { home } from '../../home/api.ts';
import { players } from '../../players/api.ts';
import { shop } from '../../shop/api.ts';
import { steam } from '../../steam/api.ts';
import { renderAchievements } from '../achievements/achievements.ts';
import { paintDetailArt } from './art.ts';
import { startDetailCollections, syncDetailCollections } from './collections.ts';
import { detail, withDetailGame } from './game.ts';
import { renderDetailNews } from './news.ts';

// ---- what shows

function paintToggle(name: 'inst' | 'pin', isOn: boolean, label: string) {
  // Expects a button "dt-inst" or "dt-pin" and a label with the same id plus "-label". The class
  // is for the eye, aria-pressed for assistive technology; both have to change together.
  const button = byId(`dt-${name}`);
  button.classList.toggle('on', isOn);
  button.setAttribute('aria-pressed', String(isOn));
  byId(`dt-${name}-label`).textContent = label;
}

/**
 * Kept apart from paintValues because a change of pins needs nothing but the two buttons painted
 * again.
 */
function syncDetailToggles() {
  const { game } = detail;
  if (!game) return;
  paintToggle('inst', game.installed, game.installed ? 'Installed' : 'Not installed');
  paintToggle('pin', isPinned(game), isPinned(game) ? 'Unpin from Home' : 'Pin to Home');
}

export function syncDetailPlay() {
  const { game } = detail;
  if (!game) return;
  // Comparing with true turns a missing answer into false. With undefined as its second argument,
  // toggle would flip the class at every call.
  byId('dt-play').classList.toggle('playing', home.ask.isRunning(game) === true);
  byId('dt-play-label').textContent = home.ask.playLabelFor(game) ?? 'Play Game';
}

function paintDetailWatch(game: LibraryGame) {
  const link = players.ask.watchLink(game);
  byId('dt-watch').classList.toggle('hidden', !link);
  // The link is also where watch finds the app id, so it has to be emptied when there is nothing
  // to watch.
  byId<HTMLAnchorElement>('dt-watch').href = link?.href ?? '';
  byId('dt-watch-label').textContent = link?.label ?? '';
}

/**
 * The part of the window that a changed game or rating can affect; repainting it leaves pictures
 * and news alone.
 */
function paintValues(game: LibraryGame) {
  byId('dt-hours').textContent = fmtHours(effHours(game));
  byId('dt-platform').textContent = platformName(effPlatform(game));
  byId('dt-platform-sub').textContent = home.ask.platformSub(game) ?? '';
  syncDetailToggles();
  lightStars(byId('dt-stars'), game.rating);
}

/**
 * Expects detail.game to be set to this game already: the play button and the toggles read it from
 * there, and the news drops its live answer if it differs. Achievements and news go on by
 * themselves and do not hold up the window.
 */
export function fillDetail(game: LibraryGame) {
  paintDetailArt(game);
  syncDetailPlay();
  paintValues(game);
  syncDetailCollections(game);
  void renderAchievements('dt', game);
  steam.ask.renderDetailFriends(game);
  paintDetailWatch(game);
  byId('dt-community').classList.toggle('hidden', !game.appid);
  void renderDetailNews(game);
}

// ---- opening and closing

const modal = () => byId('detail-modal');

/**
 * The game is recorded first because the painting depends on it, and the window is shown only once
 * it has been filled.
 */
export function openDetail(game: LibraryGame) {
  detail.game = game;
  detail.origin = currentView;
  fillDetail(game);
  showWindow(modal());
  // The scroll position outlives a closing, so without this a game would open where the last one
  // was left.
  modal().querySelector('.dt-scroll')?.scrollTo({ top: 0, behavior: 'instant' });
  // Over a silent view no music starts, and the line would still name the last game's song.
  byId('dt-music-line').classList.add('hidden');
  players.ask.scheduleMusic(game);
  // The trailer may be found after the window has moved on to another game; the comparison keeps
  // its link out of that window.
  players.ask.ensureLiveTrailer(game, () => detail.game === game && paintDetailWatch(game));
  sndFocus();
}

/** A tile is built anew when its game changes, and the new one does not have the keyboard. */
function returnToTile({ key }: LibraryGame) {
  const focused = document.activeElement;
  // Focus on the body or still inside the window is lost when it closes. Anywhere else the user
  // has put it there, and it stays.
  if (focused !== document.body && !modal().contains(focused)) return;
  const tiles = [...document.querySelectorAll<HTMLElement>('.lib-tile')];
  // Library and collections may both hold a tile for this key, so the visible one is taken. If
  // there is none, the focus is left alone.
  tiles.find(tile => tile.dataset.gameKey === key && tile.checkVisibility())?.focus({ preventScroll: true });
}

/**
 * Does nothing while the window is closed. Passing silently leaves out the sound, for closings
 * that are not the user's own step back.
 */
export function closeDetail({ silently } = { silently: false }) {
  const { game } = detail;
  if (!game) return;
  // Cleared before anything else happens, so that late news or a late trailer finds no game and
  // paints nothing.
  detail.game = null;
  detail.origin = '';
  hideWindow(modal());
  returnToTile(game);
  if (!silently) sndBack();
  const hubGame = home.ask.hubGame();
  // Over the library views music falls silent; elsewhere the hub's game gets its music back, if
  // there is one.
  if (currentView === 'library' || currentView === 'collections') {
    players.ask.stopMusic();
    players.ask.setMusicPausedForLibrary(true);
  } else if (hubGame) {
    players.ask.scheduleMusic(hubGame);
  } else {
    players.ask.stopMusic();
  }
}

// ---- what can be done

function customize(game: LibraryGame) {
  sndFocus();
  art.ask.openEditor(game);
}

/** Steam's store opens in the hub's own shop view, the video site in a window of its own. */
function watch(event: MouseEvent) {
  // An href containing "/app/70/" gives "70", and the shop view opens page 70. Without such a part
  // the event is left alone and the link opens by itself.
  const [, appid] = /\/app\/(\d+)/.exec(byId<HTMLAnchorElement>('dt-watch').href) ?? [];
  if (!appid) return;
  event.preventDefault();
  shop.ask.openStorePage(Number(appid));
}

/**
 * Looks the game up at each click, so listeners attached once serve whichever game is shown.
 */
const onClick = (id: string, act: (game: LibraryGame) => void) =>
  byId(id).addEventListener('click', withDetailGame(act));

export function startDetail() {
  const repaint = () => detail.game && paintValues(detail.game);
  on('gameChanged', repaint);
  on('ratingChanged', repaint);
  on('pinsChanged', syncDetailToggles);
  // Painted without comparing addresses, since these are the same as before and only the loading
  // failed.
  on('networkBack', () => detail.game && paintDetailArt(detail.game));
  onClick('dt-play', game => home.ask.launchGame(game));
  onClick('dt-inst', toggleInstalled);
  onClick('dt-pin', togglePinned);
  onClick('dt-customize', customize);
  // A game without an app id has this button hidden, and the check also keeps the call from being
  // made without one.
  onClick('dt-community', ({ appid }) => appid && shop.ask.openCommunity(appid));
  byId('dt-watch').addEventListener('click', watch);
  // The wrapper is made and called within the press, so the rating goes to the game shown at that
  // moment.
  byId('dt-stars').append(...starButtons(stars => withDetailGame(game => setRating(game, stars))()));
  startDetailCollections();
  // The arrow keeps the click event from being taken for the options.
  byId('dt-close').addEventListener('click', () => closeDetail());
  dismissOnScrim(modal(), closeDetail);
}
