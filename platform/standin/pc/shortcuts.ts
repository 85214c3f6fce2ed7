// Windows shortcut files (`.lnk`), byte for byte as the shell writes them.

export interface Shortcut {
  target: string;
  args?: string;
  workingFolder?: string;
}

const HAS_ID_LIST = 0x01;
const HAS_LINK_INFO = 0x02;
const HAS_WORKING_FOLDER = 0x10;
const HAS_ARGUMENTS = 0x20;
const IS_UNICODE = 0x80;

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

export function shortcutFile({ target, args = '', workingFolder = '' }: Shortcut): Uint8Array {
  const flags =
    HAS_ID_LIST | HAS_LINK_INFO | IS_UNICODE | (workingFolder ? HAS_WORKING_FOLDER : 0) | (args ? HAS_ARGUMENTS : 0);
  const header = Buffer.alloc(76);
  numbers(4, header.length).copy(header, 0);
  Buffer.from(SHELL_LINK, 'hex').copy(header, 4);
  numbers(4, flags, 0x20).copy(header, 20);
  numbers(4, 1).copy(header, 60);

  const computer = Buffer.concat([numbers(2, 20), Buffer.from([0x1f, 0x50]), Buffer.from(MY_COMPUTER, 'hex')]);
  const idList = Buffer.concat([numbers(2, computer.length + 2), computer, numbers(2, 0)]);

  const volume = Buffer.concat([numbers(4, 17, 3, 0x5eed_1234, 16), Buffer.from([0])]);
  const [path, suffix, widePath, wideSuffix] = [oneByte(target), oneByte(''), twoByte(target), twoByte('')];
  const headerSize = 36;
  const pathAt = headerSize + volume.length;
  const suffixAt = pathAt + path.length;
  const widePathAt = suffixAt + suffix.length;
  const wideSuffixAt = widePathAt + widePath.length;
  const size = wideSuffixAt + wideSuffix.length;
  const linkInfo = Buffer.concat([
    numbers(4, size, headerSize, 1, headerSize, pathAt, 0, suffixAt, widePathAt, wideSuffixAt),
    ...[volume, path, suffix, widePath, wideSuffix],
  ]);

  const texts = [workingFolder, args].filter(Boolean).map(counted);
  return Buffer.concat([header, idList, linkInfo, ...texts, numbers(4, 0)]);
}
