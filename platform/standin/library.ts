// The library of the pretend PC's owner, as page storage holds it: her games and the programs that the
// stand-in knows, with all their pictures.
import { APPS, GAMES } from './catalog.ts';
import { HOME } from './pc/index.ts';

/** Where the pretend internet has the programs' pictures. */
const ART = 'https://cdn2.steamgriddb.com';

export function madeUpLibrary(): Record<string, unknown> {
  // What is on sale she has yet to buy: Deals leaves out the games one owns.
  const owned = GAMES.filter(({ discount }) => !discount);
  const keys = owned.map(({ appid }) => String(appid));
  const mapOf = (value: (index: number) => unknown) =>
    Object.fromEntries(keys.map((key, index) => [key, value(index)]));
  return {
    'zolvarin-setup-done-v1': '1',
    'zolvarin-steam-sync-v1': {
      hours: mapOf(index => (index % 6 === 5 ? '' : `${Math.round(240 / (index + 1.3)) + 2} hrs`)),
      added: owned.map(({ name, appid }) => ({ title: name, appid, hours: '' })),
    },
    'zolvarin-installed-v1': mapOf(index => index % 3 !== 2),
    'zolvarin-ratings-v1': mapOf(index => (index % 4 === 3 ? 0 : 5 - (index % 3))),
    'zolvarin-pins-v1': keys.slice(0, 12),
    'zolvarin-collections-v1': [
      { id: 'coll-evenings', name: 'Quiet evenings', games: keys.filter((_, index) => index % 3 === 0), sort: 'name' },
      {
        id: 'coll-friends',
        name: 'With friends',
        games: keys.filter((_, index) => index % 5 === 1),
        sort: 'hours-desc',
      },
    ],
    'zolvarin-apps-v1': APPS.map(({ key, name, kind, isSocial }) => ({
      title: name,
      sub: kind,
      ...(isSocial
        ? { exe: `${HOME}\\AppData\\Local\\Programs\\${name}\\Update.exe`, args: `--processStart ${name}.exe` }
        : { exe: `C:\\Program Files\\${name}\\${name}.exe` }),
      iconUrl: `${ART}/icons/app-${key}-icon.png`,
      heroAuto: `${ART}/heroes/app-${key}-hero.jpg`,
      logoAuto: `${ART}/logos/app-${key}-logo.png`,
    })),
  };
}
