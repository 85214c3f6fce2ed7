// Asks Steam for a game's achievements. An answer serves for a while, so that browsing does not ask again.

import type { Achievement } from '../../../bridge/steam.ts';
import { askHost, desktop } from '../../core/desktop.ts';
import { settings } from '../../core/stores/settings.ts';
import { awaitsNetwork, steam } from '../../steam/api.ts';

const ACH_TTL_MS = 10 * 60_000;

export interface AchievementList {
  /** When it was asked for, in ms. */
  at: number;
  total: number;
  unlocked: number;
  list: Achievement[];
}

const NOTES = {
  'no-key': 'Sign in to Steam, or add your Steam API key in Settings, to see achievements.',
  'no-identity':
    'Steam could not find an identity for the API key. Sign in to Steam, or open the Steam client on this PC once, or add the name from your Steam profile web address in Settings.',
  'session-expired':
    'Steam did not accept your sign-in for achievements. Sign in again, or add your Steam API key in Settings.',
  'not-logged-in': 'Not logged in to Steam. Sign in to see achievements.',
  'still-finishing': 'Steam sign-in is still finishing. Try again in a moment.',
  'steam-error': 'Steam could not return achievements for this game right now.',
  'not-public':
    'Your Steam profile is not public, so the API key cannot see your achievements. Sign in to Steam to see them.',
  'key-refused':
    'Steam refused your API key, so it cannot see your achievements. Check it in Settings, on the Steam tab.',
  unavailable: 'Achievements could not be loaded right now.',
  'no-ipc': 'Achievements aren’t available for this game.',
};

type Failure = keyof typeof NOTES;

/** What the host can tell about a failure. */
const TOLD_FAILURES: Failure[] = [
  'session-expired',
  'not-logged-in',
  'still-finishing',
  'steam-error',
  'not-public',
  'key-refused',
];

/** By Steam app id and by whom it was asked for: another account has unlocked other things. */
const ACH_CACHE = new Map<string, AchievementList>();

/** Asked for and not yet answered: Home repaints its panel several times in the first seconds. */
export const achievementsUnderWay = new Map<string, Promise<AchievementList | string>>();

const keyAndProfile = () => ({ key: settings.steamKey.trim(), profile: settings.steamProfile.trim() });

/** Names a question by all that its answer depends on. */
const questionOf = (appid: number) => [appid, steam.ask.sessionSteamId(), ...Object.values(keyAndProfile())].join('\n');

/** What can be told without a question to Steam: a recent answer, or why there is none. Never fails. */
export async function knownAchievements(appid: number): Promise<AchievementList | string | null> {
  // Home is painted before anyone knows who is signed in.
  const status = (await steam.ask.firstStatus()) ?? null;
  const cached = ACH_CACHE.get(questionOf(appid));
  if (cached && Date.now() - cached.at < ACH_TTL_MS) return cached;
  if (!keyAndProfile().key && !steam.ask.sessionSteamId()) {
    return NOTES[awaitsNetwork(status) ? 'unavailable' : 'no-key'];
  }
  return desktop?.fetchAchievements ? null : NOTES['no-ipc'];
}

async function ask(appid: number): Promise<AchievementList | string> {
  const at = Date.now();
  const { key, profile } = keyAndProfile();
  const steamid = (await steam.ask.steamIdentity()) ?? '';
  if (key && !steamid && !profile) return NOTES['no-identity'];

  const answer = await askHost('fetchAchievements', { key, profile, steamid, appid });
  if (!answer?.ok) {
    return NOTES[TOLD_FAILURES.find(kind => kind === answer?.errorKind) ?? 'unavailable'];
  }
  const { total = 0, unlocked = 0, achievements = [] } = answer;
  return { at, total, unlocked, list: achievements };
}

/** The list, or a sentence that says why there is none. Never fails. */
export async function loadAchievements(appid: number): Promise<AchievementList | string> {
  const known = await knownAchievements(appid);
  if (known !== null) return known;
  const question = questionOf(appid);
  const asked = achievementsUnderWay.get(question) ?? ask(appid);
  achievementsUnderWay.set(question, asked);
  const found = await asked;
  achievementsUnderWay.delete(question);
  if (typeof found !== 'string') ACH_CACHE.set(question, found);
  return found;
}
