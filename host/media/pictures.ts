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
/** Drawing programs write a declaration, a comment and a long document type before the picture's root. */
const SVG_START = /^(?:\xEF\xBB\xBF)?(?:\s|<\?xml[^>]*>|<!--(?:(?!-->)[\s\S])*-->)*<(?:!doctype\s+)?svg[\s>]/i;

const startOf = (bytes: Uint8Array) => Buffer.from(bytes.subarray(0, SNIFF_BYTES)).toString('latin1');

/** Browsers recognise every other format by its bytes, but an SVG only by its type. */
export const pictureTypeOf = (ext: string, bytes: Uint8Array = new Uint8Array()) =>
  ART_EXTS[ext] ?? (SVG_START.test(startOf(bytes)) ? 'image/svg+xml' : UNKNOWN_TYPE);

/** Without a declared type the bytes decide. */
export function isImageContentType(declared: string): boolean {
  const type = declared.split(';')[0]?.trim().toLowerCase() ?? '';
  return !declared || type.startsWith('image/') || type === UNKNOWN_TYPE;
}

/** Bot walls and block pages answer 200 too. No raster format begins with "<"; SVG does, and passes. */
export function looksLikeHtmlDocument(bytes: Uint8Array): boolean {
  const start = startOf(bytes);
  return /^(?:\xEF\xBB\xBF)?\s*</.test(start) && !SVG_START.test(start);
}
