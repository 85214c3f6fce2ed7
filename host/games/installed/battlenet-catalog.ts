// How a folder proves to be a Battle.net game, and how the client starts it.
import type { LaunchWay } from '../../../bridge/games.ts';
import { BATTLENET_PRODUCTS, type BattleNetProduct } from '../../../common/battlenet.ts';
import { flatName } from '../../../common/names.ts';
import { findAppExe } from '../pc/executables.ts';
import type { Folder } from '../pc/machine.ts';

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
