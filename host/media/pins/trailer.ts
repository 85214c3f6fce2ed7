// Keeps a pinned game's Steam trailer on disk. Whatever goes wrong, no part of it stays, and the game streams.
import { diagErrText } from '../../../common/diag.ts';
import { fieldsOf, numberOf, textOf } from '../../../common/records.ts';
import { MIB, mebibytes } from '../../../common/units.ts';
import type { Capture } from './capture.ts';
import { TooLarge } from './download.ts';
import { isComplete, type PinnedTrailer } from './manifest.ts';
import { localiseMaster, localiseMedia, MASTER_FILE, playlistName } from './playlists.ts';

const MAX_PLAYLIST_BYTES = 4 * MIB;
const OVER_GAME_CAP = 'trailer passes the per-game stored cap';

interface TrailerRoom {
  maxTrailerBytes: number;
  maxTotalBytes: number;
  /** What the other games hold. It reads the size of all their files. */
  measureOthers(): number;
}

/** The trailer is sound, and there is no room for it. */
class OverCap extends Error {}

const wholeMib = (bytes: number) => `${Math.round(bytes / MIB)} MiB`;

async function captureTrailer({ folder, download }: Capture, hls: string, room: TrailerRoom) {
  const { maxTrailerBytes, maxTotalBytes } = room;
  const otherBytes = room.measureOthers();
  const fetchText = async (url: string) => (await download(url, MAX_PLAYLIST_BYTES)).toString();
  let bytes = 0;

  async function storeSegment(url: string, name: string) {
    const segment = await download(url, maxTrailerBytes - bytes).catch(error => {
      if (!(error instanceof TooLarge)) throw error;
      throw new OverCap(`${OVER_GAME_CAP} (${wholeMib(bytes + error.size)} over ${wholeMib(maxTrailerBytes)})`);
    });
    bytes += segment.length;
    if (otherBytes + bytes > maxTotalBytes)
      throw new OverCap(`trailer passes the store cap (${wholeMib(maxTotalBytes)})`);
    await folder.write(name, segment);
  }

  const master = localiseMaster(await fetchText(hls));
  for (const { uri, height } of master.streams) {
    const mediaUrl = new URL(uri, hls).href;
    const media = localiseMedia(await fetchText(mediaUrl), height);
    for (const file of media.files) await storeSegment(new URL(file.uri, mediaUrl).href, file.name);
    await folder.write(playlistName(height), media.text);
  }
  // Last: no master exists until everything that it names does.
  await folder.write(MASTER_FILE, master.text);
  return { bytes, rungs: master.rungs };
}

/** A trailer that is too large stays too large; the store's own room may come back. */
const isTooLarge = ({ state, reason }: PinnedTrailer) =>
  state === 'skipped' && textOf(reason).startsWith(OVER_GAME_CAP);

export async function captureTrailerSlot(capture: Capture, decision: unknown, room: TrailerRoom) {
  const { manifest, folder, log } = capture;
  const { key, trailer: held } = manifest;
  const wanted = fieldsOf(decision);
  const [name, hls, movieId] = [textOf(wanted.name), textOf(wanted.hls), numberOf(wanted.movieId)];
  if (wanted.source !== 'steam' || !hls) {
    folder.clearTrailerFiles();
    const isYouTube = wanted.source === 'youtube';
    manifest.trailer = isYouTube ? { source: 'youtube', id: textOf(wanted.id), name, state: 'decision' } : null;
    return;
  }
  const isSame = held?.source === 'steam' && held.hls === hls && numberOf(held.movieId) === movieId;
  if (isSame && (isTooLarge(held) || (isComplete(held) && folder.sizeOf(MASTER_FILE)))) return;

  const steam = { source: 'steam', movieId, name, hls } as const;
  folder.clearTrailerFiles();
  try {
    const { bytes, rungs } = await captureTrailer(capture, hls, room);
    manifest.trailer = { ...steam, state: 'complete', bytes, rungs };
    log(`trailer stored for ${key} (${rungs.join('p + ')}p, ${mebibytes(bytes)})`);
  } catch (error) {
    folder.clearTrailerFiles();
    const [reason, isSkipped] = [diagErrText(error), error instanceof OverCap];
    manifest.trailer = { ...steam, state: isSkipped ? 'skipped' : 'pending', reason };
    if (isSkipped) log(`trailer skipped for ${key}: ${reason} (the game streams as normal)`);
    else log(`trailer capture failed for ${key}: ${reason}`);
  }
}
