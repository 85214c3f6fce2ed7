// Made-up libraries of any size, as page storage holds them.
const WORDS = [
  'Amber',
  'Lantern',
  'Orbit',
  'Harbour',
  'Iron',
  'Quiet',
  'Northern',
  'Paper',
  'Salt',
  'Velvet',
  'Winter',
];
const PLATFORMS = ['epic', 'gog', 'ubisoft', 'ea', 'xbox', 'standalone'];

const titleOf = (index: number) =>
  `${WORDS[index % WORDS.length]} ${WORDS[(index * 7 + 3) % WORDS.length]} ${Math.floor(index / WORDS.length) + 1}`;

/** Any number of plain games. Half from Steam, half from elsewhere; every game rated, half of them changed by hand, a tenth pinned. */
export function libraryOf(count: number): Record<string, unknown> {
  const indexes = Array.from({ length: count }, (_, index) => index);
  const fromSteam = indexes.filter(index => index % 2 === 0);
  const fromElsewhere = indexes.filter(index => index % 2 === 1);
  const keyOf = (index: number) => (index % 2 === 0 ? String(1000 + index) : `custom-import-${index}`);
  const mapOf = (value: (index: number) => unknown, of = indexes) =>
    Object.fromEntries(of.map(index => [keyOf(index), value(index)]));

  return {
    'zolvarin-setup-done-v1': '1',
    'zolvarin-steam-sync-v1': {
      hours: mapOf(index => `${index % 900} hrs`, fromSteam),
      added: fromSteam.map(index => ({ title: titleOf(index), appid: 1000 + index, hours: '' })),
    },
    'zolvarin-custom-games-v1': fromElsewhere.map(index => ({
      id: `import-${index}`,
      name: titleOf(index),
      platform: PLATFORMS[index % PLATFORMS.length],
      installDir: `D:\\Games\\${titleOf(index)}`,
      exe: `D:\\Games\\${titleOf(index)}\\bin\\game.exe`,
      installed: index % 3 === 0,
    })),
    'zolvarin-installed-v1': mapOf(index => index % 3 === 0),
    'zolvarin-firstseen-v1': mapOf(index => 1.7e12 + index * 60_000),
    'zolvarin-ratings-v1': mapOf(index => 1 + (index % 5)),
    'zolvarin-overrides-v1': mapOf(
      index => ({ hours: `${index} hrs`, cover: `https://art.invalid/${index}.jpg` }),
      fromSteam,
    ),
    'zolvarin-pins-v1': indexes.filter(index => index % 10 === 0).map(keyOf),
    'zolvarin-collections-v1': Array.from({ length: 40 }, (_, shelf) => ({
      id: `coll-${shelf}`,
      name: `Shelf ${shelf + 1}`,
      games: indexes.filter(index => index % 40 === shelf).map(keyOf),
      sort: 'hours-desc',
    })),
  };
}
