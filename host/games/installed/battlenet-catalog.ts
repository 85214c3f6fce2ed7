// Battle.net's games: their programs, how the client starts them, and how a folder proves to be one of them.
import type { LaunchWay } from '../../../bridge/games.ts';
import { flatName } from '../../../common/names.ts';
import { findAppExe } from '../pc/executables.ts';
import type { Folder } from '../pc/machine.ts';

export interface BattleNetProduct {
  name: string;
  /** What the client calls the game; letter case counts. Without one it only shows the game. */
  launchCode?: string;
  /** Below the install folder, the preferred one first. */
  exes: string[];
}

const WOW = 'World of Warcraft';

/** By the agent's product code. The order breaks ties. */
export const BATTLENET_PRODUCTS: ReadonlyMap<string, BattleNetProduct> = new Map(
  Object.entries({
    wow: { name: WOW, launchCode: 'WoW', exes: ['_retail_\\Wow.exe'] },
    wow_classic: { name: WOW, exes: ['_classic_\\WowClassic.exe', '_classic_\\Wow.exe'] },
    wow_classic_era: { name: WOW, exes: ['_classic_era_\\WowClassic.exe'] },
    s2: { name: 'StarCraft II', launchCode: 'S2', exes: ['StarCraft II.exe', 'Support\\StarCraft II.exe'] },
    s1: { name: 'StarCraft', launchCode: 'S1', exes: ['x86_64\\StarCraft.exe', 'StarCraft.exe'] },
    osi: { name: 'Diablo II: Resurrected', launchCode: 'OSI', exes: ['D2R.exe'] },
    d3: { name: 'Diablo III', launchCode: 'D3', exes: ['Diablo III.exe', 'Diablo III64.exe'] },
    fenris: { name: 'Diablo IV', launchCode: 'Fen', exes: ['Diablo IV.exe'] },
    anbs: {
      name: 'Diablo Immortal',
      launchCode: 'ANBS',
      exes: ['Engine\\Binaries\\Win64\\DiabloImmortal.exe', 'Diablo Immortal.exe'],
    },
    hsb: { name: 'Hearthstone', launchCode: 'WTCG', exes: ['Hearthstone.exe'] },
    hero: {
      name: 'Heroes of the Storm',
      launchCode: 'Hero',
      exes: ['Heroes of the Storm.exe', 'Support\\Heroes of the Storm.exe'],
    },
    w3: {
      name: 'Warcraft III',
      launchCode: 'W3',
      exes: ['_retail_\\x86_64\\Warcraft III.exe', 'Warcraft III.exe', 'x86_64\\Warcraft III.exe'],
    },
    w2r: { name: 'Warcraft II: Remastered', launchCode: 'W2R', exes: ['x86\\Warcraft II.exe'] },
    w1r: { name: 'Warcraft I: Remastered', launchCode: 'W1R', exes: ['x86\\Warcraft.exe'] },
    pro: { name: 'Overwatch 2', launchCode: 'Pro', exes: ['_retail_\\Overwatch.exe', 'Overwatch.exe'] },
    auks: { name: 'Call of Duty', launchCode: 'AUKS', exes: ['_retail_\\cod.exe', 'cod.exe', 'Call of Duty.exe'] },
    odin: { name: 'Call of Duty: Modern Warfare', launchCode: 'ODIN', exes: ['ModernWarfare.exe'] },
    zeus: { name: 'Call of Duty: Black Ops Cold War', launchCode: 'ZEUS', exes: ['BlackOpsColdWar.exe'] },
    viper: { name: 'Call of Duty: Black Ops 4', launchCode: 'VIPR', exes: ['BlackOps4.exe'] },
    fore: { name: 'Call of Duty: Vanguard', launchCode: 'FORE', exes: ['Vanguard.exe'] },
    lazr: { name: 'Call of Duty: Modern Warfare 2 Campaign Remastered', launchCode: 'LAZR', exes: ['MW2CR.exe'] },
  }),
);

/** Only the client signs the player in. When it was closed it opens at the game, and Play is pressed there. */
export const battleNetLaunch = (client: string, { launchCode }: BattleNetProduct): LaunchWay | undefined =>
  client && launchCode ? { exe: client, args: `--exec="launch ${launchCode}"` } : undefined;

/** A game folder's flat name and the product that lives there. */
const BATTLENET_FOLDER_NAMES: ReadonlyMap<string, string> = new Map(
  Object.entries({
    worldofwarcraft: 'wow',
    starcraftii: 's2',
    starcraft: 's1',
    diabloiiresurrected: 'osi',
    diabloiii: 'd3',
    diabloiv: 'fenris',
    hearthstone: 'hsb',
    heroesofthestorm: 'hero',
    warcraftiii: 'w3',
    overwatch: 'pro',
    callofduty: 'auks',
    diabloimmortal: 'anbs',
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
  product: BattleNetProduct;
  exe: string;
  /** Proven by its folder's name and the agent's marker, not by its own program. */
  viaBuildInfo?: boolean;
}

/** The first product whose program lies in the folder. */
export function battleNetGameInDir(folder: Folder): ProvenGame | null {
  for (const product of BATTLENET_PRODUCTS.values()) {
    const exe = battleNetExe(folder, product);
    if (exe) return { product, exe };
  }
  return null;
}

/** Without the agent's marker the folder's name proves nothing. */
export function battleNetGameByFolder(folder: Folder): ProvenGame | null {
  const product = productOfFolder(folder);
  if (!product || !folder.holds(BUILD_INFO)) return null;
  const exe = battleNetExe(folder, product) || findAppExe(folder, product.name);
  return exe ? { product, exe, viaBuildInfo: true } : null;
}
