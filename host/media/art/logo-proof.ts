// Under a logo's name Steam sometimes serves an opaque banner. A logo counts once its bytes show transparency.
import { discardBody } from '../../../common/bodies.ts';
import { MIB } from '../../../common/units.ts';
import type { Fetch, Platform } from '../../../platform/platform.ts';
import { looksLikeHtmlDocument } from '../pictures.ts';
import { MEDIA_HEADERS, readBytes } from '../requests.ts';

export type LogoClass = 'logo' | 'notlogo' | 'unknown';

const TIMEOUT_MS = 15_000;
const MAX_LOGO_BYTES = 16 * MIB;
const PNG_SIGNATURE = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]);
/** Greyscale and truecolour, each with alpha. */
const ALPHA_COLOUR_TYPES = [4, 6];

function pngAlphaHeader(bytes: Buffer): 'notpng' | 'alpha' | 'opaque' {
  const chunkType = (at: number) => bytes.toString('latin1', at + 4, at + 8);
  // 33 bytes hold the 8-byte signature and a whole IHDR chunk (4 length, 4 type, 13 data, 4
  // checksum), so reading byte 25, the colour type, cannot run past the end.
  if (bytes.length < 33 || !PNG_SIGNATURE.equals(bytes.subarray(0, 8)) || chunkType(8) !== 'IHDR') return 'notpng';
  if (ALPHA_COLOUR_TYPES.includes(bytes.readUInt8(25))) return 'alpha';
  // A chunk takes 12 bytes besides its data, so IHDR at 8 leads to 8 + 12 + 13 = 33. PNG puts tRNS
  // before IDAT, so the walk may end there.
  for (let at = 8; at + 8 <= bytes.length; at += 12 + bytes.readUInt32BE(at)) {
    const type = chunkType(at);
    if (type === 'tRNS') return 'alpha';
    if (type === 'IDAT' || type === 'IEND') break;
  }
  return 'opaque';
}

function classOfPixels(pixels: Uint8Array): LogoClass {
  if (pixels.length < 4) return 'unknown';
  for (let alpha = 3; alpha < pixels.length; alpha += 4) if (pixels[alpha] !== 255) return 'logo';
  return 'notlogo';
}

export const createLogoProof = (fetch: Fetch, decodeImage: Platform['decodeImage']) =>
  async function logoClassOf(url: string): Promise<LogoClass> {
    try {
      const response = await fetch(url, { headers: MEDIA_HEADERS, timeoutMs: TIMEOUT_MS });
      // A missing length gives Number(null), which is 0 and passes, so the limit goes to readBytes
      // as well.
      if (!response.ok || Number(response.headers.get('content-length')) > MAX_LOGO_BYTES) {
        discardBody(response);
        return 'unknown';
      }
      const { bytes } = await readBytes(response, MAX_LOGO_BYTES);
      if (!bytes?.length || looksLikeHtmlDocument(bytes)) return 'unknown';
      if (pngAlphaHeader(bytes) !== 'alpha') return 'notlogo';
      // A file with an alpha channel may still be opaque everywhere.
      return decodeImage ? classOfPixels((await decodeImage(bytes)).pixels) : 'logo';
    } catch {
      // This must not be 'notlogo': the probes remember that verdict for seven days, and one
      // failed download or decode would hide a true logo that long.
      return 'unknown';
    }
  };
