// The made-up games and programs of the stand-in: its PC has them installed, its internet knows them.
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

/**
 * Price and discount are two separate facts, and a game can cost nothing through either. Mossgiant
 * has price 0 and discount 0, so it is simply free; Plumberry Lane keeps its price of 1699 and has
 * discount 100, so it is given away today.
 */
export interface MadeUpGame {
  /** Names its pictures: `<key>-cover.jpg`, `<key>-hero.jpg`, `<key>-logo.png`. */
  key: string;
  name: string;
  /**
   * Must be unique in GAMES, because gameByAppid stops at the first match and a second game with
   * the same number could not be found.
   */
  appid: number;
  genre: string;
  studio: string;
  year: number;
  /** In cents; 0 is free. */
  price: number;
  /** Percent off today; 100 is a giveaway. */
  discount: number;
  about: string;
}

/**
 * Turns one line of the table into a game by position. The compiler does not notice two swapped
 * values of the same type: [3999, 40] means 39.99 with 40 percent off, but [40, 3999] would be
 * accepted too, and so would a key and a name in the wrong order.
 */
const row = (
  appid: number,
  key: string,
  name: string,
  [genre, studio, year]: [string, string, number],
  [price, discount]: [number, number],
  about: string,
): MadeUpGame => ({ appid, key, name, genre, studio, year, price, discount, about });

/**
 * The first fourteen games, up to 9_100_140, have no discount and the fourteen after them all have
 * one, so a new game's discount decides which half it belongs to. A key cannot be worked out from
 * the name: 'lowtide' belongs to The Low Tide Choir. Keep keys to letters, digits, underscores and
 * hyphens, since artFile refuses picture names with anything else before the extension.
 */
export const GAMES: readonly MadeUpGame[] = [
  row(
    9_100_010,
    'saltquill-reach',
    'Saltquill Reach',
    ['Adventure', 'Harrow & Tern', 2025],
    [3499, 0],
    'Chart a drowned coast with a pen that remembers every tide.',
  ),
  row(
    9_100_020,
    'orrery-drift',
    'Orrery Drift',
    ['Exploration', 'Nine Bells', 2024],
    [2999, 0],
    'Fly a clockwork ship between planets that wind down by the hour.',
  ),
  row(
    9_100_030,
    'scorchvane',
    'Scorchvane',
    ['Action', 'Furnace Yard', 2025],
    [4999, 0],
    'Ride the hot wind over a burning plain and bring the rain home.',
  ),
  row(
    9_100_040,
    'tin-halberd',
    'Tin Halberd',
    ['Strategy', 'Small Fortress', 2023],
    [1999, 0],
    'Lead a toy army through a house that never sleeps.',
  ),
  row(
    9_100_050,
    'glacier-choir',
    'Glacier Choir',
    ['Puzzle', 'Nine Bells', 2024],
    [1799, 0],
    'The ice sings. Learn its songs and open what it keeps.',
  ),
  row(
    9_100_060,
    'mossgiant',
    'Mossgiant',
    ['Platformer', 'Green Lantern Lane', 2022],
    [0, 0],
    'Wake a giant, one stone at a time.',
  ),
  row(
    9_100_070,
    'paper-lantern-heist',
    'Paper Lantern Heist',
    ['Stealth', 'Folded Corner', 2025],
    [2499, 0],
    'Steal the festival before the last lantern goes out.',
  ),
  row(
    9_100_080,
    'halide-row',
    'Halide Row',
    ['Mystery', 'Darkroom Nine', 2024],
    [2299, 0],
    'Every photograph on this street hides another one.',
  ),
  row(
    9_100_090,
    'corsa-velmora',
    'Corsa Velmora',
    ['Racing', 'Apex Orchard', 2025],
    [3999, 0],
    'Forty villages, one road, and the fastest summer of your life.',
  ),
  row(
    9_100_100,
    'last-orchardist',
    'The Last Orchardist',
    ['Simulation', 'Apex Orchard', 2023],
    [2499, 0],
    'Graft the trees that the world forgot.',
  ),
  row(
    9_100_110,
    'benthic-lullaby',
    'Benthic Lullaby',
    ['Adventure', 'Harrow & Tern', 2022],
    [1999, 0],
    'Sink slowly. Something down there knows your name.',
  ),
  row(
    9_100_120,
    'kite-and-cinder',
    'Kite & Cinder',
    ['Platformer', 'Folded Corner', 2024],
    [1699, 0],
    'A kite, a spark and a very long way up.',
  ),
  row(
    9_100_130,
    'ninefold-garden',
    'Ninefold Garden',
    ['Puzzle', 'Small Fortress', 2023],
    [1299, 0],
    'Nine gates, nine seasons, one garden folded into itself.',
  ),
  row(
    9_100_140,
    'rustwake-convoy',
    'Rustwake Convoy',
    ['Strategy', 'Furnace Yard', 2025],
    [2799, 0],
    'Keep the last trucks rolling across a sea of rust.',
  ),
  row(
    9_100_150,
    'varrowmere',
    'Varrowmere',
    ['Survival', 'Emberquay', 2026],
    [3999, 40],
    'The last hearth still burns. Hold the keep for one more winter.',
  ),
  row(
    9_100_160,
    'lowtide',
    'The Low Tide Choir',
    ['Adventure', 'Harrow & Tern', 2025],
    [1999, 25],
    'When the sea leaves, the bells below begin to ring.',
  ),
  row(
    9_100_170,
    'perigee',
    'Perigee Nine',
    ['Simulation', 'Nine Bells', 2024],
    [2999, 50],
    'Keep a tired station in orbit with tape, tea and good friends.',
  ),
  row(
    9_100_180,
    'ivo',
    'Moss & Ivo',
    ['Adventure', 'Green Lantern Lane', 2025],
    [2499, 20],
    'A boy, a machine and the forest that grew over both.',
  ),
  row(
    9_100_190,
    'nightkestrel',
    'Night Kestrel',
    ['Action', 'Darkroom Nine', 2023],
    [3499, 60],
    'Own the night sky of a city that fears it.',
  ),
  row(
    9_100_200,
    'osk',
    'Lanterns of Osk',
    ['Adventure', 'Folded Corner', 2024],
    [1799, 30],
    'Carry a light through a town that trades in shadows.',
  ),
  row(
    9_100_210,
    'cinder',
    'The Cinder Line',
    ['Strategy', 'Furnace Yard', 2024],
    [2199, 35],
    'One train, one bridge, and the war right behind you.',
  ),
  row(
    9_100_220,
    'crane',
    'Crane & Cinnabar',
    ['Action', 'Small Fortress', 2025],
    [2999, 15],
    'A duel painted in ink, one stroke at a time.',
  ),
  row(
    9_100_230,
    'duneglass',
    'Duneglass',
    ['Exploration', 'Apex Orchard', 2023],
    [1499, 70],
    'Walk towards the tower. It has always been watching.',
  ),
  row(
    9_100_240,
    'heliotrope',
    'Heliotrope Protocol',
    ['Action', 'Darkroom Nine', 2026],
    [4499, 10],
    'The sun is a machine, and somebody has the password.',
  ),
  row(
    9_100_250,
    'kite',
    'Kite Republic',
    ['Simulation', 'Green Lantern Lane', 2024],
    [1999, 33],
    'Found a country on the wind.',
  ),
  row(
    9_100_260,
    'ninth',
    'The Ninth Suit',
    ['Cards', 'Emberquay', 2025],
    [1299, 45],
    'A deck with one suit too many, and it deals itself.',
  ),
  row(
    9_100_270,
    'parish',
    'Hollow Parish',
    ['Horror', 'Emberquay', 2024],
    [2499, 55],
    'The village has one house more every morning.',
  ),
  row(
    9_100_280,
    'plumberry',
    'Plumberry Lane',
    ['Simulation', 'Green Lantern Lane', 2022],
    [1699, 100],
    'Jam, neighbours and a little magic.',
  ),
];

/**
 * The prefix app- in the picture names keeps programs and games apart, as artFile looks for both
 * in one folder. The type of isSocial allows true or nothing, so an ordinary program leaves the
 * field out instead of saying false.
 */
interface MadeUpApp {
  /** Names its pictures: `app-<key>-hero.jpg`, `app-<key>-logo.png`, `app-<key>-icon.png`. */
  key: string;
  name: string;
  kind: string;
  /** Installed for its user alone; it hides when it is closed. */
  isSocial?: true;
}

export const APPS: readonly MadeUpApp[] = [
  { key: 'brushmere', name: 'Brushmere', kind: 'Digital painting' },
  { key: 'chatterwick', name: 'Chatterwick', kind: 'Voice and chat', isSocial: true },
  { key: 'cutterfold', name: 'Cutterfold', kind: 'Video editing' },
  { key: 'hexwright', name: 'Hexwright', kind: '3D modelling' },
  { key: 'larkpost', name: 'Larkpost', kind: 'Mail and calendar' },
  { key: 'quillmoor', name: 'Quillmoor', kind: 'Notes and drafts' },
  { key: 'stowmere', name: 'Stowmere', kind: 'Cloud files', isSocial: true },
  { key: 'wavelorn', name: 'Wavelorn', kind: 'Music and podcasts', isSocial: true },
];

/** Whose PC this is, as Steam knows her. */
export const PLAYER = { steamId: '76561198000000042', accountName: 'mara', name: 'Mara' };

/**
 * Takes the number as text as well, so '9100010' finds Saltquill Reach. Text that is no number
 * becomes NaN, which equals nothing, and the result is undefined, as it is for an unknown number.
 */
export const gameByAppid = (appid: number | string) => GAMES.find(game => game.appid === Number(appid));

/** The sources stay where they are; what runs was bundled somewhere below the same root. */
function findArt(): string {
  // Climbs from the folder of the running module towards the root of the disk. Run from the
  // sources in platform/standin, it tries that folder, then platform, and finds the pictures from
  // the folder above both; a bundle elsewhere below that folder gets there in the same way.
  for (let folder = dirname(fileURLToPath(import.meta.url)); ; folder = dirname(folder)) {
    const art = join(folder, 'platform/standin/art');
    // The root of a disk is its own parent, and that ends the climb. The path returned then need
    // not exist; artFile copes, because its check of the single file fails and it answers null.
    if (existsSync(art) || folder === dirname(folder)) return art;
  }
}

/**
 * Filled by the first call of artFile and kept for the life of the process, so the climb through
 * the folders happens once, even when it found nothing.
 */
let art: string | undefined;

/** One of the stand-in's pictures, or a piece of a trailer; null when it has none of that name. */
export function artFile(name: string): Buffer | null {
  art ??= findArt();
  // Joining only builds a text. The disk is not asked about the file until the name has passed the
  // pattern in the next line.
  const file = join(art, name);
  // The pattern covers the whole name and allows no slash and just one dot, so a name cannot lead
  // out of the folder: 'scorchvane-cover.jpg' passes, '../notes.png' and 'a.b.png' give null. The
  // file is read afresh on each successful call, and the caller waits for it.
  return /^[\w-]+\.(jpg|png|m4s|m4a)$/.test(name) && existsSync(file) ? readFileSync(file) : null;
}
