// A game's values as every view shows them: the user's own choice first, then what was found.
import type { LibraryGame } from './model.ts';
import { ov } from './overrides.ts';

const PLATFORM_NAMES = new Map([
  ['steam', 'Steam'],
  ['epic', 'Epic Games'],
  ['gog', 'GOG'],
  ['ubisoft', 'Ubisoft'],
  ['ea', 'EA'],
  ['battlenet', 'Battle.net'],
  ['xbox', 'Xbox'],
  ['riot', 'Riot Games'],
  ['rockstar', 'Rockstar Games'],
  ['playstation', 'PlayStation'],
  ['standalone', 'Standalone'],
]);

export const platformName = (id: string | undefined) => PLATFORM_NAMES.get(id ?? '') ?? 'Other';

/** Zero hours typed by the user count as hours. */
export function effHours(game: LibraryGame): string {
  const chosen = ov(game).hours;
  return chosen?.trim() ? chosen : game.hours || '';
}

export const effPlatform = (game: LibraryGame) => ov(game).platform || game.platform || 'steam';
/** A game's own Steam app id, else that of the Steam version it was matched to; 0 with neither. */
export const effAppid = (game: LibraryGame) => game.appid || game.steamAppid || 0;
export const effExe = (game: LibraryGame) => ov(game).exePath || game.exe || '';
export const effLaunchUrl = (game: LibraryGame) => ov(game).launchUrl || game.launchUrl || '';

/** The hours text as the "Time played" cards word it. */
export const fmtHours = (hours: string | undefined) => (hours ? `${hours.replace(' hrs', '')} hours` : 'Not tracked');

/** The number an hours text begins with; 0 when it begins with none. */
export const hoursNumber = (hours: string) => Number.parseFloat(hours.replaceAll(',', '')) || 0;

const VIDEO_ID = /^[\w-]{11}$/;
const VIDEO_ADDRESS = /(?:youtube\.com\/(?:watch\?(?:[^#]*?&)?v=|embed\/|shorts\/)|youtu\.be\/)([\w-]{6,})/;

/** The video id in a pasted id or address. */
export function parseYtId(text: string | undefined): string | undefined {
  const pasted = (text ?? '').trim();
  return VIDEO_ID.test(pasted) ? pasted : pasted.match(VIDEO_ADDRESS)?.[1];
}
