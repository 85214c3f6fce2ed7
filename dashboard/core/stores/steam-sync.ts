// How the features that read the Steam library keep out of each other's way.
import { steam } from '../../steam/api.ts';
import { settings } from './settings.ts';

/** Written by library intake only. */
export const steamSync = {
  /** When a whole library was last taken over in this page's life, in ms; 0 for never. */
  steamLastSyncAt: 0,
  /** When the last look at what is installed began, in ms. */
  steamInstalledRefreshAt: 0,
  steamInstalledInFlight: false,
};

/** Whether there is any way to the user's Steam library: a Web API key, or a sign-in. */
export const steamDoorConfigured = () => settings.steamKey.trim() !== '' || steam.ask.status()?.loggedIn === true;
