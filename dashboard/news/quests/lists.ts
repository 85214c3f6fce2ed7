// What a quest list is about: its game in the library, and when it resets.
import { GAMES } from '../../core/stores/library.ts';
import type { LibraryGame } from '../../core/stores/model.ts';
import { effExe, effLaunchUrl } from '../../core/stores/values.ts';
import type { DailyGame } from './store.ts';

export const RESETS_DAILY = 'Resets daily at 04:00 PT';
const RESETS_WEEKLY = 'Weeklies reset Monday 04:00 PT';

/** Names by which a game is known, though Steam lists it under another. */
const APPID_BY_ALIAS = new Map([['call of duty: modern warfare 4 + warzone', 1938090]]);

/** Of several games with that title, the one that can be played. */
export function dailyGameFor(name: string): LibraryGame | null {
  const wanted = name.toLowerCase();
  const named = GAMES.filter(game => game.title.toLowerCase() === wanted);
  const alias = APPID_BY_ALIAS.get(wanted);
  return (
    named.find(game => game.installed) ??
    named.find(game => effExe(game) || effLaunchUrl(game)) ??
    named[0] ??
    GAMES.find(game => Number(game.appid) === alias) ??
    null
  );
}

export function dailyResetText({ reset, quests }: DailyGame): string {
  if (reset?.trim()) return reset.trim();
  if (!quests.some(quest => quest.w)) return RESETS_DAILY;
  return quests.every(quest => quest.w) ? RESETS_WEEKLY : `${RESETS_DAILY} · ${RESETS_WEEKLY}`;
}
