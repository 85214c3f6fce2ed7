// Battle.net's games: their programs, and how a folder proves to be one of them.
import { flatName } from '../../../common/names.ts';
import { findAppExe } from '../pc/executables.ts';
import type { Folder } from '../pc/machine.ts';

export interface BattleNetProduct {
  name: string;
  /** Below the install folder, the preferred one first. */
  exes: string[];
}

const CATALOG = {
  wow: {
    name: 'World of Warcraft',
    exes: ['_retail_\\Wow.exe', '_classic_\\Wow.exe', '_classic_era_\\WowClassic.exe'],
  },
  s2: { name: 'StarCraft II', exes: ['StarCraft II.exe', 'Support\\StarCraft II.exe'] },
  s1: { name: 'StarCraft', exes: ['x86_64\\StarCraft.exe', 'StarCraft.exe'] },
  d2: { name: 'Diablo II: Resurrected', exes: ['D2R.exe'] },
  d3: { name: 'Diablo III', exes: ['Diablo III.exe', 'Diablo III64.exe'] },
  d4: { name: 'Diablo IV', exes: ['Diablo IV.exe'] },
  hs: { name: 'Hearthstone', exes: ['Hearthstone.exe'] },
  hots: { name: 'Heroes of the Storm', exes: ['Heroes of the Storm.exe', 'Support\\Heroes of the Storm.exe'] },
  w3: {
    name: 'Warcraft III',
    exes: ['_retail_\\x86_64\\Warcraft III.exe', 'Warcraft III.exe', 'x86_64\\Warcraft III.exe'],
  },
  ow: { name: 'Overwatch 2', exes: ['Overwatch.exe', '_retail_\\Overwatch.exe'] },
  cod: { name: 'Call of Duty', exes: ['cod.exe', 'Call of Duty.exe'] },
  mw: { name: 'Call of Duty', exes: ['cod.exe', 'Call of Duty.exe'] },
  di: { name: 'Diablo Immortal', exes: ['Diablo Immortal.exe'] },
};

/** By product code. The order breaks ties. The agent itself knows many games by their working titles. */
export const BATTLENET_PRODUCTS: ReadonlyMap<string, BattleNetProduct> = new Map(
  Object.entries({
    ...CATALOG,
    pro: CATALOG.ow,
    fenris: CATALOG.d4,
    hero: CATALOG.hots,
    osi: CATALOG.d2,
    osib: CATALOG.d2,
    odin: { name: 'Call of Duty: Modern Warfare', exes: ['ModernWarfare.exe', ...CATALOG.mw.exes] },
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
export function battleNetExe(folder: Folder, product: BattleNetProduct): string {
  const exe = product.exes.find(folder.holds);
  return exe ? folder.pathOf(exe) : '';
}

interface ProvenGame {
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
