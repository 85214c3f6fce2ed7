// The Steam account, its games and friends, and the store, as they cross the bridge.

export interface SteamStatus {
  state: 'logged-out' | 'logging-in' | 'awaiting-guard' | 'awaiting-confirmation' | 'logged-in' | 'session-expired';
  loggedIn: boolean;
  connected: boolean;
  steamId: string;
  personaName: string;
  avatarUrl: string;
  cachedPersonaName: string;
  cachedAvatarDataUrl: string;
  error: string;
  restoreFailure: { class: string; label: string; softClass?: string } | null;
  personaState: 'idle' | 'pending' | 'ok' | 'failed';
  personaFailure: { class: string; label: string; source: string } | null;
  personaSource: 'api-key' | 'community' | null;
  canPersist: boolean;
}

/** How the Web API key finds its account: a SteamID64, or the typed profile. */
export interface SteamIdentity {
  key: string;
  profile: string;
  steamid: string;
}

export interface OwnedGame {
  appid: number;
  name: string;
  playtime_forever: number;
}

export interface Achievement {
  api: string;
  name: string;
  desc: string;
  icon: string;
  gray: string;
  hidden: boolean;
  achieved: boolean;
  unlocktime: number;
}

export interface SteamFriend {
  steamid: string;
  name: string;
  avatar: string;
  online: boolean;
  personastate: number;
  game: string;
  gameid: string;
  joinLink?: string;
  lastLogoff?: number;
  richPresence?: string;
  friendSince?: number;
  steamFavorite?: boolean;
}

export interface WishlistItem {
  appid: string;
  name: string;
  header: string;
  capsule: string;
}

/** Amounts in minor units. */
export interface StorePrice {
  currency: string;
  initial: number;
  final: number;
  discount: number;
  initialFormatted: string;
  finalFormatted: string;
}

export interface StoreOffer {
  appid: number | string;
  name: string;
  discount: number;
  initial: number | null;
  final: number | null;
  currency: string;
  header: string;
}

export interface StoreSpotlight extends Partial<StoreOffer> {
  name: string;
  header: string;
  url: string;
  promo?: string;
}
