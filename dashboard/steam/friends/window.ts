// The Friends window: opening, closing, its two tabs and the buttons above them.
import { askHost, desktop } from '../../core/desktop.ts';
import { announce, on } from '../../core/events.ts';
import { ensureAudio } from '../../core/sound/sounds.ts';
import { byId } from '../../core/ui/dom.ts';
import { onPress } from '../../core/ui/press.ts';
import { dismissOnScrim } from '../../core/ui/scrim.ts';
import { toast } from '../../core/ui/toast.ts';
import { hideWindow, showWindow } from '../../core/ui/windows.ts';
import { markTab } from '../tabs.ts';
import { hideFriendCard, startFriendCard } from './card.ts';
import { hideDetailFriends } from './detail-row.ts';
import { endGameNight, startGameNight } from './game-night.ts';
import { startFriendsList } from './list.ts';
import { loadFriends, startFriendsPolling, stopFriendsPolling } from './load.ts';
import { closeFriendMenu, startFriendMenu } from './menu.ts';
import { checkFriendAnniversaries, dismissAnniversaries } from './notices.ts';
import { forgetProfiles } from './profiles.ts';
import { forgetRequests, loadRequests } from './requests.ts';
import { friendsModal, isFriendsOpen, state } from './state.ts';

const TABS = ['friends', 'requests'] as const;

function loadBothTabs() {
  void loadFriends();
  void loadRequests(true);
}

function openFriends() {
  showWindow(friendsModal());
  loadBothTabs();
  startFriendsPolling();
}

function closeWhatLiesAbove() {
  closeFriendMenu();
  hideFriendCard();
  if (state.gnMode) endGameNight();
}

/** These were the friends of another account. */
function forgetFriends() {
  closeWhatLiesAbove();
  Object.assign(state, { friendsData: [], friendsLastSeen: [], friendsSource: '', friendsLoadError: '' });
  announce('friendsChanged');
  forgetRequests();
  forgetProfiles();
  hideDetailFriends();
  if (isFriendsOpen()) loadBothTabs();
}

/** Without network a stored sign-in comes back late, and until then the window has only asked to log in. */
function onSignedIn() {
  if (isFriendsOpen()) loadBothTabs();
}

export function closeFriends() {
  closeWhatLiesAbove();
  hideWindow(friendsModal());
  stopFriendsPolling();
}

function setFriendsTab(chosen: (typeof TABS)[number]) {
  // The controller's bumpers switch tabs without a press that would close the menu.
  closeFriendMenu();
  for (const tab of TABS) markTab(`ftab-${tab}`, tab === chosen);
  if (chosen === 'requests') void loadRequests(false);
}

async function openInSteam() {
  ensureAudio();
  if (!desktop?.openSteamFriends) return toast("Opening Steam's friends window needs the desktop app.");
  const answer = await askHost('openSteamFriends');
  if (!answer?.ok) toast("Couldn't open Steam's friends window — is Steam installed?");
}

export function startFriends() {
  onPress(byId('btn-friends'), openFriends);
  byId('friends-close').addEventListener('click', closeFriends);
  dismissOnScrim(friendsModal(), closeFriends);
  for (const tab of TABS) byId(`ftab-${tab}`).addEventListener('click', () => setFriendsTab(tab));
  byId('friends-open-steam').addEventListener('click', openInSteam);
  byId('friends-refresh').addEventListener('click', () => {
    ensureAudio();
    void loadFriends();
  });
  byId('friends-anniv-dismiss').addEventListener('click', dismissAnniversaries);
  on('friendsChanged', checkFriendAnniversaries);
  on('steamAccountLeft', forgetFriends);
  on('steamSignedIn', onSignedIn);
  startFriendsList();
  startFriendMenu();
  startFriendCard();
  startGameNight();
}
