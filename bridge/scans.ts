// What the scans tell beside their finds: where they looked and what they left out, and why.
// The import screens turn it into one status line.

export interface UnreadableFolder {
  dir: string;
  /** The system's code, such as "ENOENT" for a missing folder and "EPERM" or "EACCES" for a denied one. */
  error: string;
}

export interface UnmatchedFolder {
  folder: string;
  reason: string;
}

export interface XboxScanDiagnostics {
  rootsChecked: string[];
  /** Folders with the game marker, before any was left out. */
  markersSeen: number;
  gamesFound: number;
  dirsChecked: number;
  gamingRoots: { drive: string; folder: string }[];
  rootsUnreadable: UnreadableFolder[];
  subdirsUnreadable: number;
  /** The first 8. */
  unmatched: UnmatchedFolder[];
}

export interface BattleNetFolderCounts {
  checked: number;
  found: number;
  /** The first 8, by folder name. */
  unmatched: UnmatchedFolder[];
}

export interface BattleNetScanDiagnostics {
  dbPath: string;
  dbFound: boolean;
  dbBytes: number;
  dbStrings: number;
  dbCandidates: { path: string; found: boolean; bytes: number }[];
  aggPath: string;
  aggFound: boolean;
  codesSeen: string[];
  failures: { code: string; reason: 'no-path' | 'no-dir' | 'no-exe' }[];
  gamesFound: number;
  /** Counts of the folders named like a Battle.net game. */
  buildInfo?: BattleNetFolderCounts;
}

export interface GameScanDiagnostics {
  gamesFolderRoots: string[];
  /** Null when that part of the scan failed. */
  battleNet: BattleNetScanDiagnostics | null;
  xbox: XboxScanDiagnostics | null;
  gamesFolderRootsUnreadable?: UnreadableFolder[];
}

/** How many were left out for each reason, and the first 8 distinct names of each. */
export interface LeftOut<Reason extends string> {
  filtered: Partial<Record<Reason, number>>;
  filteredNames: Partial<Record<Reason, string[]>>;
}

export interface RegistryAppDiagnostics
  extends LeftOut<'systemComponent' | 'noName' | 'noDir' | 'generic' | 'runtime' | 'noExe' | 'duplicate'> {
  /** `error` only for a key that could not be read. */
  keysChecked: { key: string; entries: number; error?: string }[];
  entriesSeen: number;
}

export interface StoreAppDiagnostics extends LeftOut<'noName' | 'generic' | 'games' | 'duplicate'> {
  dir: string;
  dirsSeen: number;
  unreadable: boolean;
  unreadableError: string;
}

export interface StartMenuAppDiagnostics
  extends LeftOut<'nonExe' | 'noName' | 'uninstaller' | 'generic' | 'duplicate'> {
  dirsChecked: string[];
  shortcutsSeen: number;
  dirCounts: { dir: string; shortcuts: number }[];
  dirsUnreadable: UnreadableFolder[];
}

export interface AppScanDiagnostics extends LeftOut<'games' | 'generic' | 'duplicates'> {
  /** Null when that source failed. */
  registry: RegistryAppDiagnostics | null;
  store: StoreAppDiagnostics | null;
  startMenu: StartMenuAppDiagnostics | null;
}
