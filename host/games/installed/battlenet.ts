// Battle.net games, from the files that its agent keeps and from folders named like its games.
// The agent's own formats are not decoded: a product code with an install path after it is enough,
// since only an existing folder with the product's own program makes a game.
import type { GameRecord } from '../../../bridge/games.ts';
import { flatName } from '../../../bridge/names.ts';
import { normWinPath, withoutTrailingSeparators } from '../../../bridge/paths.ts';
import type { BattleNetScanDiagnostics } from '../../../bridge/scans.ts';
import { joinPath, parentPath } from '../../../platform/paths.ts';
import { findAppExe } from '../executables.ts';
import { type Folder, folderAt, type Machine, readBytes, readJson } from '../machine.ts';
import { isRecord, walkJson } from './json.ts';

interface BattleNetProduct {
  name: string;
  /** Below the install folder, the preferred one first. */
  exes: string[];
}

/** By product code. The order breaks ties. */
export const BATTLENET_PRODUCTS: ReadonlyMap<string, BattleNetProduct> = new Map(
  Object.entries({
    wow: {
      name: 'World of Warcraft',
      exes: ['_retail_\\Wow.exe', '_classic_\\Wow.exe', '_classic_era_\\WowClassic.exe'],
    },
    s2: { name: 'StarCraft II', exes: ['StarCraft II.exe', 'Support\\StarCraft II.exe'] },
    s1: { name: 'StarCraft', exes: ['StarCraft.exe'] },
    d2: { name: 'Diablo II: Resurrected', exes: ['D2R.exe'] },
    d3: { name: 'Diablo III', exes: ['Diablo III.exe', 'Diablo III64.exe'] },
    d4: { name: 'Diablo IV', exes: ['Diablo IV.exe'] },
    hs: { name: 'Hearthstone', exes: ['Hearthstone.exe'] },
    hots: { name: 'Heroes of the Storm', exes: ['Heroes of the Storm.exe', 'Support\\Heroes of the Storm.exe'] },
    w3: { name: 'Warcraft III', exes: ['Warcraft III.exe', 'x86_64\\Warcraft III.exe'] },
    ow: { name: 'Overwatch 2', exes: ['Overwatch.exe'] },
    cod: { name: 'Call of Duty', exes: ['cod.exe', 'Call of Duty.exe'] },
    mw: { name: 'Call of Duty', exes: ['cod.exe', 'Call of Duty.exe'] },
    di: { name: 'Diablo Immortal', exes: ['Diablo Immortal.exe'] },
  }),
);

/** A game folder's flat name and the product that lives there. */
const BATTLENET_FOLDER_NAMES: ReadonlyMap<string, string> = new Map(
  Object.entries({
    worldofwarcraft: 'wow',
    starcraftii: 's2',
    starcraft: 's1',
    diabloiiresurrected: 'd2',
    diabloiii: 'd3',
    diabloiv: 'd4',
    hearthstone: 'hs',
    heroesofthestorm: 'hots',
    warcraftiii: 'w3',
    overwatch: 'ow',
    callofduty: 'cod',
    diabloimmortal: 'di',
  }),
);

/** The agent puts this file at the top of each game it installs. */
export const BUILD_INFO = '.build.info';

const productOfFolder = ({ name }: Folder) => BATTLENET_PRODUCTS.get(BATTLENET_FOLDER_NAMES.get(flatName(name)) ?? '');

export const isNamedLikeBattleNetGame = (folder: Folder) => productOfFolder(folder) !== undefined;

/** The product's own program, and no other; "" when it is not there. */
function battleNetExe(folder: Folder, product: BattleNetProduct): string {
  const exe = product.exes.find(folder.holds);
  return exe ? folder.pathOf(exe) : '';
}

export interface ProvenGame {
  name: string;
  exe: string;
  /** Proven by its folder's name and the agent's marker, not by its own program. */
  viaBuildInfo?: boolean;
}

/** The first product whose program lies in the folder. */
export function battleNetGameInDir(folder: Folder): ProvenGame | null {
  for (const product of BATTLENET_PRODUCTS.values()) {
    const exe = battleNetExe(folder, product);
    if (exe) return { name: product.name, exe };
  }
  return null;
}

/** Without the agent's marker the folder's name proves nothing. */
export function battleNetGameByFolder(folder: Folder): ProvenGame | null {
  const product = productOfFolder(folder);
  if (!product || !folder.holds(BUILD_INFO)) return null;
  const exe = battleNetExe(folder, product) || findAppExe(folder, product.name);
  return exe ? { name: product.name, exe, viaBuildInfo: true } : null;
}

/** A piece of text and where it stands. */
interface Run {
  s: string;
  off: number;
}

/** Every run of at least two printable characters: some product codes are only that long. */
export const extractPrintableStrings = (bytes: Uint8Array): Run[] =>
  Array.from(new TextDecoder('latin1').decode(bytes).matchAll(/[ -~]{2,}/g), ({ 0: s, index: off }) => ({ s, off }));

/**
 * The absolute path inside a text: in the database a length before it, or a tag after it, can be printable too.
 * The agent writes Windows paths with either slash.
 */
export function battleNetPath(text: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: a path holds none
  const windows = /[a-z]:[\\/][^\x00-\x1f"<>|?*]+/i.exec(text);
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
      const code = BATTLENET_PRODUCTS.has(start) ? start : '';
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

const isOfClient = (path: string) => `${normWinPath(path)}\\`.includes('\\battle.net\\');

export function scanBattleNet(machine: Machine): { games: GameRecord[]; diagnostics: BattleNetScanDiagnostics } {
  const { ProgramData, LOCALAPPDATA, LocalAppData } = machine.env;
  const homes = [ProgramData || 'C:\\ProgramData', LOCALAPPDATA || LocalAppData].filter(home => home !== undefined);
  const diagnostics: BattleNetScanDiagnostics = {
    dbPath: '',
    dbFound: false,
    dbBytes: 0,
    dbStrings: 0,
    dbCandidates: [],
    aggPath: '',
    aggFound: false,
    codesSeen: [],
    failures: [],
    gamesFound: 0,
  };
  const lists: Run[][] = [];

  for (const home of homes) {
    const path = joinPath(home, 'Battle.net', 'Agent', 'product.db');
    const bytes = readBytes(machine, path) ?? new Uint8Array();
    const found = bytes.length > 0;
    diagnostics.dbCandidates.push({ path, found, bytes: bytes.length });
    diagnostics.dbPath ||= path;
    if (!found) continue;
    const runs = extractPrintableStrings(bytes);
    Object.assign(diagnostics, { dbPath: path, dbFound: true, dbBytes: bytes.length, dbStrings: runs.length });
    lists.push(runs);
    break;
  }

  diagnostics.aggPath = joinPath(parentPath(diagnostics.dbPath), 'aggregate.json');
  const aggregate = readJson(machine, diagnostics.aggPath);
  diagnostics.aggFound = aggregate !== undefined;
  lists.push(recordsByCode(aggregate), textValues(aggregate));

  const folders = new Map<string, Folder | null>();
  function folderOf(path: string): Folder | null {
    const known = folders.get(path);
    if (known !== undefined || folders.size >= MOST_FOLDERS) return known ?? null;
    const existing = existingBattleNetPath(machine, path);
    const folder = existing ? folderAt(machine, existing) : null;
    folders.set(path, folder);
    return folder;
  }

  /** The first path that proves the product, between its code and the next product's; else why none did. */
  function search(marks: Mark[], code: string, product: BattleNetProduct): GameRecord | Failure | null {
    let mentionedAt = Number.NEGATIVE_INFINITY;
    let failure: Failure | null = null;
    for (const { off, path, ...mark } of marks) {
      if (mark.isWholeCode && mark.code !== code) mentionedAt = Number.NEGATIVE_INFINITY;
      if (path && off - mentionedAt <= SEARCH_BYTES && !isOfClient(path)) {
        const folder = folderOf(path);
        const exe = folder ? battleNetExe(folder, product) : '';
        if (folder && exe) {
          const { name } = product;
          return {
            launcher: 'battlenet',
            name,
            appid: null,
            installDir: folder.path,
            exe,
            source: 'battlenet-product-db',
          };
        }
        failure = folder ? 'no-exe' : 'no-dir';
      }
      if (mark.code === code) {
        mentionedAt = off;
        failure ??= 'no-path';
      }
    }
    return failure;
  }

  const games = new Map<string, GameRecord>();
  const codesSeen = new Set<string>();
  for (const marks of lists.map(marksIn)) {
    for (const [code, product] of BATTLENET_PRODUCTS) {
      const outcome = games.has(code) ? null : search(marks, code, product);
      if (outcome === null) continue;
      codesSeen.add(code);
      if (typeof outcome === 'string') diagnostics.failures.push({ code, reason: outcome });
      else games.set(code, outcome);
    }
  }
  diagnostics.codesSeen = [...codesSeen];
  diagnostics.gamesFound = games.size;
  return { games: [...games.values()], diagnostics };
}
