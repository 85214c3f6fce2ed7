// What counts as a picture: by its address, its declared type and its first bytes.

const ART_EXTS: Record<string, string> = {
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
};

const UNKNOWN_TYPE = 'application/octet-stream';
const SNIFF_BYTES = 512;

export const pictureTypeOf = (ext: string) => ART_EXTS[ext] ?? UNKNOWN_TYPE;

/** Without a declared type the bytes decide. */
export function isImageContentType(declared: string): boolean {
  const type = declared.split(';')[0]?.trim().toLowerCase() ?? '';
  return !declared || type.startsWith('image/') || type === UNKNOWN_TYPE;
}

/** Bot walls and block pages answer 200 too. No raster format begins with "<"; SVG does, and passes. */
export function looksLikeHtmlDocument(bytes: Uint8Array): boolean {
  const start = Buffer.from(bytes.subarray(0, SNIFF_BYTES)).toString('latin1');
  return /^(?:\xEF\xBB\xBF)?\s*<(?!svg[\s>])/i.test(start);
}
