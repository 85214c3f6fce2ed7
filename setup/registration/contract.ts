// What a registration of the hub holds, and how the Setup reads it wherever it is kept.

export interface InstallRecord {
  installDir: string;
  layout?: string;
  currentVersion?: string;
  versionDir?: string;
  /** The launcher stub could not take its place yet: the next launch owes it. */
  stubDeferred?: boolean;
}

export interface SetupAdapter {
  /** Folders that registrations name, strongest evidence first. */
  readInstallCandidatesSync(): string[];
  readRecordSync(): InstallRecord | null;
}

/** Each folder once; registrations often name the same one. */
export const distinctFolders = (folders: (string | undefined)[]) => [
  ...new Set(folders.filter((folder): folder is string => Boolean(folder))),
];
