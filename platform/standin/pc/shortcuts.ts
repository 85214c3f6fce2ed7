// Windows shortcut files (`.lnk`), byte for byte as the shell writes them.

export interface Shortcut {
  /** When it begins with `%…%`, it is kept in a block of its own and nowhere else. */
  target: string;
  args?: string;
  workingFolder?: string;
  /** Some installers leave out the plain path, so that only the item list leads to the target. */
  itemListOnly?: boolean;
}

const HAS_ID_LIST = 0x01;
const HAS_LINK_INFO = 0x02;
const HAS_WORKING_FOLDER = 0x10;
const HAS_ARGUMENTS = 0x20;
const IS_UNICODE = 0x80;
const HAS_VARIABLES = 0x200;

const SHELL_LINK = '0114020000000000c000000000000046';
const MY_COMPUTER = 'e04fd020ea3a6910a2d808002b30309d';

const numbers = (size: 2 | 4, ...values: number[]) => {
  const bytes = Buffer.alloc(size * values.length);
  values.forEach((value, index) => void bytes.writeUIntLE(value, index * size, size));
  return bytes;
};

/** What the system's one-byte code page lacks becomes a question mark there. */
const oneByte = (text: string) => Buffer.from(`${text.replace(/[^\0-\xff]/g, '?')}\0`, 'latin1');
const twoByte = (text: string) => Buffer.from(`${text}\0`, 'utf16le');
const counted = (text: string) => Buffer.concat([numbers(2, text.length), Buffer.from(text, 'utf16le')]);

const item = (...parts: Buffer[]) => {
  const body = Buffer.concat(parts);
  return Buffer.concat([numbers(2, body.length + 2), body]);
};

/** A file or folder: its short name first, its long one in a block behind it. */
function entryItem(name: string, isFolder: boolean) {
  const [, stem = '', ending = ''] = /^(.*?)(\.\w{1,3})?$/.exec(name) ?? [];
  const short = oneByte(
    /^\w{1,8}$/.test(stem) ? name : `${stem.replace(/\W/g, '').slice(0, 6)}~1${ending}`.toUpperCase(),
  );
  const start = Buffer.concat([
    numbers(2, isFolder ? 0x31 : 0x32),
    Buffer.alloc(10),
    short,
    Buffer.alloc(short.length % 2),
  ]);
  const head = [numbers(2, 9), numbers(4, 0xbeef0004, 0, 0), numbers(2, 46), Buffer.alloc(28)];
  return item(start, item(...head, twoByte(name), numbers(2, start.length + 2)));
}

function itemList(target: string) {
  const [drive, ...names] = target.split('\\');
  const items = Buffer.concat([
    item(Buffer.from(`1f50${MY_COMPUTER}`, 'hex')),
    item(Buffer.from(`/${drive}\\`.padEnd(23, '\0'), 'latin1')),
    ...names.map((name, at) => entryItem(name, at < names.length - 1)),
    numbers(2, 0),
  ]);
  return Buffer.concat([numbers(2, items.length), items]);
}

function linkInfo(target: string) {
  const volume = Buffer.concat([numbers(4, 17, 3, 0x5eed_1234, 16), Buffer.from([0])]);
  const [path, suffix, widePath, wideSuffix] = [oneByte(target), oneByte(''), twoByte(target), twoByte('')];
  const headerSize = 36;
  const pathAt = headerSize + volume.length;
  const suffixAt = pathAt + path.length;
  const widePathAt = suffixAt + suffix.length;
  const wideSuffixAt = widePathAt + widePath.length;
  const size = wideSuffixAt + wideSuffix.length;
  return Buffer.concat([
    numbers(4, size, headerSize, 1, headerSize, pathAt, 0, suffixAt, widePathAt, wideSuffixAt),
    ...[volume, path, suffix, widePath, wideSuffix],
  ]);
}

const variablesBlock = (target: string) =>
  Buffer.concat([
    numbers(4, 788, 0xa0000001),
    Buffer.concat([oneByte(target)], 260),
    Buffer.concat([twoByte(target)], 520),
  ]);

/** What a shortcut opens that names its target's plain path. */
export function readShortcut(file: Buffer): Shortcut {
  const flags = file.readUInt32LE(20);
  let at = 76;
  if (flags & HAS_ID_LIST) at += 2 + file.readUInt16LE(at);
  const widePath = at + file.readUInt32LE(at + 28);
  const [target = ''] = file.toString('utf16le', widePath).split('\0', 1);
  at += file.readUInt32LE(at);
  const textOf = (flag: number) => {
    if (!(flags & flag)) return '';
    const start = at + 2;
    at = start + 2 * file.readUInt16LE(at);
    return file.toString('utf16le', start, at);
  };
  return { target, workingFolder: textOf(HAS_WORKING_FOLDER), args: textOf(HAS_ARGUMENTS) };
}

export function shortcutFile({ target, args = '', workingFolder = '', itemListOnly }: Shortcut): Uint8Array {
  const hasVariables = /^%[^%]+%/.test(target);
  const parts = new Map<number, Buffer>();
  if (!hasVariables) parts.set(HAS_ID_LIST, itemList(target));
  if (!hasVariables && !itemListOnly) parts.set(HAS_LINK_INFO, linkInfo(target));
  if (workingFolder) parts.set(HAS_WORKING_FOLDER, counted(workingFolder));
  if (args) parts.set(HAS_ARGUMENTS, counted(args));
  if (hasVariables) parts.set(HAS_VARIABLES, variablesBlock(target));

  const flags = [...parts.keys()].reduce((all, flag) => all | flag, IS_UNICODE);
  const header = Buffer.alloc(76);
  numbers(4, header.length).copy(header, 0);
  Buffer.from(SHELL_LINK, 'hex').copy(header, 4);
  numbers(4, flags, 0x20).copy(header, 20);
  numbers(4, 1).copy(header, 60);
  return Buffer.concat([header, ...parts.values(), numbers(4, 0)]);
}
