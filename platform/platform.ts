// The one door to the operating system and the window shell.
//
// The host receives one `Platform` and hands each service the pieces it needs.
// Texts stay in Windows' own words on every machine: paths like `C:\Games\X`,
// command output as Windows prints it. A failure rejects (or throws) with an
// `Error` whose message a user may read unchanged.

import type { PageApiName } from '../bridge/page.ts';

export interface Platform {
  /** Whether the hub runs on a Windows PC (the pretend PC counts as one). */
  os: 'windows' | 'other';
  /** The environment as callers pass it on: `ProgramFiles`, `LOCALAPPDATA`, … */
  env: Environment;
  app: App;
  windows: Windows;
  bridge: PageBridge;
  web: Web;
  /** The machine's files. Windows paths on every machine; never looks into the packed app. */
  files: Files;
  /** The same operations, each one waiting: for start-up and small index files. */
  blockingFiles: BlockingFiles;
  /** Reads what ships with the app, wherever it is packed; paths relative to the application folder. */
  appFiles: AppFiles;
  commands: Commands;
  system: System;
  /** Null where the machine offers no per-user encryption. */
  secrets: Secrets | null;
  /** Turns an encoded picture into pixels; null where the shell cannot. */
  decodeImage: ((bytes: Uint8Array) => Promise<DecodedImage>) | null;
  updater: Updater;
  steam: SteamSignIn;
  clock: Clock;
}

export type Environment = Readonly<Record<string, string | undefined>>;

export interface Clock {
  now(): number;
  sleep(ms: number): Promise<void>;
}

// ---------------------------------------------------------------- application

export interface App {
  version: string;
  packaged: boolean;
  /** Everything after the executable. */
  args: readonly string[];
  exePath: string;
  /** Where an installed build keeps what lies beside its archive; never inside the served `appDir`. */
  resourcesDir: string;
  /** The folder with the host's code and the page folder `app`. */
  appDir: string;
  pid: number;
  parentPid: number;
  folders: { appData: string; desktop: string; temp: string };
  /** Page storage, engine caches and the instance lock live here. */
  profileDir(): string;
  /** Only before `ready`. */
  setProfileDir(path: string): void;
  /** One holder per profile folder in force when asked. */
  takeInstanceLock(): boolean;
  setIdentity(id: string): void;
  removeDefaultMenu(): void;
  on<K extends keyof AppEvents>(event: K, listener: AppEvents[K]): void;
  /** Ends at once, yet in order, so that the last page-storage writes are kept. */
  quit(): void;
  /** One row per process of the app; `cpu` in percent of one core since the previous call. */
  processMetrics(): Promise<ProcessMetric[]>;
}

export interface AppEvents {
  ready(): void;
  /** A later start lost the lock to this one. */
  secondInstance(): void;
  allWindowsClosed(): void;
  /** Also when Windows shuts down or signs out; then perhaps more than once. */
  beforeQuit(): void;
  /** Asked to show itself while no window is open. */
  activate(): void;
}

export interface ProcessMetric {
  pid: number;
  type: string;
  cpu: number;
  memoryKB: number;
}

// -------------------------------------------------------------------- windows

export interface Windows {
  open(options: WindowOptions): ShellWindow;
  /** In order of opening. */
  all(): ShellWindow[];
  focused(): ShellWindow | null;
}

export interface WindowOptions {
  title: string;
  width: number;
  height: number;
  x?: number;
  y?: number;
  /** Holds while it is a window on a screen that has the room; in fullscreen it is as large as the screen. */
  minWidth?: number;
  minHeight?: number;
  backgroundColor?: string;
  iconPath?: string;
  fullscreen?: boolean;
  /** Shown from the first moment unless false. */
  show?: boolean;
  frame?: boolean;
  transparent?: boolean;
  opacity?: number;
  resizable?: boolean;
  focusable?: boolean;
  skipTaskbar?: boolean;
  /** Keeps timers at full speed while the window is out of sight. */
  neverThrottled?: boolean;
  /** The object its page gets, before the first page script; only its own top page ever has it. */
  pageApi?: PageApiName;
  /** Lets its page hold guest views (`<webview>`), whose own pages may do no more than this. */
  guestViews?: GuestViews;
}

export interface GuestViews {
  /** Whether the window comes, above ours. It opens no further ones. */
  mayOpenWindow(wanted: WantedWindow): boolean;
  /** The address of a window that may not open, if it has one. */
  onPopup(url: string): void;
  /** Whether any such window is there. */
  onWindow(isOpen: boolean): void;
  /** Whether a click on this link may start the program behind it. */
  mayStartProgram(link: string, pageUrl: string): boolean;
}

export interface WantedWindow {
  /** The page that the view shows. */
  pageUrl: string;
  /** Empty or "about:blank" where the page itself will fill the window. */
  url: string;
  /** A window of its own size, not a new tab. */
  isDialog: boolean;
  /** It is to receive what a form holds. */
  hasForm: boolean;
}

export interface ShellWindow {
  loadUrl(url: string): Promise<void>;
  /** A page from disk: its storage belongs to the file origin. Relative to the application folder. */
  loadFile(path: string): Promise<void>;
  minimize(): void;
  maximize(): void;
  restore(): void;
  close(): void;
  destroy(): void;
  show(): void;
  showUnfocused(): void;
  focus(): void;
  isMinimized(): boolean;
  isMaximized(): boolean;
  isFocused(): boolean;
  isDestroyed(): boolean;
  isFullscreen(): boolean;
  setFullscreen(on: boolean): void;
  bounds(): WindowBounds;
  /** At once: the hub drags its own window. */
  setBounds(bounds: WindowBounds): void;
  /** Runs a script in the page; its result as plain data. */
  runScript(text: string): Promise<unknown>;
  /** 8 or more bytes hold a signed 64-bit little-endian number, 4 to 7 a 32-bit one. */
  nativeHandle(): Uint8Array;
  /** Back or forward in whatever contents has the focus: a guest view or the page. */
  stepFocusedHistory(direction: HistoryStep): void;
  /** Those that its guest views have opened. */
  closeGuestWindows(): void;
  on<K extends keyof WindowEvents>(event: K, listener: WindowEvents[K]): void;
}

/** In screen pixels. On a scaled display a size that was set may read a little larger. */
export interface WindowBounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

type HistoryStep = 'back' | 'forward';

export interface WindowEvents {
  loaded(url: string): void;
  loadFailed(reason: string): void;
  /** The page begins to load anew (a reload counts) or its process has ended. */
  pageGone(): void;
  /** The page's process has ended by itself: the window stays empty until it loads something. */
  crashed(): void;
  readyToShow(): void;
  focus(): void;
  blur(): void;
  closed(): void;
  /** The mouse's fourth and fifth buttons. */
  historyKey(direction: HistoryStep): void;
}

// ---------------------------------------------------------------- page bridge

/**
 * Handlers are registered once, before any page exists. The layer checks the sender of every call.
 * Names are those of `desktop`'s members; the members of `setupApi` are called `setupApi.install` and so on.
 */
export interface PageBridge {
  /** A request: any number at once; a throw reaches the page as a rejected promise. */
  answer(name: string, handler: (argument: unknown, from: ShellWindow) => unknown): void;
  /** The page waits for this one: answer from memory or one small file. */
  answerBlocking(name: string, handler: (argument: unknown, from: ShellWindow) => unknown): void;
  onNotice(name: string, handler: (argument: unknown, from: ShellWindow) => void): void;
  /** In order; dropped when the window cannot take it. */
  push(window: ShellWindow | null, name: string, data: unknown): void;
}

// ------------------------------------------------------------------------ web

export interface Web {
  /** As Node's `fetch`, and: a time-out covers the body (TimeoutError), a network failure carries `code`. */
  fetch: Fetch;
  /** The engine's own network stack, past our own scheme handlers. */
  engineFetch: Fetch;
  /** At load, in every face, before `ready`. */
  declareScheme(scheme: 'pinasset'): void;
  /** Takes over the dashboard's requests of one scheme; null where the shell cannot. */
  handleScheme: ((scheme: 'https' | 'pinasset', handler: SchemeHandler) => void) | null;
  /** Whether a request may go out; a throw lets it through. */
  filterRequests(partition: string, decide: (request: FilteredRequest) => boolean): void;
  /** Rejects where the shell cannot rewrite headers. */
  rewriteHeaders(
    patterns: readonly string[],
    change: (headers: Record<string, string>, url: string) => Record<string, string>,
  ): Promise<void>;
}

export type Fetch = (url: string, options?: FetchOptions) => Promise<Response>;

export interface FetchOptions {
  method?: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array | ReadableStream<Uint8Array> | null;
  redirect?: 'follow' | 'manual' | 'error';
  signal?: AbortSignal;
  timeoutMs?: number;
  /** An answer that declares no length fails beyond this; 32 MiB unless told. */
  maxBytes?: number;
}

export type SchemeHandler = (request: SchemeRequest) => Promise<SchemeAnswer>;

export interface SchemeRequest {
  url: string;
  method: string;
  /** Names in lower case. */
  headers: Record<string, string>;
  /** "image" for a picture, "" when unknown. */
  destination: string;
  body: Uint8Array | null;
  /** Aborted when the page stops loading. */
  signal: AbortSignal;
}

export interface SchemeAnswer {
  status: number;
  headers: Record<string, string>;
  body: Uint8Array | ReadableStream<Uint8Array> | null;
}

export interface FilteredRequest {
  url: string;
  /** True for the top-level navigation of the guest view itself. */
  isPage: boolean;
  /** The address the guest view shows now. */
  pageUrl: string;
}

// ---------------------------------------------------------------------- files

export type EntryKind = 'file' | 'folder' | 'link' | 'other';

export interface FolderEntry {
  name: string;
  kind: EntryKind;
}

interface FileInfo {
  kind: EntryKind;
  size: number;
  modifiedMs: number;
}

/** Errors keep the system's `code` (ENOENT, EPERM, EACCES, EBUSY). */
export interface BlockingFiles {
  /** In name order as NTFS gives it; links are listed, never followed. */
  list(folder: string): FolderEntry[];
  stat(path: string): FileInfo;
  exists(path: string): boolean;
  /** UTF-8; bad bytes become U+FFFD. */
  readText(path: string): string;
  readBytes(path: string): Uint8Array;
  readRange(path: string, start: number, length: number): Uint8Array;
  write(path: string, data: string | Uint8Array): void;
  /** Whole folders too. */
  copy(from: string, to: string): void;
  /** With its parents. */
  makeDir(path: string): void;
  /** Replaces the target. */
  rename(from: string, to: string): void;
  /** With all contents; links are removed, not followed; what is absent is no error. */
  remove(path: string): void;
  /** Bytes the user may still write, or null. */
  freeSpace(folder: string): number | null;
  /** Opens for reading and writing without creating; a missing file is free. */
  isFree(file: string): boolean;
}

export type Files = {
  [K in Exclude<keyof BlockingFiles, 'copy'>]: (
    ...args: Parameters<BlockingFiles[K]>
  ) => Promise<ReturnType<BlockingFiles[K]>>;
};

export interface AppFiles {
  exists(path: string): boolean;
  readText(path: string): string;
  readBytes(path: string): Uint8Array;
}

// ------------------------------------------------------------------- commands

export interface RunOptions {
  timeoutMs?: number;
  maxBytes?: number;
}

export interface RunResult {
  /** Exit 0, in time and under the cap. */
  ok: boolean;
  /** What was printed before the end, partial or not. */
  stdout: string;
  stderr: string;
  /** One sentence for the user; "" when `ok`. Never the command line. */
  error: string;
}

export interface Commands {
  /** No shell, no window. Never rejects. */
  run(program: string, args: readonly string[], options?: RunOptions): Promise<RunResult>;
  runBlocking(program: string, args: readonly string[], options?: RunOptions): RunResult;
  /** Detached, outlives the app. Settles when the system confirms the start, rejects when it refuses. */
  start(program: string, args: readonly string[], options?: StartOptions): Promise<void>;
  keepRunning(program: string, args: readonly string[], handlers: HelperHandlers): HelperProcess;
  /** Refused for lack of rights counts as alive. */
  isAlive(pid: number): boolean;
}

interface StartOptions {
  cwd?: string;
  env?: Environment;
  hidden?: boolean;
}

export interface HelperHandlers {
  onLine?(line: string): void;
  onErrorText?(text: string): void;
  onExit?(code: number | null): void;
  onStartError?(error: Error): void;
}

export interface HelperProcess {
  /** Throws when the process cannot take it. */
  writeLine(line: string): void;
  isOpen(): boolean;
  /** Closes its input and ends it. */
  stop(): void;
}

// --------------------------------------------------------------------- system

export interface System {
  /** Any scheme; rejects when the system refuses. Whether a link may be opened is the caller's test. */
  openLink(url: string): Promise<void>;
  /** The error text, "" when it worked. */
  openFile(path: string): Promise<string>;
  pickFile(options: PickFileOptions): Promise<string | null>;
  pickFolder(options: PickFolderOptions): Promise<string | null>;
  /** The large icon as a PNG data address; null when there is none. */
  fileIcon(path: string): Promise<string | null>;
  /** System-wide while held; false when another program has the key. */
  holdKey(key: 'Escape', handler: () => void): { held: boolean; release(): void };
  cursor(): { x: number; y: number };
}

export interface PickFileOptions {
  title: string;
  filters: { name: string; extensions: string[] }[];
  parent: ShellWindow | null;
}

export interface PickFolderOptions {
  title: string;
  startAt?: string;
  parent: ShellWindow | null;
}

export interface Secrets {
  available(): Promise<boolean>;
  protect(text: string): Promise<Uint8Array>;
  reveal(bytes: Uint8Array): Promise<string>;
}

export interface DecodedImage {
  width: number;
  height: number;
  /** Four bytes a pixel, the fourth alpha; empty for an empty picture. */
  pixels: Uint8Array;
}

// -------------------------------------------------------------------- updater

/** Never checks, downloads or installs by itself. No message holds the token. */
export interface Updater {
  setFeed(feed: UpdateFeed): void;
  setConfigFile(path: string): void;
  /** The feed's newest version, newer or not; null in a run from the sources. */
  check(): Promise<{ version: string } | null>;
  /** After a check: the downloaded files, each tested against the feed's checksum. */
  download(): Promise<string[]>;
  installAndRestart(): void;
  on(event: 'error', listener: (error: Error) => void): void;
  on(event: 'downloaded', listener: (version: string) => void): void;
}

export type UpdateFeed =
  { kind: 'plain'; url: string } | { kind: 'github'; owner: string; repo: string; token: string; private: boolean };

// -------------------------------------------------------------- Steam sign-in

/** Always as a web browser, never as a Steam client. Every call ends, and fails with a sentence for the user. */
export interface SteamSignIn {
  newLogin(userAgent: string): SteamLogin;
  /** Its `steamId` and `accountName` are empty. */
  fromToken(refreshToken: string, userAgent: string): SteamTokens;
}

export interface SteamLogin {
  withPassword(login: { name: string; password: string; machineToken?: string }): Promise<SteamLoginStep>;
  /** The challenge text for a QR code. */
  withQr(): Promise<string>;
  /** A wrong code rejects this call only. */
  submitCode(code: string): Promise<void>;
  /** No event comes after this. */
  cancel(): void;
  /** Steam replaces the QR code every few seconds; the phone takes the newest only. */
  on(event: 'newChallenge', listener: (challenge: string) => void): void;
  on(event: 'authenticated', listener: (tokens: SteamTokens) => void): void;
  on(event: 'error', listener: (error: Error) => void): void;
  on(event: 'timeout', listener: () => void): void;
  on(event: 'machineToken', listener: (token: string) => void): void;
}

export type SteamGuardKind = 'email' | 'device' | 'device-confirmation' | 'email-confirmation' | 'unknown';

interface SteamLoginStep {
  actionRequired: boolean;
  actions: { kind: SteamGuardKind; detail?: string }[];
}

export interface SteamTokens {
  /** May be replaced during any call. */
  readonly refreshToken: string;
  readonly accessToken: string;
  readonly steamId: string;
  readonly accountName: string;
  webCookies(): Promise<string[]>;
  refreshAccessToken(): Promise<void>;
}
