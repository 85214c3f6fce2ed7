// The owned games and their achievements by the user's key. Without a key, or where it fails, achievements come
// through the sign-in.
import type { Answer } from '../../../bridge/contract.ts';
import type { HostHandlers } from '../../../bridge/desktop.ts';
import type { Achievement, AchievementsResult, OwnedGame, SteamIdentity } from '../../../bridge/steam.ts';
import { LIBRARY_LIMIT, readJson } from '../../../common/bodies.ts';
import { isDigits, recordsIn, textOf, trimmed, valueAt } from '../../../common/records.ts';
import { normalizeAchIcon } from '../achievement-icons.ts';
import type { SteamSession } from '../session/session.ts';
import {
  ALL_GAMES,
  failure,
  identityOf,
  isRefusingStatus,
  KEY_REFUSED_ERROR,
  keyRouteError,
  NO_KEY_ERROR,
  PATHS,
  STEAM_NO_IDENTITY_ERROR,
  steamReturned,
  type WebApi,
  webApiUrl,
} from '../web-api.ts';

interface SchemaEntry {
  name?: string;
  displayName?: string;
  description?: string;
  icon?: string;
  icongray?: string;
  hidden?: unknown;
}

interface Unlock {
  apiname?: string;
  achieved?: unknown;
  unlocktime?: number;
}

const NO_APPID_ERROR = 'No Steam app id.';

const withTotals = (achievements: Achievement[], appid: string): AchievementsResult => ({
  ok: true,
  total: achievements.length,
  unlocked: achievements.filter(({ achieved }) => achieved).length,
  achievements: achievements.map(one => ({
    ...one,
    icon: normalizeAchIcon(one.icon, appid),
    gray: normalizeAchIcon(one.gray || one.icon, appid),
  })),
});

/** A game without achievements has no such list. Throws when the answer says nothing about them. */
async function listIn<Shape>(response: Response | null, ...path: string[]) {
  if (!response?.ok) throw new Error(response ? steamReturned(response.status) : 'Steam did not answer.');
  return recordsIn<Shape>(valueAt(await readJson(response), ...path));
}

export function createLibraryHandlers({ get, identify, logged, mainDiag }: WebApi, session: SteamSession) {
  async function ownedGames(identity: SteamIdentity): Promise<Answer<{ steamid: string; games: OwnedGame[] }>> {
    if (!identity.key) return failure(NO_KEY_ERROR);
    const who = await identify(identity, 'steam', 'library');
    if (!who.ok) return who;
    const { steamid } = who;
    const wanted = { include_appinfo: 'true', ...ALL_GAMES, format: 'json' };
    const response = await get(webApiUrl(PATHS.ownedGames, { key: identity.key, steamid, ...wanted }), 30_000);
    if (!response.ok) {
      mainDiag('steam', `library fetch failed: http ${response.status} from IPlayerService/GetOwnedGames`);
      return failure(keyRouteError(response.status));
    }
    const listed = recordsIn<OwnedGame>(valueAt(await readJson(response, LIBRARY_LIMIT), 'response', 'games'));
    const games = listed.map(({ appid, name, playtime_forever }) => ({ appid, name: textOf(name), playtime_forever }));
    return { ok: true, steamid, games };
  }

  async function achievementsBySession(appid: string): Promise<AchievementsResult> {
    if (!isDigits(appid)) return failure(NO_APPID_ERROR);
    const answer = await session.getOwnAchievementsViaSession(appid);
    return answer.ok ? withTotals(answer.achievements, appid) : answer;
  }

  /** The schema alone says which achievements exist; the player's list only marks the unlocked ones. */
  async function achievementsByKey(identity: SteamIdentity, appid: string): Promise<AchievementsResult> {
    if (!identity.steamid && !identity.profile) return failure(STEAM_NO_IDENTITY_ERROR);
    if (!isDigits(appid)) return failure(NO_APPID_ERROR);
    const who = await identify(identity, 'steam', 'achievements');
    if (!who.ok) return who;
    const { key } = identity;
    const [player = null, schema] = await Promise.all(
      [
        webApiUrl('/ISteamUserStats/GetPlayerAchievements/v1/', { key, steamid: who.steamid, appid }),
        webApiUrl('/ISteamUserStats/GetSchemaForGame/v2/', { key, appid }),
      ].map(url => get(url, 20_000).catch(() => null)),
    );
    if (!schema) {
      mainDiag('steam', `achievements schema fetch failed for appid ${appid} (network, no response)`);
      return failure('Schema fetch failed.');
    }
    if (isRefusingStatus(schema.status)) return failure(KEY_REFUSED_ERROR, 'key-refused');
    const entries = await listIn<SchemaEntry>(schema, 'game', 'availableGameStats', 'achievements');
    if (!entries.length) return withTotals([], appid);
    // The schema has proved the key, so this is about the profile: Steam hides it from its owner's key too.
    if (player?.status === 403) {
      return failure('Your Steam profile is not public, so the API key cannot read your achievements.', 'not-public');
    }
    const hasNoRecord = player?.status === 400;
    const unlocks = hasNoRecord ? [] : await listIn<Unlock>(player, 'playerstats', 'achievements');
    const unlockByName = new Map(unlocks.filter(({ apiname }) => apiname).map(unlock => [unlock.apiname, unlock]));
    const achievements = entries.map(entry => ({
      api: entry.name || '',
      name: entry.displayName || entry.name || '',
      desc: entry.description || '',
      icon: entry.icon || '',
      gray: entry.icongray || '',
      hidden: Boolean(entry.hidden),
      achieved: unlockByName.get(entry.name)?.achieved === 1,
      unlocktime: unlockByName.get(entry.name)?.unlocktime || 0,
    }));
    return withTotals(achievements, appid);
  }

  return {
    fetchSteamLibrary: asked => logged('steam', 'library fetch failed', () => ownedGames(identityOf(asked))),
    async fetchAchievements(asked) {
      const [identity, appid] = [identityOf(asked), trimmed(asked.appid)];
      const load = (way: () => Promise<AchievementsResult>) =>
        logged('steam', `achievements fetch failed for appid ${appid}`, way);
      if (identity.key) {
        const byKey = await load(() => achievementsByKey(identity, appid));
        if (byKey.ok || identity.steamid !== (await session.signedInSteamId())) return byKey;
      }
      return load(() => achievementsBySession(appid));
    },
  } satisfies Partial<HostHandlers>;
}
