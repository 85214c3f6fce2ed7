// The Steam account, its games and friends, and the store, as they cross the bridge.
import type { Answer } from './contract.ts';

export type { StoreOffer, StoreSpotlight } from '../common/steam-store.ts';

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
  /** The picture of the QR code that signs in just now; "" while none does. */
  qrDataUrl: string;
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

export type AchievementsResult = Answer<{ total: number; unlocked: number; achievements: Achievement[] }>;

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
  /** Left out while Steam has not told. */
  steamFavorite?: boolean;
}

export type FriendsResult = Answer<{
  friends: SteamFriend[];
  source?: string;
  /** No source told anything of most friends. Their names may be known from before. */
  presenceLimited?: boolean;
  /** An earlier list, loaded at `staleAt`, stands in after a failure. */
  stale?: boolean;
  staleAt?: number;
}>;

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
