// SteamGridDB: art for every made-up game and program, with other people's pictures to choose from.
import { APPS, artFile, GAMES } from '../../catalog.ts';
import { type Answer, json, media, type Service } from '../answers.ts';

interface Entry {
  id: number;
  name: string;
  appid?: number;
  /** File name of a picture without its kind. */
  art: string;
}

const ENTRIES: readonly Entry[] = [
  ...GAMES.map(({ name, appid, key }, index) => ({ id: 5_300_000 + index, name, appid, art: key })),
  ...APPS.map(({ name, key }, index) => ({ id: 5_400_000 + index, name, art: `app-${key}` })),
];

const KINDS: Record<string, { file: string; ending: string; width: number; height: number }> = {
  grids: { file: 'cover', ending: 'jpg', width: 600, height: 900 },
  heroes: { file: 'hero', ending: 'jpg', width: 1920, height: 620 },
  logos: { file: 'logo', ending: 'png', width: 900, height: 400 },
  icons: { file: 'icon', ending: 'png', width: 128, height: 128 },
};

const CDN = 'https://cdn2.steamgriddb.com';
const ok = (data: unknown) => json({ success: true, data });
const notFound = () => json({ success: false, errors: ['Game not found'] }, 404);

const gameAnswer = ({ id, name }: Entry) => ({
  id,
  name,
  types: ['steam'],
  verified: true,
  release_date: 1_700_000_000,
});

/** The right picture first; then what others uploaded for it. */
function art(kind: string, entry: Entry, query: URLSearchParams): Answer {
  const { file, ending, width, height } = KINDS[kind] ?? { file: '', ending: '', width: 0, height: 0 };
  const sizes = query.get('dimensions')?.split(',');
  const neighbours = ENTRIES.filter(({ art }) => art.startsWith('app-') === entry.art.startsWith('app-'));
  const at = neighbours.indexOf(entry);
  const list =
    kind === 'icons' ? [entry] : [entry, ...neighbours.slice(at + 1), ...neighbours.slice(0, at)].slice(0, 8);
  const items = list
    .map((shown, index) => ({ name: `${shown.art}-${file}.${ending}`, index }))
    .filter(({ name }) => artFile(name) && (!sizes || sizes.includes(`${width}x${height}`)))
    .map(({ name, index }) => ({
      // Nobody votes any more, so the newest upload wins.
      id: entry.id * 100 + 99 - index,
      score: 0,
      style: index % 3 === 2 ? 'material' : 'alternate',
      width,
      height,
      nsfw: false,
      humor: false,
      notes: null,
      mime: ending === 'png' ? 'image/png' : 'image/jpeg',
      language: 'en',
      url: `${CDN}/${kind}/${name}`,
      thumb: `${CDN}/thumb/${name}`,
      upvotes: 0,
      downvotes: 0,
      author: { name: index ? 'passer-by' : 'archivist', steam64: '76561198000000099', avatar: '' },
    }));
  return json({
    success: true,
    page: 0,
    total: items.length,
    limit: 50,
    data: items.slice(0, Number(query.get('limit')) || 50),
  });
}

function api(path: string, query: URLSearchParams): Answer {
  const [, section, by = '', id = ''] = path.split('/').map(decodeURIComponent);
  const entry = ENTRIES.find(known => (by === 'steam' ? known.appid : known.id) === Number(id));
  if (section === 'search') {
    const words = id
      .toLowerCase()
      .split(/[^a-z0-9]+/)
      .filter(Boolean);
    return ok(ENTRIES.filter(({ name }) => words.some(word => name.toLowerCase().includes(word))).map(gameAnswer));
  }
  if (!entry) return notFound();
  return section === 'games' ? ok(gameAnswer(entry)) : art(section ?? '', entry, query);
}

export const steamGridDb: Service = {
  hosts: ['steamgriddb.com'],
  cors: true,
  answer({ url, headers }) {
    const [, path] = /^\/api\/v2(\/.*)$/.exec(url.pathname) ?? [];
    if (!path) return media(artFile(url.pathname.split('/').at(-1) ?? ''), url.pathname.split('.').at(-1));
    const key = /^Bearer (\S+)/.exec(headers.authorization ?? '')?.[1];
    if (!key || key.startsWith('bad')) return json({ success: false, errors: ['Invalid API key'] }, 401);
    return api(path, url.searchParams);
  },
};
