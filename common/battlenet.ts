// Battle.net's games and their programs.
export interface BattleNetProduct {
  /**
   * Not unique: five product codes carry the same World of Warcraft name, so a search by name can
   * meet several products. The map's key tells them apart, and so does the folder that begins each
   * path in `exes`, such as `_classic_` against `_retail_`.
   */
  name: string;
  /** What the client calls the game; letter case counts. Without one it only shows the game. */
  launchCode?: string;
  /** Below the install folder, the preferred one first. */
  exes: string[];
}

/**
 * Shared by the five entries whose codes begin with `wow`, so their names stay equal to the
 * letter. Of these only `wow` has a launch code; the other four can only be shown. A Map keeps the
 * order of insertion, so a walk that stops at the first entry with this name ends at `wow`.
 * Another entry for this game belongs behind it if that is to hold. A code made only of digits
 * would break the order, since `Object.entries` puts such keys first.
 */
const WOW = 'World of Warcraft';

/** By the agent's product code. The order breaks ties. */
export const BATTLENET_PRODUCTS: ReadonlyMap<string, BattleNetProduct> = new Map(
  Object.entries({
    wow: { name: WOW, launchCode: 'WoW', exes: ['_retail_\\Wow.exe'] },
    wow_classic: { name: WOW, exes: ['_classic_\\WowClassic.exe', '_classic_\\Wow.exe'] },
    wow_classic_era: { name: WOW, exes: ['_classic_era_\\WowClassic.exe'] },
    wow_anniversary: { name: WOW, exes: ['_anniversary_\\WowClassic.exe'] },
    wowf: { name: WOW, exes: ['_forever_\\Wow.exe'] },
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
