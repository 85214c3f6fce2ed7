// The `desktop` bridge: one row per member, in the page's order.
import {
  type Answer,
  type HostSide,
  notice,
  type PageSide,
  type Pushes,
  push,
  readOf,
  request,
  requestOf,
  requestWhole,
} from './contract.ts';
import type {
  AppLaunchRequest,
  AppScanResult,
  CloseOutcome,
  FocusOutcome,
  GameScanResult,
  InstalledSteamGame,
  KnownGame,
  LauncherRecord,
  LaunchRequest,
  RumbleOutcome,
  RumblePulse,
  RunningQuery,
  RunningState,
  RunningTarget,
} from './games.ts';
import type { CpuDiag, FetchedText, FoundVideo, MainDiag, NewsItem, RoadmapBoard, TakenPort } from './host.ts';
import type {
  ArtDiag,
  ArtGameItem,
  ArtSlotName,
  ArtState,
  PinDescriptor,
  PinStoreDiag,
  PinStoreState,
  SteamTrailerAnswer,
  TrailerDiag,
} from './media.ts';
import type {
  AchievementsResult,
  FriendsResult,
  OwnedGame,
  SteamIdentity,
  SteamStatus,
  StoreOffer,
  StorePrice,
  StoreSpotlight,
  WishlistItem,
} from './steam.ts';

// biome-ignore lint/complexity/noBannedTypes: an answer may carry nothing but `ok`
type Done = Answer<{}>;

const nothing = () => ({});
const listOf = (value: unknown) => (Array.isArray(value) ? (value as string[]) : []);

export const DESKTOP = {
  isDesktop: { kind: 'flag', value: true },
  getVersion: readOf<string>()(nothing),
  getBuildInfo: readOf<{ channel: 'alpha' | 'personal'; updateRepo: string }>()(nothing),
  openExternal: requestOf<Done>()((url: string) => ({ url })),
  minimize: requestOf<void>()(nothing),
  toggleMaximize: requestOf<void>()(nothing),
  close: requestOf<void>()(nothing),
  isMaximized: requestOf<boolean>()(nothing),
  winDragStart: readOf<boolean>()((x: number, y: number) => ({ x, y })),
  winDragMove: notice(),
  winDragEnd: notice(),
  setFullscreen: requestOf<Answer<{ fullscreen: boolean }>>()((fullscreen: unknown) => Boolean(fullscreen)),
  isFullscreen: readOf<boolean>()(nothing),
  launchGame: request<LaunchRequest, Done>('appid', 'url', 'exe', 'args', 'cwd', 'name'),

  checkForUpdate: requestOf<{
    available: boolean;
    version: string | null;
    error: string | null;
    needsToken: boolean;
    detail?: string;
  }>()(nothing),
  downloadUpdate: requestOf<{ ok: true } | { ok: false; error: string; detail?: string }>()(nothing),
  uninstallApp: requestOf<Done>()(nothing),
  openReleasePage: requestOf<Done>()(nothing),
  openRepoPage: requestOf<Done>()(nothing),
  getReleaseNotes: requestOf<
    | { ok: true; version: string; name: string; body: string; html_url: string; published_at: string }
    | { ok: false; error: string; version: string }
  >()(nothing),

  searchYouTube: requestOf<Answer<{ results: FoundVideo[] }>>()((query: string) => query),
  fetchNews: requestOf<Answer<{ items: NewsItem[] }>>()((appid: number | string) => appid),
  fetchText: request<{ url: string }, FetchedText>('url'),
  sgdbApi: requestOf<Answer<{ body: unknown }>>()((path: string, key: string) => ({ path, key })),
  pickExe: requestOf<Answer<{ path: string | null }>>()(nothing),

  fetchSteamLibrary: request<SteamIdentity, Answer<{ steamid: string; games: OwnedGame[] }>>(
    'key',
    'profile',
    'steamid',
  ),
  steamLocalIdentity: requestOf<{ ok: true; steamId: string } | { ok: false }>()(nothing),
  fetchAchievements: request<SteamIdentity & { appid: number | string }, AchievementsResult>(
    'key',
    'profile',
    'steamid',
    'appid',
  ),
  fetchFriends: request<SteamIdentity, FriendsResult>('key', 'profile', 'steamid'),
  openSteamFriends: requestOf<Done>()(nothing),
  /** With `retry`, a stored sign-in that waits for the network is tried at once. */
  steamLoginStatus: requestOf<Answer<{ status: SteamStatus }>>()((retry?: boolean) => ({ retry: Boolean(retry) })),
  steamLoginCredentials: request<
    { accountName: string; password: string },
    Answer<{ actionRequired: boolean; validActions: { type: string; detail: string }[] }>
  >('accountName', 'password'),
  steamLoginQrStart: requestOf<Answer<{ qrChallengeUrl: string; qrDataUrl: string }>>()(nothing),
  steamLoginGuard: request<{ code: string }, Done>('code'),
  steamLoginCancel: requestOf<Done>()(nothing),
  steamLogout: requestOf<Done>()(nothing),
  steamFriendsThatPlay: request<{ appid: number | string; key: string }, Answer<{ steamIds: string[] }>>(
    'appid',
    'key',
  ),
  steamFriendProfile: request<
    { steamid: string; key: string },
    Answer<{ steamid: string; level: number | null; gamesVisible: boolean; ownedAppids: number[] }>
  >('steamid', 'key'),
  steamFriendRequests: request<
    { key: string },
    Answer<{ requests: { steamid: string; name: string; avatar: string }[] }>
  >('key'),
  steamFriendRequestAction: request<{ steamid: string; action: 'accept' | 'decline' }, Done>('steamid', 'action'),
  steamSessionLibrary: requestWhole<object, Answer<{ games: OwnedGame[]; source: string }>>(),
  onSteamStatus: push<SteamStatus>(),

  /** `failed`: the apps whose price could not be read; one without a price is in neither. */
  fetchDeals: request<
    { appids: (number | string)[] },
    Answer<{ prices: Record<string, StorePrice>; failed: string[] }>
  >('appids'),
  steamArt: request<
    { appids: (number | string)[] },
    Answer<{ art: Record<string, { header: string; capsule: string; parent: number }>; failed?: string[] }>
  >('appids'),
  artEnsure: requestWhole<{ games: ArtGameItem[]; sgdbKey: string; force: boolean }, Done>(),
  artGetState: requestOf<Answer<{ state: ArtState }>>()(nothing),
  artPaintError: request<{ key: string; slot: ArtSlotName; url: string }, Done>('key', 'slot', 'url'),
  artDiag: requestOf<Answer<{ diag: ArtDiag }>>()(nothing),
  artWarm: requestOf<Answer<{ warmed: number }>>()((urls: string[]) => ({ urls: listOf(urls) })),
  artReferenced: requestOf<Answer<{ kept: number }>>()((urls: string[]) => ({ urls: listOf(urls) })),
  onArtUpdated: push<ArtState>(),

  fetchWishlist: requestWhole<
    SteamIdentity & { viaSession: boolean },
    Answer<{ appids: WishlistItem[]; failed: string[] }>
  >(),
  fetchStoreSpecials: requestOf<Answer<{ items: StoreOffer[] }>>()(nothing),
  fetchTrailer: request<{ appid: number | string }, SteamTrailerAnswer>('appid'),
  trailerEnsure: request<{ appids: (number | string)[] }, Done>('appids'),
  trailerDiag: requestOf<Answer<{ diag: TrailerDiag }>>()(nothing),
  pinStoreSync: requestWhole<{ games: PinDescriptor[]; retry?: boolean }, Answer<{ games: number }>>(),
  pinStoreGetState: requestOf<Answer<{ state: PinStoreState }>>()(nothing),
  pinStoreSuspect: request<{ key: string }, { ok: boolean }>('key'),
  pinStoreDiag: requestOf<Answer<{ diag: PinStoreDiag }>>()(nothing),
  onPinStoreUpdated: push<PinStoreState>(),

  roadmapGetState: requestOf<Answer<{ state: RoadmapBoard }>>()(nothing),
  mainDiag: requestOf<Answer<MainDiag>>()(nothing),
  cpuDiag: requestOf<Answer<CpuDiag>>()(nothing),
  saveDiagnostics: requestWhole<{ fileName: string; text: string }, Answer<{ path: string; fileName: string }>>(),

  fetchStoreSearch: requestOf<Answer<{ total: number; items: StoreOffer[] }>>()(nothing),
  fetchFeatured: requestOf<Answer<{ daily: StoreOffer | null; spotlights: StoreSpotlight[] }>>()(nothing),
  onShopWebviewOpen: push<string>(),
  /** Whether a window that a shop has opened for a payment or a sign-in lies above the hub. */
  onShopWindow: push<boolean>(),
  closeShopWindow: notice(),

  /** What page storage should hold: its `revision`, 0 when it has none, tells what it has missed. */
  getMigratedStore: readOf<Record<string, string> | null>()((revision: number) => ({ revision })),
  serverFixedPort: readOf<boolean>()(nothing),
  takenPort: readOf<TakenPort | null>()(nothing),
  ackMigratedStore: requestOf<Done>()(nothing),
  /** What has changed in page storage, null for what was removed; or, when `isWhole`, all that it holds. */
  copyStorage: requestOf<Done>()((entries: Record<string, string | null>, isWhole?: boolean) => ({
    entries,
    isWhole: Boolean(isWhole),
  })),
  /** Then nothing that the page stores is kept. */
  isDriveFull: readOf<boolean>()(nothing),

  getFileIcon: request<{ path: string }, Answer<{ icon: string }>>('path'),
  lookupAppBrand: request<
    { name: string },
    Answer<{ name: string; id: string; publisher: string; homepage: string; domain: string; logoUrls: string[] }>
  >('name'),
  scanGames: requestOf<Answer<GameScanResult>>()(nothing),
  steamInstalledAppids: requestOf<Answer<{ appids: number[]; games: InstalledSteamGame[] }>>()(nothing),
  scanApps: request<
    { knownGames: KnownGame[] },
    Answer<AppScanResult & { steamTypesUnknown: boolean; steamNoEntryAppids: string[] }>
  >('knownGames'),
  detectLaunchers: requestWhole<object, Answer<{ launchers: LauncherRecord[] }>>(),
  launchLauncher: request<{ id: string; exe: string }, Done>('id', 'exe'),
  steamMatch: request<{ name: string }, Answer<{ appid: number; name: string; capsule: string }>>('name'),
  /** Both by the app's title; `args` for a program that starts nothing without them. */
  detectAppPaths: requestOf<Answer<{ paths: Record<string, string>; args?: Record<string, string> }>>()(nothing),
  launchApp: request<AppLaunchRequest, Done>('exe', 'url', 'args', 'cwd', 'admin', 'name'),
  getRunningState: requestOf<RunningState>()(
    (query?: Partial<RunningQuery>): RunningQuery => ({
      exes: query?.exes ?? [],
      dirs: query?.dirs ?? [],
      apps: query?.apps ?? [],
    }),
  ),
  focusRunning: requestOf<FocusOutcome>()(runningTarget),
  launchOverlayOpen: requestOf<Done>()(nothing),
  launchOverlayClose: requestOf<Done>()(nothing),
  onLaunchOverlayDismiss: push<{ reason?: 'esc' | 'focus' }>(
    payload => (payload ?? {}) as { reason?: 'esc' | 'focus' },
  ),
  closeRunning: requestOf<CloseOutcome>()(runningTarget),
  rumble: requestOf<RumbleOutcome>()(
    (pulse?: Partial<RumblePulse>): RumblePulse => ({
      strong: pulse?.strong || 0,
      weak: pulse?.weak || 0,
      duration: pulse?.duration || 70,
    }),
  ),
  guidePress: notice(),
  setHomeButtonEnabled: requestOf<Answer<{ enabled: boolean }>>()((enabled: unknown) => ({
    enabled: Boolean(enabled),
  })),
} as const;

function runningTarget(target?: Partial<RunningTarget>) {
  const { pid, exe, dir, title, isGame = false } = target ?? {};
  return { pid, exe: exe || '', dir: dir || '', title: title || '', isGame };
}

export type Desktop = PageSide<typeof DESKTOP>;
export type HostHandlers = HostSide<typeof DESKTOP>;
export type DesktopPushes = Pushes<typeof DESKTOP>;
