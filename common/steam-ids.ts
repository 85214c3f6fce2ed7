// Steam numbers an account in two ways: by its short account id, and by the SteamID64 that counts on from a base.

export const isSteamId = (text: string) => /^\d{17}$/.test(text);

/** The SteamID64 of account 0. */
export const STEAMID64_BASE = 76561197960265728n;

export const accountIdOf = (steamid: string) => String(BigInt(steamid) - STEAMID64_BASE);

/** Empty for anything but a whole number above 0. */
export const accountIdToSteamId64 = (accountid: unknown) =>
  Number.isInteger(accountid) && Number(accountid) > 0 ? String(STEAMID64_BASE + BigInt(Number(accountid))) : '';
