// One friend, laid over the list: what they play, the games in common, and the extras that only this hub keeps.
import type { SteamFriend } from '../../../bridge/steam.ts';
import { byId, el, setText } from '../../core/ui/dom.ts';
import { dismissOnScrim } from '../../core/ui/scrim.ts';
import { hideWindow, showWindow } from '../../core/ui/windows.ts';
import { home } from '../../home/api.ts';
import { paintFace } from '../face.ts';
import {
  ensureFriendMeta,
  friendAlertOn,
  friendDisplayName,
  friendGroupOf,
  isFriendPinned,
  setFriendLabel,
  toggleFriendAlert,
  toggleFriendPin,
} from './extras.ts';
import { fetchFriendProfile, openProfilePage } from './profiles.ts';
import { gamesInCommonText, libraryGameByAppid } from './shared-games.ts';
import { friendStateClass, friendStatusText } from './texts.ts';

/** As it was when the card opened; a refresh of the list does not repaint the card. */
let cardFriend: SteamFriend | null = null;

const card = () => byId('friend-card');
const field = (id: string) => byId<HTMLInputElement>(id);

function paintNowPlaying({ game, gameid, richPresence, joinLink }: SteamFriend) {
  setText('fc-game', game ? [game, richPresence].filter(Boolean).join(' · ') : 'Not in a game right now.');
  setText('fc-join-note', game && !joinLink ? 'Joining is not available for this game in the data Steam shares.' : '');
  byId('fc-play').classList.toggle('hidden', !(game && libraryGameByAppid(gameid)));
  byId('fc-join').classList.toggle('hidden', !(game && joinLink));
}

function fillLabels(friend: SteamFriend) {
  const { nicknames, groups } = ensureFriendMeta();
  field('fc-nickname').value = nicknames[friend.steamid] ?? '';
  field('fc-group').value = friendGroupOf(friend);
  const names = [...new Set(Object.values(groups))].filter(Boolean);
  byId('fc-groups').replaceChildren(...names.map(value => el('option', { value })));
}

function syncCardPinAndBell() {
  if (!cardFriend) return;
  const [isPinned, isAlertOn] = [isFriendPinned(cardFriend), friendAlertOn(cardFriend)];
  const bell = byId('fc-bell');
  setText('fc-pin', isPinned ? 'Unpin' : 'Pin to top');
  bell.classList.toggle('hidden', !isPinned);
  bell.classList.toggle('on', isAlertOn);
  bell.ariaPressed = String(isAlertOn);
  setText('fc-bell-text', `Game launch alerts: ${isAlertOn ? 'on' : 'off'}`);
}

async function paintProfile(friend: SteamFriend) {
  setText('fc-level', 'Loading profile…');
  setText('fc-common', 'Loading…');
  const profile = await fetchFriendProfile(friend);
  if (cardFriend?.steamid !== friend.steamid) return;
  const hasLevel = profile.ok && typeof profile.level === 'number';
  setText('fc-level', hasLevel ? `Steam level ${profile.level}` : 'Steam level is not available.');
  setText('fc-common', gamesInCommonText(friendDisplayName(friend), profile));
}

export function openFriendCard(friend: SteamFriend) {
  cardFriend = friend;
  paintFace(byId('fc-avatar'), friend.avatar);
  setText('fc-name', friendDisplayName(friend));
  setText('fc-state', friendStatusText(friend));
  byId('fc-state').className = `f-state ${friendStateClass(friend)}`;
  paintNowPlaying(friend);
  fillLabels(friend);
  syncCardPinAndBell();
  showWindow(card());
  void paintProfile(friend);
}

export function hideFriendCard() {
  if (!cardFriend) return;
  // Leaving a field commits what was typed, which needs the friend.
  card().querySelector<HTMLElement>('input:focus')?.blur();
  cardFriend = null;
  hideWindow(card());
}

function playTheirGame({ gameid }: SteamFriend) {
  const game = libraryGameByAppid(gameid);
  if (game) home.ask.launchGame(game);
}

/** The system hands the link to the Steam client; the page stays. */
function joinTheirGame({ joinLink }: SteamFriend) {
  if (joinLink?.startsWith('steam://joinlobby/')) location.href = joinLink;
}

export function startFriendCard() {
  const wire = (id: string, event: 'click' | 'change', act: (friend: SteamFriend) => void) =>
    byId(id).addEventListener(event, () => {
      if (cardFriend) act(cardFriend);
      syncCardPinAndBell();
    });
  dismissOnScrim(card(), hideFriendCard);
  wire('fc-close', 'click', hideFriendCard);
  wire('fc-pin', 'click', toggleFriendPin);
  wire('fc-bell', 'click', toggleFriendAlert);
  wire('fc-play', 'click', playTheirGame);
  wire('fc-join', 'click', joinTheirGame);
  wire('fc-group', 'change', friend => setFriendLabel('groups', friend, field('fc-group').value));
  wire('fc-nickname', 'change', friend => {
    setFriendLabel('nicknames', friend, field('fc-nickname').value);
    setText('fc-name', friendDisplayName(friend));
  });
  wire('fc-profile', 'click', friend => {
    hideFriendCard();
    openProfilePage(friend);
  });
}
