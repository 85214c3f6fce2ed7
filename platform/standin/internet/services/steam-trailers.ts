// Steam's video server: trailers of some of the made-up games, as adaptive streams of fragmented MP4
// with the sound in a stream of its own. To keep the files few, all four sizes are the same film.
import { artFile, gameByAppid, type MadeUpGame } from '../../catalog.ts';
import { media, type Service } from '../answers.ts';

const HOST = 'video.akamai.steamstatic.com';
const TOKEN = '?t=1760000000';
const SIZES = [
  ['1920x1080', 5_800_000],
  ['1280x720', 2_600_000],
  ['854x480', 1_400_000],
  ['640x360', 1_000_000],
];
const AUDIO_STREAM = SIZES.length;
const HEAD = ['#EXTM3U', '#EXT-X-VERSION:7', '#EXT-X-INDEPENDENT-SEGMENTS'];

/** What the store tells of a game's trailer; null for a game that has none. */
export function trailerOf({ appid, key, name }: MadeUpGame) {
  if (!artFile(`${key}-video-0.m4s`)) return null;
  const path = `${appid}/${key}/hls_264_master.m3u8`;
  const url = `https://${HOST}/store_trailers/${path}${TOKEN}`;
  return { id: appid + 1, name: `${name}: Launch Trailer`, path, token: TOKEN, url };
}

const MASTER = [
  `#EXT-X-MEDIA:TYPE=AUDIO,GROUP-ID="audio",NAME="Default",DEFAULT=YES,URI="hls_264_${AUDIO_STREAM}_audio.m3u8"`,
  ...SIZES.flatMap(([size, bandwidth], stream) => [
    `#EXT-X-STREAM-INF:BANDWIDTH=${bandwidth},CODECS="avc1.64001f,mp4a.40.2",RESOLUTION=${size},AUDIO="audio"`,
    `hls_264_${stream}_video.m3u8`,
  ]),
];

const streamLines = (stream: string) => [
  '#EXT-X-TARGETDURATION:4',
  '#EXT-X-MEDIA-SEQUENCE:0',
  `#EXT-X-MAP:URI="dash_h264/init-stream${stream}.m4s"`,
  ...[1, 2, 3].flatMap(chunk => ['#EXTINF:4', `dash_h264/chunk-stream${stream}-0000${chunk}.m4s`]),
  '#EXT-X-ENDLIST',
];

const playlist = (lines: string[]) => media(Buffer.from([...HEAD, ...lines, ''].join('\n')), 'm3u8');

export const steamTrailers: Service = {
  hosts: [HOST],
  cors: true,
  answer({ url }) {
    const [, appid = '', file = ''] = /^\/store_trailers\/(\d+)\/[\w-]+\/(.+)$/.exec(url.pathname) ?? [];
    const game = gameByAppid(appid);
    if (!game || !trailerOf(game)) return null;
    if (file === 'hls_264_master.m3u8') return playlist(MASTER);
    const [, listed] = /^hls_264_(\d)_(?:video|audio)\.m3u8$/.exec(file) ?? [];
    if (listed) return playlist(streamLines(listed));
    const [, stream, chunk = 0] = /^dash_h264\/(?:init|chunk)-stream(\d)(?:-(\d+))?\.m4s$/.exec(file) ?? [];
    const kind = Number(stream) === AUDIO_STREAM ? 'audio' : 'video';
    return stream ? media(artFile(`${game.key}-${kind}-${Number(chunk)}.m4s`), 'm4s') : null;
  },
};
