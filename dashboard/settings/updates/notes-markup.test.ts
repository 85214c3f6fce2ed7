/*
 * Checks the release notes renderer for structure and for speed. The first test flattens the
 * returned nodes into a short text and compares that with the expected one; the second feeds it
 * long runs of unfinished or repeated markup and limits the processor time.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { processorMs } from '../../../tests/processor-time.ts';
import { type NotesNode, renderReleaseNotes } from './notes-markup.ts';

/**
 * Writes a list item holding "a" as li{a}, going down through the children. Only tags and text
 * appear, so a link's address would not be compared.
 */
const outline = (node: NotesNode): string =>
  typeof node === 'string' ? node : `${node.tag}{${node.children.map(outline).join('')}}`;

test('release notes become headings, lists and paragraphs; everything else stays text', () => {
  const cases: Record<string, string> = {
    '# One\r\n- a\r\n* b\r\n1) c\r\nplain': 'h3{One} ul{li{a}li{b}} ol{li{c}} p{plain}',
    '## Two\n### Three\n#### Four\n#tag': 'h3{Two} h4{Three} p{#### Four} p{#tag}',
    '1. a\n  - b\n\n- c\nfirst\nsecond': 'ol{li{a}} ul{li{b}} ul{li{c}} p{first} p{second}',
    '**Bold `code`** and `a` *b* _c_': 'p{strong{Bold code{code}} and code{a} *b* _c_}',
    '[**docs**](https://a.example/x) [run](javascript:go) ![shot](https://a.example/s.png)':
      'p{strong{docs} [run](javascript:go) ![shot](https://a.example/s.png)}',
    '<b>x</b> &amp;\n---': 'p{<b>x</b> &amp;} p{---}',
    ' \n\n': 'p{No notes for this version yet.}',
  };
  for (const [notes, expected] of Object.entries(cases)) {
    assert.equal(renderReleaseNotes(notes).map(outline).join(' '), expected);
  }
});

test('notes of one repeated piece do not hold the page up', () => {
  for (const piece of ['[', '[a](https:', '**a', '`', '# ']) {
    // "[a](https:" has 10 characters, so it makes 300,000 here. A parser that searched to the end
    // again from each bracket would take far too long on that.
    const costMs = processorMs(() => renderReleaseNotes(piece.repeat(30_000)));
    assert.ok(costMs < 1000, `${costMs} ms for ${piece}`);
  }
});
