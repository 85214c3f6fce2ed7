// What the tests of the Steam account share.
import type { SteamFriend } from '../../bridge/steam.ts';

/** Offline unless told; the name serves as the id. */
export const friendOf = (name: string, fields: Partial<SteamFriend> = {}): SteamFriend => ({
  steamid: name,
  name,
  avatar: '',
  online: Boolean(fields.personastate),
  personastate: 0,
  game: '',
  gameid: '',
  ...fields,
});
