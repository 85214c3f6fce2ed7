/*
 * Builds shortcut files in memory and checks which target parseLnkTarget reads out of them. Most
 * cases put a link header before raw text or a linkInfo block, which holds the paths; a few pass
 * bare bytes too short for a header. The first test leaves out the exists function, so no path
 * counts as being on the disk; the second passes one to choose between code pages.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { shortcutFile } from '../../../platform/standin/pc/shortcuts.ts';
import { parseLnkTarget } from './shortcut.ts';

const FOO = 'C:\\Apps\\Foo\\Foo.exe';
const HAS_ID_LIST = 1;
const HAS_LINK_INFO = 2;

/** A link header of 76 bytes with these flags, and whatever follows. */
const link = (flags: number, ...rest: (string | Buffer)[]) => {
  // The header is all zeros but for the flags. As latin1 each letter up to \xff becomes one byte,
  // so a case can write a size as text: '\x03\0' is a length of 3.
  const header = Buffer.alloc(76);
  header.writeUInt32LE(flags, 20);
  return Buffer.concat([header, ...rest.map(part => Buffer.from(part as string, 'latin1'))]);
};

/** LinkInfo with a one-byte path and, when given, a Unicode one. */
function linkInfo(path: string, unicodePath?: string): Buffer {
  const headerSize = unicodePath === undefined ? 28 : 36;
  const texts = [Buffer.from(`${path}\0`, 'latin1'), Buffer.from(unicodePath ? `${unicodePath}\0` : '', 'utf16le')];
  const header = Buffer.alloc(headerSize);
  const size = headerSize + texts.reduce((sum, text) => sum + text.length, 0);
  header.writeUInt32LE(size, 0);
  header.writeUInt32LE(headerSize, 4);
  header.writeUInt32LE(1, 8);
  header.writeUInt32LE(headerSize, 16);
  // The Unicode path follows the short one and its zero byte: after an empty short path it starts
  // at 36 + 0 + 1 = 37.
  if (unicodePath !== undefined) header.writeUInt32LE(headerSize + path.length + 1, 28);
  return Buffer.concat([header, ...texts]);
}

test('a shortcut names its target', () => {
  // In "LinkInfo beyond the end" the block states 28 + 20 = 48 bytes but is cut at 40. The text
  // left stops before ".exe", so the search through the whole file finds nothing either.
  const cases: Record<string, [bytes: Uint8Array, target: string]> = {
    'as the shell writes it': [shortcutFile({ target: FOO, args: '--x', workingFolder: 'C:\\' }), FOO],
    'one byte a letter': [link(HAS_LINK_INFO, linkInfo('C:\\Été\\Foo.exe')), 'C:\\Été\\Foo.exe'],
    'letters the short form lacks': [
      link(HAS_LINK_INFO, linkInfo('C:\\??\\Foo.exe', 'C:\\星旅\\Foo.exe')),
      'C:\\星旅\\Foo.exe',
    ],
    'an empty short form': [link(HAS_LINK_INFO, linkInfo('', FOO)), FOO],
    'a document': [link(HAS_LINK_INFO, linkInfo('C:\\Foo.pdf'), FOO), 'C:\\Foo.pdf'],
    'an ID list before it': [link(HAS_ID_LIST | HAS_LINK_INFO, '\x03\0abc', linkInfo(FOO)), FOO],
    'no LinkInfo: the longest path anywhere': [link(0, `x D:\\a.exe\0"${FOO}" --x\0E:\\b.exe`), FOO],
    'to the last ending': [link(0, 'C:\\a.exe\\b.EXE.old'), 'C:\\a.exe\\b.EXE'],
    'two bytes a letter': [link(0, Buffer.from(`\0${FOO}\0`, 'utf16le')), FOO],
    'a short file': [Buffer.from(`C:\\a.exe`), 'C:\\a.exe'],
    'no name before the ending': [Buffer.from('C:\\.exe'), ''],
    'LinkInfo beyond the end': [link(HAS_LINK_INFO, linkInfo(FOO).subarray(0, 40)), ''],
    'cut in the ID list': [link(HAS_ID_LIST), ''],
    'an ID list beyond the end': [link(HAS_ID_LIST | HAS_LINK_INFO, '\xff\xff', FOO), FOO],
    empty: [new Uint8Array(), ''],
  };
  for (const [name, [bytes, target]] of Object.entries(cases)) assert.equal(parseLnkTarget(bytes), target, name);
});

test('of the readings of a path in some code page, the one that exists is meant', () => {
  const bytes = link(HAS_LINK_INFO, linkInfo('D:\\\xc8\xe3\xf0\xfb\\Foo.exe'));
  // The UTF-8 bytes go in as latin1 letters, so linkInfo writes the same bytes out again.
  const inUtf8 = link(HAS_LINK_INFO, linkInfo(Buffer.from('D:\\Игры\\Foo.exe').toString('latin1')));
  const cases: [shortcut: Buffer, path: string][] = [
    [bytes, 'D:\\Игры\\Foo.exe'],
    [bytes, 'D:\\Èãðû\\Foo.exe'],
    [inUtf8, 'D:\\Игры\\Foo.exe'],
  ];
  for (const [shortcut, path] of cases)
    assert.equal(
      parseLnkTarget(shortcut, candidate => candidate === path),
      path,
    );
  // When no reading is known to exist, the cp1252 one stays.
  assert.equal(parseLnkTarget(bytes), 'D:\\Èãðû\\Foo.exe');
});
