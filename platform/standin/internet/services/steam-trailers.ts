// Steam's video server: trailers of some of the made-up games, as adaptive streams of fragmented MP4
// with the sound in a stream of its own. To keep the files few, all sizes are the same film of twelve seconds:
// each is padded to the weight that it has at Steam, and a longer trailer shows it again and again.
import { artFile, gameByAppid, type MadeUpGame } from '../../catalog.ts';
import { media, type Service } from '../answers.ts';

const HOST = 'video.akamai.steamstatic.com';
const TOKEN = '?t=1760000000';
/** In bits a second. */
type Size = [size: string, bandwidth: number];
const SIZES: Size[] = [
  ['1920x1080', 5_800_000],
  ['1280x720', 2_600_000],
  ['854x480', 1_400_000],
  ['640x360', 1_000_000],
];
/** Older trailers were uploaded in odd sizes. */
const ODD_SIZES: Size[] = [
  ['940x528', 1_800_000],
  ['640x360', 1_000_000],
];
const sizesOf = ({ key }: MadeUpGame) => (key === 'corsa-velmora' ? ODD_SIZES : SIZES);
const AUDIO_STREAM = SIZES.length;

const PIECE_SECONDS = 4;
const PIECES_ON_DISK = 3;
/** Two and a half minutes, as many a trailer has; the others are teasers. */
const countPieces = ({ key }: MadeUpGame) => (key === 'glacier-choir' ? 38 : PIECES_ON_DISK);

const HEAD = ['#EXTM3U', '#EXT-X-VERSION:7', '#EXT-X-INDEPENDENT-SEGMENTS'];

/** What the store tells of a game's trailer; null for a game that has none. */
export function trailerOf({ appid, key, name }: MadeUpGame) {
  if (!artFile(`${key}-video-0.m4s`)) return null;
  const path = `${appid}/${key}/hls_264_master.m3u8`;
  const url = `https://${HOST}/store_trailers/${path}${TOKEN}`;
  return { id: appid + 1, name: `${name}: Launch Trailer`, path, token: TOKEN, url };
}

const masterLines = (game: MadeUpGame) => [
  `#EXT-X-MEDIA:TYPE=AUDIO,GROUP-ID="audio",NAME="Default",DEFAULT=YES,URI="hls_264_${AUDIO_STREAM}_audio.m3u8"`,
  ...sizesOf(game).flatMap(([size, bandwidth], stream) => [
    `#EXT-X-STREAM-INF:BANDWIDTH=${bandwidth},CODECS="avc1.64001f,mp4a.40.2",RESOLUTION=${size},AUDIO="audio"`,
    `hls_264_${stream}_video.m3u8`,
  ]),
];

const streamLines = (game: MadeUpGame, stream: string) => [
  `#EXT-X-TARGETDURATION:${PIECE_SECONDS}`,
  '#EXT-X-MEDIA-SEQUENCE:0',
  `#EXT-X-MAP:URI="dash_h264/init-stream${stream}.m4s"`,
  ...Array.from({ length: countPieces(game) }, (_, at) => [
    `#EXTINF:${PIECE_SECONDS}`,
    `dash_h264/chunk-stream${stream}-${String(at + 1).padStart(5, '0')}.m4s`,
  ]).flat(),
  '#EXT-X-ENDLIST',
];

/** The piece as it would be `rounds` films later. */
function playedLater(piece: Buffer, rounds: number): Buffer {
  const later = Buffer.from(piece);
  const unitsPerSecond = later.readUInt32BE(later.indexOf('sidx') + 12);
  const timeAt = later.indexOf('tfdt') + 8;
  const shift = BigInt(rounds * PIECES_ON_DISK * PIECE_SECONDS * unitsPerSecond);
  later.writeBigUInt64BE(later.readBigUInt64BE(timeAt) + shift, timeAt);
  return later;
}

/** Players pass over a box of the kind "free". */
function padded(piece: Buffer, bytes: number): Buffer {
  const box = Buffer.alloc(Math.max(8, bytes - piece.length));
  box.writeUInt32BE(box.length);
  box.write('free', 4);
  return Buffer.concat([piece, box]);
}

function pieceOf(game: MadeUpGame, stream: number, chunk: number): Buffer | null {
  const kind = stream === AUDIO_STREAM ? 'audio' : 'video';
  const at = Math.max(0, chunk - 1);
  const file = artFile(`${game.key}-${kind}-${chunk ? (at % PIECES_ON_DISK) + 1 : 0}.m4s`);
  if (!file || chunk > countPieces(game)) return null;
  const piece = at < PIECES_ON_DISK ? Buffer.from(file) : playedLater(file, Math.floor(at / PIECES_ON_DISK));
  const [, bandwidth = 0] = sizesOf(game)[stream] ?? [];
  return chunk && bandwidth ? padded(piece, (bandwidth / 8) * PIECE_SECONDS) : piece;
}

const playlist = (lines: string[]) => media(Buffer.from([...HEAD, ...lines, ''].join('\n')), 'm3u8');

export const steamTrailers: Service = {
  hosts: [HOST],
  cors: true,
  answer({ url }) {
    const [, appid = '', file = ''] = /^\/store_trailers\/(\d+)\/[\w-]+\/(.+)$/.exec(url.pathname) ?? [];
    const game = gameByAppid(appid);
    if (!game || !trailerOf(game)) return null;
    if (file === 'hls_264_master.m3u8') return playlist(masterLines(game));
    const [, listed] = /^hls_264_(\d)_(?:video|audio)\.m3u8$/.exec(file) ?? [];
    if (listed) return playlist(streamLines(game, listed));
    const [, stream, chunk = 0] = /^dash_h264\/(?:init|chunk)-stream(\d)(?:-(\d+))?\.m4s$/.exec(file) ?? [];
    return stream ? media(pieceOf(game, Number(stream), Number(chunk)), 'm4s') : null;
  },
};
