// Steam's video server: trailers of some of the made-up games, as adaptive streams.
import { artFile, gameByAppid, type MadeUpGame } from '../../catalog.ts';
import { media, type Service } from '../answers.ts';

const TOKEN = '?t=1760000000';
const SERVER = 'https://video.akamai.steamstatic.com/store_trailers/';

/** What the store tells of a game's trailer; null for a game that has none. */
export function trailerOf({ appid, key, name }: MadeUpGame) {
  if (!artFile(`${key}.m3u8`)) return null;
  const path = `${appid}/${key}/hls_264_master.m3u8`;
  return { id: appid + 1, name: `${name}: Launch Trailer`, path, token: TOKEN, url: `${SERVER}${path}${TOKEN}` };
}

const master = (key: string) => `#EXTM3U
#EXT-X-VERSION:3
#EXT-X-STREAM-INF:BANDWIDTH=420000,RESOLUTION=1280x720,FRAME-RATE=24.000,CODECS="avc1.64001f,mp4a.40.2"
${key}.m3u8
`;

export const steamTrailers: Service = {
  hosts: ['video.akamai.steamstatic.com'],
  cors: true,
  answer({ url }) {
    const [, appid = '', file = ''] = /^\/store_trailers\/(\d+)\/.*?([^/]+)$/.exec(url.pathname) ?? [];
    const game = gameByAppid(appid);
    if (!game || !trailerOf(game)) return null;
    // On our own disk that ending belongs to another kind of file.
    if (file.endsWith('.ts')) return media(artFile(file.replace('.ts', '.mpegts')), 'ts');
    if (file !== 'hls_264_master.m3u8') return media(artFile(file), 'm3u8');
    return { headers: { 'Content-Type': 'application/vnd.apple.mpegurl' }, body: master(game.key) };
  },
};
