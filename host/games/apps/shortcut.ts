// Reads where a Windows shortcut (a Shell Link file) points.
import iconv from 'iconv-lite';

const HEADER_BYTES = 76;
const FLAGS_AT = 20;
const HAS_ID_LIST = 1;
const HAS_LINK_INFO = 2;

/** Offsets within the LinkInfo structure, which describes the target's place. */
const LINK_INFO = { headerSize: 4, flags: 8, path: 16, unicodePath: 28 };
const SMALLEST_LINK_INFO = 28;
/** From this header size on, the path is there in Unicode as well. */
const UNICODE_HEADER = 36;
const HAS_LOCAL_PATH = 1;

/** One of these wrote the short form: that of the Windows on which the shortcut was made, the western one first. */
const CODE_PAGES = [1252, 1251, 1250, 932, 936, 949, 950, 1253, 1254, 1255, 1256, 1257, 1258, 874].map(
  page => `cp${page}`,
);

const decode = (bytes: Uint8Array, encoding: string) => iconv.decode(Buffer.from(bytes), encoding);

const upToZero = (text: string) => (text.split('\0', 1)[0] ?? '').trim();

/** Letters of some code page, or a "?" for one that it lacks. */
const isDoubtful = (path: string) => /[^ -~]|\?/.test(path);

type Exists = (path: string) => boolean;

function linkInfoPath(bytes: Uint8Array, view: DataView, start: number, exists: Exists): string {
  const size = start + 4 <= bytes.length ? view.getUint32(start, true) : 0;
  if (size < SMALLEST_LINK_INFO || start + size > bytes.length) return '';

  const textAt = (field: number, encoding: string) => {
    const offset = start + field + 4 <= bytes.length ? view.getUint32(start + field, true) : 0;
    return offset > 0 ? upToZero(decode(bytes.subarray(start + offset), encoding)) : '';
  };
  const isLocal = (view.getUint32(start + LINK_INFO.flags, true) & HAS_LOCAL_PATH) !== 0;
  const path = isLocal ? textAt(LINK_INFO.path, 'cp1252') : '';
  if (path && !isDoubtful(path)) return path;
  const hasUnicode = view.getUint32(start + LINK_INFO.headerSize, true) >= UNICODE_HEADER;
  const unicodePath = hasUnicode ? textAt(LINK_INFO.unicodePath, 'utf16le') : '';
  if (unicodePath || !path) return unicodePath;
  return CODE_PAGES.map(page => textAt(LINK_INFO.path, page)).find(exists) ?? path;
}

/** The longest "C:\….exe" anywhere in a text. */
function longestProgramPath(text: string): string {
  let longest = '';
  // Characters that no path holds part the text, so each part is searched once.
  for (const [part] of text.matchAll(/[^\0"<>|?]+/g)) {
    const start = part.search(/[a-z]:\\./is);
    const rest = start < 0 ? null : /^[\s\S]*\.exe/i.exec(part.slice(start + 4));
    const path = rest ? part.slice(start, start + 4) + rest[0] : '';
    if (path.length > longest.length) longest = path;
  }
  return longest;
}

/** The target's path; "" when the file names none. Which of its readings is meant, the disk may tell. */
export function parseLnkTarget(bytes: Uint8Array, exists: Exists = () => false): string {
  if (bytes.length >= HEADER_BYTES) {
    const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
    const flags = view.getUint32(FLAGS_AT, true);
    let linkInfo = HEADER_BYTES;
    if (flags & HAS_ID_LIST) {
      if (bytes.length < HEADER_BYTES + 2) return '';
      linkInfo += 2 + view.getUint16(HEADER_BYTES, true);
    }
    const target = flags & HAS_LINK_INFO ? linkInfoPath(bytes, view, linkInfo, exists) : '';
    if (target) return target;
  }
  return longestProgramPath(decode(bytes, 'cp1252')) || longestProgramPath(decode(bytes, 'utf16le'));
}
