// The user's name and picture at the end of the top bar. A click on them opens the user's Steam profile.

import { SERVICES } from '../../../common/services.ts';
import { isSteamId } from '../../../common/steam-ids.ts';
import { isWebAddress } from '../../../common/urls.ts';
import { initialOf } from '../../../common/words.ts';
import { on } from '../../core/events.ts';
import { ensureAudio, sndFocus } from '../../core/sound/sounds.ts';
import { settings } from '../../core/stores/settings.ts';
import { byId } from '../../core/ui/dom.ts';
import { shop } from '../../shop/api.ts';
import { steam } from '../../steam/api.ts';
import { paintAvatar } from './avatar.ts';

export function applyProfile() {
  const name = settings.profileName.trim() || 'User';
  byId('profile-name-display').textContent = name;
  paintAvatar(byId('avatar-img'), byId('avatar-letter'), settings.profilePic, initialOf(name, 'U'));
}

/** The user of the Steam client on this PC, once it has been asked. */
let localSteamId = '';

const profileOf = (steamId: string) => `${SERVICES.steamCommunity}/profiles/${steamId}`;

/** What the user typed as their profile: an address, a SteamID64 or the name in the address. */
function steamProfileUrl(typed: string): string {
  const text = typed.trim();
  if (!text || isWebAddress(text)) return text;
  return isSteamId(text) ? profileOf(text) : `${SERVICES.steamCommunity}/id/${encodeURIComponent(text)}`;
}

/** "" while nobody is known. The typed profile counts together with its key only. */
function steamProfileTargetUrl(): string {
  const session = steam.ask.status();
  const steamId = (session?.loggedIn && session.steamId) || localSteamId;
  if (steamId) return profileOf(steamId);
  return settings.steamKey ? steamProfileUrl(settings.steamProfile).replace(/^http:\/\//, 'https://') : '';
}

export const syncProfileChip = () => byId('profile-wrap').classList.toggle('link', steamProfileTargetUrl() !== '');

async function openSteamProfile() {
  const findProfile = async () => {
    const steamId = await steam.ask.steamIdentity();
    return steamId && profileOf(steamId);
  };
  const target = steamProfileTargetUrl() || (await findProfile());
  if (!target) return;
  ensureAudio();
  sndFocus();
  shop.ask.openShopUrl(target);
}

async function followAccount() {
  syncProfileChip();
  localSteamId = (await steam.ask.steamLocalId()) ?? '';
  syncProfileChip();
}

export function startProfileChip() {
  on('steamStatusChanged', followAccount);
  byId('profile-wrap').addEventListener('click', openSteamProfile);
  syncProfileChip();
}
