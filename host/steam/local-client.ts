// The Steam client installed on this PC: who uses it, and its friends window.
import type { Answer } from '../../bridge/contract.ts';
import { messageOf } from '../../common/words.ts';
import { joinPath } from '../../platform/paths.ts';
import type { Platform } from '../../platform/platform.ts';
import { defaultSteamRoots, parseLoginUsers, steamRoots } from '../games/installed/steam.ts';

/** The SteamID64 of the most recent user, or "". The file's account names are never read into anything. */
async function readLocalSteamIdentity(platform: Platform): Promise<string> {
  const { env, files } = platform;
  const roots = await steamRoots(platform).catch(() => defaultSteamRoots(env));
  for (const root of [env.ZOLVARIN_STEAM_ROOT, ...roots]) {
    if (!root) continue;
    const users = await files.readText(joinPath(root, 'config', 'loginusers.vdf')).catch(() => '');
    const steamId = parseLoginUsers(users);
    if (steamId) return steamId;
  }
  return '';
}

export const createLocalSteamClient = (platform: Platform) => ({
  async steamLocalIdentity(): Promise<{ ok: true; steamId: string } | { ok: false }> {
    const steamId = await readLocalSteamIdentity(platform).catch(() => '');
    return steamId ? { ok: true, steamId } : { ok: false };
  },
  async openSteamFriends(): Promise<Answer> {
    try {
      await platform.system.openLink('steam://open/friends');
      return { ok: true };
    } catch (error) {
      return { ok: false, error: messageOf(error) };
    }
  },
});
