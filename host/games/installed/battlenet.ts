// Battle.net games from the files that its agent keeps. Their formats are not decoded: a product code
// with an install path after it is enough, since only an existing folder with the product's own program counts.

import type { GameRecord } from '../../../bridge/games.ts';
import type { BattleNetScanDiagnostics } from '../../../bridge/scans.ts';
import { BATTLENET_PRODUCTS, type BattleNetProduct } from '../../../common/battlenet.ts';
import { normWinPath, withoutTrailingSeparators } from '../../../common/paths.ts';
import { isRecord } from '../../../common/records.ts';
import { joinPath, parentPath } from '../../../platform/paths.ts';
import { type Folder, folderAt, type Machine, readBytes, readJson } from '../pc/machine.ts';
import { regQueryValue } from '../pc/registry.ts';
import { programData, programFiles32 } from '../pc/system-folders.ts';
import { battleNetExe, battleNetLaunch } from './battlenet-catalog.ts';
import { walkJson } from './json.ts';

/** A piece of text and where it stands. */
interface Run {
  s: string;
  off: number;
}

/**
 * Every run of at least two printable characters: some product codes are only that long. A folder may have letters
 * of several bytes, and each run keeps its place among the bytes.
 */
export const extractPrintableStrings = (bytes: Uint8Array): Run[] =>
  Array.from(
    Buffer.from(bytes)
      .toString('latin1')
      .matchAll(/(?:[ -~]|[\xc2-\xf4][\x80-\xbf]{1,3}){2,}/g),
    ({ 0: run, index: off }) => ({ s: Buffer.from(run, 'latin1').toString(), off }),
  );

/**
 * The absolute path inside a text: in the database a length before it, or a tag after it, can be printable too.
 * The agent writes Windows paths with either slash.
 */
export function battleNetPath(text: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: a path holds none
  const windows = /[a-z]:(?:\\|\/(?!\/))[^\x00-\x1f"<>|?*]+/i.exec(text);
  if (windows) return withoutTrailingSeparators(windows[0]);
  if (text.includes('\\')) return '';
  // biome-ignore lint/suspicious/noControlCharactersInRegex: a path holds none
  return withoutTrailingSeparators(/^.??(\/[^\x00-\x1f"<>|?*]+)/.exec(text)?.[1] ?? '');
}

const LONGEST_TAG = 3;

/** The path, or what is left of it without a tag that stuck to its end; "" when neither exists. */
function existingBattleNetPath({ blockingFiles: files }: Machine, path: string): string {
  for (let cut = 0; cut <= LONGEST_TAG && cut < path.length; cut++) {
    const shorter = path.slice(0, path.length - cut);
    if (files.exists(shorter)) return shorter;
  }
  return '';
}

/** A run that means something: a product code ("wow", or "wow_enus" with its language), or a path. */
interface Mark {
  off: number;
  code: string;
  isWholeCode: boolean;
  path: string;
}

function marksIn(runs: Run[]): Mark[] {
  return runs
    .map(({ s, off }) => {
      const text = s.toLowerCase();
      const [start = ''] = text.split('_', 1);
      const code = [text, start].find(known => BATTLENET_PRODUCTS.has(known)) ?? '';
      return { off, code, isWholeCode: code === text, path: battleNetPath(s.trim()) };
    })
    .filter(({ code, path }) => code || path);
}

const FOLDER_MEMBERS = ['install_path', 'install_dir', 'installpath', 'installdir', 'path', 'location'];

/** Codes and folders of a file that keeps its records by product code. */
function recordsByCode(file: unknown): Run[] {
  const runs: Run[] = [];
  for (const { name, value } of walkJson(file)) {
    if (!isRecord(value) || !BATTLENET_PRODUCTS.has(name.toLowerCase())) continue;
    const folder = FOLDER_MEMBERS.map(member => value[member]).find(
      (text): text is string => typeof text === 'string' && battleNetPath(text) !== '',
    );
    if (folder) runs.push({ s: name, off: runs.length }, { s: folder, off: runs.length + 1 });
  }
  return runs;
}

function textValues(file: unknown): Run[] {
  const texts = Array.from(walkJson(file), ({ value }) => value).filter(value => typeof value === 'string');
  return texts.map((s, off) => ({ s, off }));
}

/** A path further from its code than this belongs to something else. */
const SEARCH_BYTES = 131_072;
/** No real file names this many folders; a hostile one must not keep the disk busy. */
const MOST_FOLDERS = 2000;

type Failure = BattleNetScanDiagnostics['failures'][number]['reason'];

/** The client's own folder, and all of its agent's. Many people keep their games in a folder of the same name. */
const isOfClient = (path: string) => /\\battle\.net(?:\\agent(?:\\.*)?)?$/.test(normWinPath(path));

/** Each path is looked for once, however many products ask for it. */
function folderFinder(machine: Machine): (path: string) => Folder | null {
  const folders = new Map<string, Folder | null>();
  return path => {
    const known = folders.get(path);
    if (known !== undefined || folders.size >= MOST_FOLDERS) return known ?? null;
    const existing = existingBattleNetPath(machine, path);
    const folder = existing ? folderAt(machine, existing) : null;
    folders.set(path, folder);
    return folder;
  };
}

/** The first path that proves the product, between its code and the next product's; else why none did. */
function findProduct(
  marks: readonly Mark[],
  code: string,
  product: BattleNetProduct,
  folderOf: (path: string) => Folder | null,
  client: string,
): GameRecord | Failure | null {
  let mentionedAt = Number.NEGATIVE_INFINITY;
  let failure: Failure | null = null;
  for (const { off, path, ...mark } of marks) {
    if (mark.isWholeCode && mark.code !== code) mentionedAt = Number.NEGATIVE_INFINITY;
    if (path && off - mentionedAt <= SEARCH_BYTES && !isOfClient(path)) {
      const folder = folderOf(path);
      const exe = folder ? battleNetExe(folder, product) : '';
      const found = { launcher: 'battlenet', name: product.name, appid: null, source: 'battlenet-product-db' } as const;
      const launch = battleNetLaunch(client, product);
      if (folder && exe) return { ...found, installDir: folder.path, exe, launch };
      failure = folder ? 'no-exe' : 'no-dir';
    }
    if (mark.code === code) {
      mentionedAt = off;
      failure ??= 'no-path';
    }
  }
  return failure;
}

/** The agent's database: the first one that is not empty. */
function readDatabase(machine: Machine) {
  const { LOCALAPPDATA, LocalAppData } = machine.env;
  const homes = [programData(machine.env), LOCALAPPDATA || LocalAppData || []].flat();
  const dbCandidates: BattleNetScanDiagnostics['dbCandidates'] = [];
  for (const home of homes) {
    const path = joinPath(home, 'Battle.net', 'Agent', 'product.db');
    const content = readBytes(machine, path);
    const bytes = content?.length ?? 0;
    dbCandidates.push({ path, found: bytes > 0, bytes });
    if (content && bytes > 0)
      return { dbPath: path, dbBytes: bytes, dbCandidates, runs: extractPrintableStrings(content) };
  }
  return { dbPath: dbCandidates[0]?.path ?? '', dbBytes: 0, dbCandidates, runs: [] };
}

const CLIENT = 'Battle.net.exe';
const UNINSTALL_KEY = 'HKLM\\SOFTWARE\\WOW6432Node\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\Battle.net';

/** The client's program; "" when it is not installed. */
export async function findBattleNetClient(machine: Machine): Promise<string> {
  const { env, blockingFiles: files } = machine;
  const usual = joinPath(programFiles32(env), 'Battle.net', CLIENT);
  if (files.exists(usual)) return usual;
  // Without its data it was never here, and the registry need not be asked.
  if (!files.exists(joinPath(programData(env), 'Battle.net'))) return '';
  const folder = await regQueryValue(machine, UNINSTALL_KEY, 'InstallLocation').catch(() => '');
  return folder && files.exists(joinPath(folder, CLIENT)) ? joinPath(folder, CLIENT) : '';
}

export function scanBattleNet(
  machine: Machine,
  client = '',
): { games: GameRecord[]; diagnostics: BattleNetScanDiagnostics } {
  const { runs, ...database } = readDatabase(machine);
  const aggPath = joinPath(parentPath(database.dbPath), 'aggregate.json');
  const aggregate = readJson(machine, aggPath);

  const games = new Map<string, GameRecord>();
  const codesSeen = new Set<string>();
  const failures: BattleNetScanDiagnostics['failures'] = [];
  const folderOf = folderFinder(machine);
  for (const marks of [runs, recordsByCode(aggregate), textValues(aggregate)].map(marksIn)) {
    for (const [code, product] of BATTLENET_PRODUCTS) {
      const outcome = games.has(code) ? null : findProduct(marks, code, product, folderOf, client);
      if (outcome === null) continue;
      codesSeen.add(code);
      if (typeof outcome === 'string') failures.push({ code, reason: outcome });
      else games.set(code, outcome);
    }
  }
  return {
    games: [...games.values()],
    diagnostics: {
      ...database,
      dbFound: database.dbBytes > 0,
      dbStrings: runs.length,
      aggPath,
      aggFound: aggregate !== undefined,
      codesSeen: [...codesSeen],
      failures,
      gamesFound: games.size,
    },
  };
}
