// "Friends playing now" in a game's detail window. Whatever fails leaves the row hidden.
import { counted } from '../../../common/words.ts';
import { askHost } from '../../core/desktop.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { settings } from '../../core/stores/settings.ts';
import { steamIdOf } from '../../core/stores/trailers.ts';
import { byId } from '../../core/ui/dom.ts';
import { hasSignIn, steamStatusCache } from '../account/status.ts';
import { state } from './state.ts';

let shownAppid = '';

function paintRow(text: string) {
  byId('dt-friends-names').textContent = text;
  byId('dt-friends').classList.toggle('hidden', !text);
}

export function hideDetailFriends() {
  shownAppid = '';
  paintRow('');
}

export async function renderDetailFriends(game: LibraryGame) {
  const appid = steamIdOf(game);
  shownAppid = appid;
  paintRow('');
  if (!appid || !hasSignIn(steamStatusCache)) return;
  const answer = await askHost('steamFriendsThatPlay', { appid, key: settings.steamKey });
  if (!answer?.ok || !answer.steamIds?.length || appid !== shownAppid) return;
  // Names are known only once the Friends window has loaded its list.
  const names = state.friendsData.filter(({ steamid }) => answer.steamIds.includes(steamid)).map(({ name }) => name);
  paintRow(names.filter(Boolean).join(', ') || counted(answer.steamIds.length, 'friend'));
}
