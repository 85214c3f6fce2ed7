// One friend's row. It is repainted in place, so the keyboard, the controller and an open menu keep their hold on it.
import type { SteamFriend } from '../../../bridge/steam.ts';
import { el } from '../../core/ui/dom.ts';
import { icon } from '../../core/ui/icons.ts';
import { onActivate } from '../../core/ui/press.ts';
import { paintFace } from '../face.ts';
import { openFriendCard } from './card.ts';
import { friendDisplayName, isFriendPinned } from './extras.ts';
import { toggleGnFriend } from './game-night.ts';
import { openFriendMenu } from './menu.ts';
import { arePinsActive, state } from './state.ts';
import { friendStateClass, friendStatusText, friendSubText } from './texts.ts';

/**
 * The element stays the same for the row's whole life; paint brings it up to date on every draw.
 */
export interface FriendRow {
  element: HTMLElement;
  paint(friend: SteamFriend): void;
}

/**
 * Holds all that a repaint depends on. Something shown by the row but left out of here would not
 * be redrawn when it alone changes.
 */
const viewOf = (friend: SteamFriend) => ({
  avatar: friend.avatar,
  name: friendDisplayName(friend),
  presence: friendStatusText(friend),
  presenceClass: friendStateClass(friend),
  sub: friendSubText(friend),
  isPinned: arePinsActive() && isFriendPinned(friend),
  isPicking: state.gnMode,
  isPicked: state.gnSelected.has(friend.steamid),
});

/** Empty until it is painted. */
export function buildFriendRow(first: SteamFriend): FriendRow {
  // The listeners are attached once and read this variable, so they act on the friend as last
  // painted, not as first built.
  let friend = first;
  // No view serialises to an empty text, so the first paint goes through.
  let painted = '';

  // A click on the box reaches the row, which ticks.
  const box = el('input', { type: 'checkbox' });
  // Created once but attached only while friends are being picked for game night.
  const tick = el('span', { className: 'tick' }, box);
  const face = el('span', { className: 'f-face' });
  const text = el('span', { className: 'f-text' });
  const dots = el('button', { className: 'f-dots', 'aria-haspopup': 'menu' }, icon('dots'));
  const element = el('div', { className: 'friend-row', tabIndex: 0, 'data-steamid': friend.steamid }, face, text, dots);

  dots.addEventListener('click', event => {
    // Otherwise the click would also reach the row, and open the card or tick the friend.
    event.stopPropagation();
    openFriendMenu(friend, dots, arePinsActive());
  });
  onActivate(element, () => (state.gnMode ? toggleGnFriend(friend) : openFriendCard(friend)));

  function paint(latest: SteamFriend) {
    // Set before the comparison, because fields that the row does not show may have changed and
    // the card and the menu need them.
    friend = latest;
    const view = viewOf(friend);
    // The keys come in the same order each time, so equal views give equal texts.
    const signature = JSON.stringify(view);
    if (signature === painted) return;
    painted = signature;
    if (!view.isPicking) tick.remove();
    else if (!tick.parentNode) element.prepend(tick);
    element.classList.toggle('pinned', view.isPinned);
    box.checked = view.isPicked;
    box.ariaLabel = `Pick ${view.name} for game night`;
    dots.ariaLabel = `Actions for ${view.name}`;
    paintFace(face, view.avatar);
    // Only the text is rebuilt. The row and its dots stay the same elements, which keeps focus and
    // an open menu's anchor intact.
    text.replaceChildren(
      el('b', {}, view.name),
      el('span', { className: `f-state ${view.presenceClass}` }, view.presence),
      ...(view.sub ? [el('small', {}, view.sub)] : []),
    );
  }

  return { element, paint };
}
