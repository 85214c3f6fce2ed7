// Keeps a pinned game's Steam trailer on disk. Whatever goes wrong, no part of it stays, and the game streams.
import { diagErrText } from '../../../common/diag.ts';
import { fieldsOf, numberOf, textOf } from '../../../common/records.ts';
import { MIB, mebibytes } from '../../../common/units.ts';
import type { Capture } from './capture.ts';
import { TooLarge } from './download.ts';
import { isComplete } from './manifest.ts';
import { AUDIO_HEIGHT, localiseMaster, localiseMedia, MASTER_FILE, playlistName } from './playlists.ts';

/**
 * Bounds each playlist fetch, master or media. Playlist text is never added to `bytes`, so the two
 * room caps weigh segments only.
 */
const MAX_PLAYLIST_BYTES = 4 * MIB;

interface TrailerRoom {
  maxTrailerBytes: number;
  maxTotalBytes: number;
  /** What the other games hold. It reads the size of all their files. */
  measureOthers(): number;
}

/** The trailer is sound, and there is no room for it. */
class OverCap extends Error {
  /**
   * Bytes held when the cap was hit plus the reported size of the file that did not fit. The slot
   * stores it and weighs it against the room on a later try.
   */
  readonly needs: number;

  constructor(needs: number, { maxTrailerBytes, maxTotalBytes }: TrailerRoom) {
    const overGameCap = `per-game stored cap (${wholeMib(needs)} over ${wholeMib(maxTrailerBytes)})`;
    // The per-game cap is named first: with a cap of 200 MiB, a need of 300 MiB blames that cap,
    // while a need of 150 MiB can only have failed on the store cap.
    super(`trailer passes the ${needs > maxTrailerBytes ? overGameCap : `store cap (${wholeMib(maxTotalBytes)})`}`);
    this.needs = needs;
  }
}

const wholeMib = (bytes: number) => `${Math.round(bytes / MIB)} MiB`;

/**
 * With 200 MiB per game, 1000 MiB in total and 900 MiB held by others, 100 MiB is left; with 1100
 * MiB held it is 0, not negative. `measureOthers` is called detached from its object, so it must
 * not use `this`.
 */
const roomLeft = ({ maxTrailerBytes, maxTotalBytes, measureOthers }: TrailerRoom) =>
  Math.max(0, Math.min(maxTrailerBytes, maxTotalBytes - measureOthers()));

/** Stores the sound and the first rung, and the next one if it fits too. */
async function captureTrailer({ folder, download }: Capture, hls: string, room: TrailerRoom) {
  // Measured once, because measuring reads all the other games' file sizes. The limit then stays
  // fixed for the whole capture.
  const limit = roomLeft(room);
  const fetchText = async (url: string) => (await download(url, MAX_PLAYLIST_BYTES)).toString();
  const master = localiseMaster(await fetchText(hls));
  const rungs: number[] = [];
  let bytes = 0;

  async function storeStream({ uri, height }: (typeof master.streams)[number]) {
    const mediaUrl = new URL(uri, hls).href;
    const media = localiseMedia(await fetchText(mediaUrl), height);
    const bytesBefore = bytes;
    try {
      for (const file of media.files) {
        // Each segment may use only what the earlier ones left: at a limit of 100 MiB with 70
        // held, the next gets 30.
        const segment = await download(new URL(file.uri, mediaUrl).href, limit - bytes);
        bytes += segment.length;
        await folder.write(file.name, segment);
      }
    } catch (error) {
      // Only an overrun is undone here, stream by stream. Other failures go up to the slot, which
      // clears everything.
      if (!(error instanceof TooLarge)) throw error;
      for (const { name } of media.files) folder.remove(name);
      const needs = bytes + error.size;
      // Must follow the sum for `needs`, which still counts the segments just removed.
      bytes = bytesBefore;
      throw new OverCap(needs, room);
    }
    await folder.write(playlistName(height), media.text);
    if (height !== AUDIO_HEIGHT) rungs.push(height);
  }

  try {
    for (const stream of master.streams) await storeStream(stream);
  } catch (error) {
    // Once one rung is stored, an overrun in a later stream just ends the loop and the trailer is
    // kept. Sound alone does not count as a rung, and a network failure is rethrown even with
    // rungs stored.
    if (!(error instanceof OverCap && rungs.length)) throw error;
  }
  // Last: no master exists until everything that it names does.
  await folder.write(MASTER_FILE, master.textFor(rungs));
  return { bytes, rungs };
}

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
  // An unchanged trailer is left alone if it cannot be stored, or if it is complete and its master
  // file is still on disk with a size above zero.
  if (isSame && (held.state === 'unstorable' || (isComplete(held) && folder.sizeOf(MASTER_FILE)))) return;
  // Another try would download it up to the same point.
  if (isSame && held.state === 'skipped' && numberOf(held.needs) > roomLeft(room)) return;

  const steam = { source: 'steam', movieId, name, hls } as const;
  folder.clearTrailerFiles();
  try {
    const { bytes, rungs } = await captureTrailer(capture, hls, room);
    // A suspect trailer fetched again from the same address is marked, so that the manifest tells
    // it from a first copy.
    const isSecondCopy = isSame && held.state === 'suspect';
    manifest.trailer = { ...steam, state: 'complete', bytes, rungs, ...(isSecondCopy && { isSecondCopy }) };
    log(`trailer stored for ${key} (${rungs.join('p + ')}p, ${mebibytes(bytes)})`);
  } catch (error) {
    folder.clearTrailerFiles();
    const reason = diagErrText(error);
    if (error instanceof OverCap) {
      manifest.trailer = { ...steam, state: 'skipped', reason, needs: error.needs };
      log(`trailer skipped for ${key}: ${reason} (the game streams as normal)`);
    } else {
      // No `needs` here, and no check above returns early for this state, so the next call tries
      // again.
      manifest.trailer = { ...steam, state: 'pending', reason };
      log(`trailer capture failed for ${key}: ${reason}`);
    }
  }
}
