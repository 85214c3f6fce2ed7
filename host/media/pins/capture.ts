// Brings a pinned game's pictures and theme preview in line with what the page has decided.
// Each stands alone: a failure leaves only that one pending.
import type { ArtSlotName } from '../../../bridge/media.ts';
import { diagErrText } from '../../../common/diag.ts';
import { fieldsOf, textOf } from '../../../common/records.ts';
import { MIB } from '../../../common/units.ts';
import { extForUrl, hostOf } from '../../../common/urls.ts';
import type { GameFolder } from './folder.ts';
import { isComplete, type PinManifest, PREVIEW_FILE } from './manifest.ts';

const MAX_ART_BYTES = 32 * MIB;
const MAX_PREVIEW_BYTES = 16 * MIB;

/** One game's capture under way. The manifest is changed in place. */
export interface Capture {
  manifest: PinManifest;
  folder: GameFolder;
  download(url: string, cap: number): Promise<Buffer>;
  copyFromArtCache(url: string): Promise<Uint8Array | null>;
  log(message: string): void;
}

export async function captureArtSlot(capture: Capture, slot: ArtSlotName, wanted: unknown) {
  const { manifest, folder, download, copyFromArtCache, log } = capture;
  const { art, key } = manifest;
  const held = art[slot];
  const url = textOf(fieldsOf(wanted).url);
  if (!url || /^(data|blob):/i.test(url)) {
    folder.remove(held?.file);
    if (url) art[slot] = { url: '', state: /^data:/i.test(url) ? 'embedded' : 'unstorable' };
    else delete art[slot];
    return;
  }
  const isSame = held?.url === url;
  if (isSame && (held.state === 'unstorable' || (isComplete(held) && folder.sizeOf(held.file)))) return;

  try {
    const isSecondCopy = isSame && held.state === 'suspect';
    // The cache may hold the very bytes that could not be shown.
    const copy = isSecondCopy ? null : await copyFromArtCache(url).catch(() => null);
    const bytes = copy?.length && copy.length <= MAX_ART_BYTES ? copy : await download(url, MAX_ART_BYTES);
    const file = slot + extForUrl(url);
    await folder.write(file, bytes);
    if (held?.file !== file) folder.remove(held?.file);
    art[slot] = { url, file, size: bytes.length, state: 'complete', ...(isSecondCopy && { isSecondCopy }) };
  } catch (error) {
    art[slot] = { url, state: 'pending', reason: diagErrText(error) };
    log(`art ${slot} capture failed for ${key} (${hostOf(url)}): ${diagErrText(error)}`);
  }
}

export async function captureMusicSlot({ manifest, folder, download, log }: Capture, decision: unknown) {
  const held = manifest.music;
  const wanted = fieldsOf(decision);
  const [fingerprint, previewUrl] = [textOf(wanted.fingerprint), textOf(wanted.previewUrl)];
  if (wanted.kind !== 'preview' || !previewUrl) {
    folder.remove(held?.file);
    // A YouTube song cannot be downloaded.
    manifest.music =
      wanted.kind === 'yt' ? { kind: 'yt', id: textOf(wanted.id), fingerprint, state: 'decision' } : null;
    return;
  }
  if (isComplete(held) && held?.fingerprint === fingerprint && folder.sizeOf(held.file)) return;

  const names = { trackName: textOf(wanted.trackName), artistName: textOf(wanted.artistName) };
  const track = { kind: 'preview', ...names, previewUrl, fingerprint } as const;
  try {
    const bytes = await download(previewUrl, MAX_PREVIEW_BYTES);
    await folder.write(PREVIEW_FILE, bytes);
    manifest.music = { ...track, file: PREVIEW_FILE, size: bytes.length, state: 'complete' };
  } catch (error) {
    manifest.music = { ...track, state: 'pending', reason: diagErrText(error) };
    log(`preview capture failed for ${manifest.key}: ${diagErrText(error)}`);
  }
}
