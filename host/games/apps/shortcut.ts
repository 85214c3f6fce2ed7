// Reads where a Windows shortcut (a Shell Link file) points, and with which arguments.
import iconv from 'iconv-lite';
import { expandEnvVars, isInFolder } from '../../../common/paths.ts';
import type { Environment } from '../../../platform/platform.ts';
import { itemListPath } from './shortcut-items.ts';

const HEADER_BYTES = 76;
const FLAGS_AT = 20;
const HAS_ID_LIST = 1;
const HAS_LINK_INFO = 2;
const HAS_ARGUMENTS = 0x20;
/** Description, relative path, working folder, arguments and icon: the texts follow in this order. */
const TEXT_FLAGS = [0x04, 0x08, 0x10, HAS_ARGUMENTS, 0x40];
const IS_UNICODE = 0x80;

/** The block that holds the target with its `%…%` names still in it, and the offsets within it. */
const VARIABLES_BLOCK = { signature: 0xa0000001, path: 8, unicodePath: 268, size: 788 };

/** Offsets within the LinkInfo structure, which describes the target's place. */
const LINK_INFO = { headerSize: 4, flags: 8, path: 16, unicodePath: 28 };
const SMALLEST_LINK_INFO = 28;
/** From this header size on, the path is there in Unicode as well. */
const UNICODE_HEADER = 36;
const HAS_LOCAL_PATH = 1;

/**
 * One of these wrote the short form: that of the Windows on which the shortcut was made, the western one first.
 * Windows can also be switched to UTF-8.
 */
const ENCODINGS = [
  ...[1252, 1251, 1250, 932, 936, 949, 950, 1253, 1254, 1255, 1256, 1257, 1258, 874].map(page => `cp${page}`),
  'utf8',
];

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
  return ENCODINGS.map(encoding => textAt(LINK_INFO.path, encoding)).find(exists) ?? path;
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

/** The parts of a file with a whole header. Those that lie beyond its end are empty. */
function partsOf(bytes: Uint8Array) {
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length);
  const numberAt = (at: number, size: 2 | 4) => (at + size <= file.length ? file.readUIntLE(at, size) : 0);
  const flags = numberAt(FLAGS_AT, 4);
  let at = HEADER_BYTES;
  function takeCounted(bytesEach: number) {
    const start = at + 2;
    at = start + numberAt(at, 2) * bytesEach;
    return file.subarray(start, at <= file.length ? at : start);
  }

  const itemList = flags & HAS_ID_LIST ? takeCounted(1) : Buffer.alloc(0);
  const linkInfoAt = flags & HAS_LINK_INFO ? at : null;
  if (linkInfoAt) at += numberAt(at, 4);
  let args = '';
  for (const flag of TEXT_FLAGS.filter(flag => flags & flag)) {
    const text = flags & IS_UNICODE ? decode(takeCounted(2), 'utf16le') : decode(takeCounted(1), 'cp1252');
    if (flag === HAS_ARGUMENTS) args = upToZero(text);
  }
  while (numberAt(at, 4) >= 8 && numberAt(at + 4, 4) !== VARIABLES_BLOCK.signature) at += numberAt(at, 4);
  const block = numberAt(at, 4) === VARIABLES_BLOCK.size ? file.subarray(at, at + VARIABLES_BLOCK.size) : null;
  const pathWithVariables = block
    ? upToZero(decode(block.subarray(VARIABLES_BLOCK.unicodePath), 'utf16le')) ||
      upToZero(decode(block.subarray(VARIABLES_BLOCK.path), 'cp1252'))
    : '';
  return { itemList, linkInfoAt, args, pathWithVariables };
}

const isPartOfWindows = (path: string, env: Environment) =>
  ['%windir%', '%systemroot%', env.SystemRoot || 'C:\\Windows'].some(folder => isInFolder(path, folder));

/** The target's path; "" when the file names none. Which of its readings is meant, the disk may tell. */
export function parseLnkTarget(bytes: Uint8Array, exists: Exists = () => false, env: Environment = {}): string {
  if (bytes.length >= HEADER_BYTES) {
    const { itemList, linkInfoAt, pathWithVariables } = partsOf(bytes);
    const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
    const target = linkInfoAt ? linkInfoPath(bytes, view, linkInfoAt, exists) : '';
    if (target) return target;
    const others = [expandEnvVars(pathWithVariables, env), itemListPath(itemList)];
    // Windows names its own tools this way, by the hundred.
    if (others.some(path => isPartOfWindows(path, env))) return '';
    const other = others.find(path => /^[a-z]:\\/i.test(path));
    if (other) return other;
  }
  return longestProgramPath(decode(bytes, 'cp1252')) || longestProgramPath(decode(bytes, 'utf16le'));
}

/** All arguments in one text; "" when there are none. */
export const parseLnkArguments = (bytes: Uint8Array, env: Environment) =>
  bytes.length >= HEADER_BYTES ? expandEnvVars(partsOf(bytes).args, env) : '';
