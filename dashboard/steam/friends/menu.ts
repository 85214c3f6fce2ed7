// The one menu that the three dots of every row open.
import type { SteamFriend } from '../../../bridge/steam.ts';
import { byId } from '../../core/ui/dom.ts';
import { focusWithPad, walkMenuByKeys } from '../../core/ui/menu-focus.ts';
import { placePopup } from '../../core/ui/popup.ts';
import { isFriendPinned, toggleFriendPin } from './extras.ts';
import { openProfilePage } from './profiles.ts';

/**
 * Null while the menu is closed. The anchor is the button that opened it, and it tells a second
 * press from a press on another row.
 */
let friendMenuState: { friend: SteamFriend; anchor: HTMLElement } | null = null;

const menu = () => byId('friend-menu');

export const friendMenuOpen = () => friendMenuState !== null;

export function openFriendMenu(friend: SteamFriend, anchor: HTMLElement, pinsActive: boolean) {
  // Worked out before the menu is closed, because closing clears the state it reads.
  const isToggle = friendMenuState?.anchor === anchor;
  closeFriendMenu();
  if (isToggle) return;
  friendMenuState = { friend, anchor };
  anchor.ariaExpanded = 'true';
  byId('fm-pin').textContent = isFriendPinned(friend) ? 'Unpin' : 'Pin';
  byId('fm-pin').classList.toggle('hidden', !pinsActive);
  menu().classList.remove('hidden');
  placePopup(menu(), anchor, { align: 'right' });
  // The pin entry is hidden while pins are off, so the focus goes to the profile entry then.
  focusWithPad(byId(pinsActive ? 'fm-pin' : 'fm-profile'));
}

/**
 * Does nothing when the menu is closed, so callers need not ask first. The anchor's row may have
 * left the page meanwhile, and then there is nothing to give the focus back to.
 */
export function closeFriendMenu(refocus = false) {
  const anchor = friendMenuState?.anchor;
  if (!anchor) return;
  friendMenuState = null;
  anchor.ariaExpanded = 'false';
  menu().classList.add('hidden');
  if (refocus && anchor.isConnected) focusWithPad(anchor);
}

const choosing = (act: (friend: SteamFriend) => void) => () => {
  // Taken before closing, which empties the state.
  const friend = friendMenuState?.friend;
  closeFriendMenu();
  if (friend) act(friend);
};

export function startFriendMenu() {
  byId('fm-pin').addEventListener('click', choosing(toggleFriendPin));
  byId('fm-profile').addEventListener('click', choosing(openProfilePage));
  walkMenuByKeys(menu(), () => closeFriendMenu(true));
  const closeFromOutside = ({ target }: MouseEvent) => {
    // The anchor counts as inside: if its mousedown closed the menu, the click that follows would
    // open it again.
    if (![menu(), friendMenuState?.anchor].some(part => part?.contains(target as Node))) closeFriendMenu();
  };
  // Caught on the way down, so an element that stops the event from bubbling cannot keep the menu
  // open.
  document.addEventListener('mousedown', closeFromOutside, { capture: true });
  // It would stay behind while its row moves away.
  byId('friends-list').addEventListener('wheel', () => closeFriendMenu(), { passive: true });
}
