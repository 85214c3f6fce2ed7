// The two ways to the list of games that the Steam account owns. Each rejects with a reason fit to show.
import type { OwnedGame } from '../../../bridge/steam.ts';
import { desktop } from '../../core/desktop.ts';
import { settings } from '../../core/stores/settings.ts';
import { steam } from '../../steam/api.ts';

interface Route {
  label: string;
  load(): Promise<OwnedGame[]>;
}

const NO_REASON = 'Steam could not load the library.';

async function importViaKeyRoute() {
  const key = settings.steamKey.trim();
  if (!key) throw new Error('No API key saved.');
  if (!desktop?.fetchSteamLibrary) throw new Error('Steam library loading is not available in this build.');
  const steamid = (await steam.ask.steamIdentity()) ?? '';
  const answer = await desktop.fetchSteamLibrary({ key, profile: settings.steamProfile.trim(), steamid });
  if (!answer?.ok) throw new Error(answer?.error || NO_REASON);
  // To a key, a private library looks like an empty one.
  if (!answer.games?.length) throw new Error('Steam returned an empty library for that account.');
  return answer.games;
}

async function importViaSessionRoute() {
  if (!desktop?.steamSessionLibrary) throw new Error('Library import through sign-in is not available in this build.');
  const answer = await desktop.steamSessionLibrary({});
  if (!answer?.ok) throw new Error(answer?.error || NO_REASON);
  return Array.isArray(answer.games) ? answer.games : [];
}

/** Those that the user has set up, in the order to try them. */
export const openRoutes = (): Route[] => [
  ...(settings.steamKey.trim() ? [{ label: 'With your API key', load: importViaKeyRoute }] : []),
  ...(steam.ask.status()?.loggedIn ? [{ label: 'Through your sign-in', load: importViaSessionRoute }] : []),
];
