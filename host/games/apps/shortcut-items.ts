// Reads the path out of a shortcut's item list: the way to its target as Explorer walks it, one item a step.

const DRIVE = 0x20;
const FILE_OR_FOLDER = 0x30;
const KIND_MASK = 0x70;
const HAS_UNICODE_NAME = 0x04;
const SHORT_NAME_AT = 14;

/** The block in an item that holds the long name, and the field in it that says where. */
const NAMES_BLOCK = Buffer.from([0x04, 0x00, 0xef, 0xbe]);
const SIGNATURE_AT = 4;
const LONG_NAME_FIELD = 16;

const textFrom = (item: Buffer, start: number, encoding: 'latin1' | 'utf16le') =>
  item.subarray(start).toString(encoding).split('\0', 1)[0] ?? '';

/** The name at an item's start may be the short form, such as "PROGRA~1". */
function entryName(item: Buffer): string {
  const block = item.indexOf(NAMES_BLOCK, SHORT_NAME_AT) - SIGNATURE_AT;
  const hasBlock = block > 0 && block + LONG_NAME_FIELD + 2 <= item.length;
  const longName = hasBlock ? textFrom(item, block + item.readUInt16LE(block + LONG_NAME_FIELD), 'utf16le') : '';
  return longName || textFrom(item, SHORT_NAME_AT, (item[2] ?? 0) & HAS_UNICODE_NAME ? 'utf16le' : 'latin1');
}

/** "" unless the whole list is there and leads from a drive through folders: it may as well name a control panel. */
export function itemListPath(list: Buffer): string {
  const steps: string[] = [];
  for (let at = 0; at + 2 <= list.length; ) {
    const size = list.readUInt16LE(at);
    if (size === 0) return steps.length > 1 ? steps.join('\\') : '';
    const item = list.subarray(at, at + size);
    const kind = (item[2] ?? 0) & KIND_MASK;
    const drive = kind === DRIVE && /^[a-z]:/i.exec(textFrom(item, 3, 'latin1'))?.[0];
    if (drive) steps.push(drive);
    else if (steps.length && kind === FILE_OR_FOLDER) steps.push(entryName(item));
    else if (at > 0) return '';
    at += size;
  }
  return '';
}
