// Draws the friends that pass the filter and the search. Rows are kept between draws, and a long list is drawn in slices.
import type { SteamFriend } from '../../../bridge/steam.ts';
import { chunksOf } from '../../../common/lists.ts';
import { on } from '../../core/events.ts';
import { inSlices } from '../../core/ui/chunked.ts';
import { byId, el } from '../../core/ui/dom.ts';
import { matchingFriends, underHeadings } from './arrange.ts';
import { buildFriendRow, type FriendRow } from './row.ts';
import { arePinsActive, type FriendsFilter, state } from './state.ts';
import { isAround } from './texts.ts';

/** More than a window shows; the first batch is drawn at once. */
const ROWS_PER_BATCH = 16;

const rowById = new Map<string, FriendRow>();

const filterButtons = () => byId('friends-filter').querySelectorAll('button');

function rowOf(friend: SteamFriend) {
  const row = rowById.get(friend.steamid) ?? buildFriendRow(friend);
  rowById.set(friend.steamid, row);
  row.paint(friend);
  return row.element;
}

/** Those that only the filter hides are kept for the next draw. */
function removeRowsBut(shown: SteamFriend[]) {
  const idsOf = (friends: SteamFriend[]) => new Set(friends.map(({ steamid }) => steamid));
  const [shownIds, knownIds] = [idsOf(shown), idsOf(state.friendsData)];
  for (const [id, { element }] of rowById) {
    if (!shownIds.has(id)) element.remove();
    if (!knownIds.has(id)) rowById.delete(id);
  }
}

function renderFriends(shown: SteamFriend[]) {
  const list = byId('friends-list');
  const count = `${shown.filter(isAround).length} of ${shown.length} online`;
  byId('friends-count').textContent = state.friendsData.length > 0 ? count : '';
  removeRowsBut(shown);
  const entries = underHeadings(shown, arePinsActive());
  const headings = [...list.querySelectorAll('h3')];
  for (const spare of headings.splice(entries.filter(entry => typeof entry === 'string').length)) spare.remove();
  const headingOf = (textContent: string) => Object.assign(headings.shift() ?? el('h3'), { textContent });

  let next = list.firstElementChild;
  const place = (entry: SteamFriend | string) => {
    const element = typeof entry === 'string' ? headingOf(entry) : rowOf(entry);
    // A friend who went offline is passed over and moved later; otherwise every row up to the new place would move.
    if (element === next || element === next?.nextElementSibling) next = element.nextElementSibling;
    // Unlike inserting, moving keeps the keyboard's focus.
    else if (element.isConnected && list.moveBefore) list.moveBefore(element, next);
    else list.insertBefore(element, next);
  };
  const batches = chunksOf(entries, ROWS_PER_BATCH);
  const placeBatch = (batch: typeof entries) => {
    batch.forEach(place);
    // Styling rows costs more than building them. Done now, it counts against the slice's time.
    list.getBoundingClientRect();
  };
  inSlices(list, batches, placeBatch, 1);
}

function applyFriendsSearch() {
  const typed = byId<HTMLInputElement>('friends-search').value;
  renderFriends(matchingFriends(state.friendsData, state.friendsFilter, typed));
}

function setFriendsFilter(filter: FriendsFilter) {
  state.friendsFilter = filter;
  for (const button of filterButtons()) {
    button.classList.toggle('on', button.value === filter);
    button.ariaPressed = String(button.value === filter);
  }
  applyFriendsSearch();
}

export function startFriendsList() {
  on('friendsChanged', applyFriendsSearch);
  byId('friends-search').addEventListener('input', applyFriendsSearch);
  for (const button of filterButtons()) {
    button.addEventListener('click', () => setFriendsFilter(button.value as FriendsFilter));
  }
}
