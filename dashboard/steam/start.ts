// The Steam account's start: opens its door and wires the account card, the sign-in window and Friends.
import { startAccountCard } from './account/card.ts';
import { sessionSteamId, steamIdentity, steamLocalId } from './account/identity.ts';
import { cancelSteamLogin, startSignIn } from './account/sign-in.ts';
import { refreshSteamStatus, steamStatusCache, watchSteamStatus } from './account/status.ts';
import { steam } from './api.ts';
import { renderDetailFriends } from './friends/detail-row.ts';
import { closeFriendMenu, friendMenuOpen } from './friends/menu.ts';
import { state } from './friends/state.ts';
import { closeFriends, startFriends } from './friends/window.ts';

steam.offer({
  status: () => steamStatusCache,
  firstStatus: async () => steamStatusCache ?? refreshSteamStatus(),
  sessionSteamId,
  steamLocalId,
  steamIdentity,
  cancelSteamLogin,
  closeFriends,
  friendsLoadError: () => state.friendsLoadError,
  friendMenuOpen,
  closeFriendMenu,
  renderDetailFriends,
});

export function startSteam() {
  watchSteamStatus();
  startAccountCard();
  startSignIn();
  startFriends();
}
