import assert from 'node:assert/strict';
import { test } from 'node:test';
import { processorMs } from '../../../tests/processor-time.ts';
import { parseGamesPage } from '../library/games-page.ts';
import { extractSsrData, isLibraryLoginPage, stripTags, titleOf } from './pages.ts';

test('the sign-in page is known by its whole title', () => {
  const cases = {
    'Sign In': true,
    ' sign in\n': true,
    'Steam Community :: Design Intern :: Games': false,
    'Steam Community :: Sign In :: Games': false,
    '': false,
  };
  for (const [title, isLogin] of Object.entries(cases)) {
    assert.equal(isLibraryLoginPage(`<head><title class="a">${title}</title>`, {}), isLogin, title);
  }
});

test('text comes without tags, scripts and what a cut-off script leaves', () => {
  const cases = {
    '<b>A</b> &amp;<i\n>B</i>&nbsp;<STYLE>i {}</style >C': 'A & B C',
    'I <3 this': 'I <3 this',
    '<b>A</b> <script>if (a < b) more("': 'A',
  };
  for (const [html, text] of Object.entries(cases)) assert.equal(stripTags(html), text, html);
});

test('a page of one repeated piece takes no longer than any other', () => {
  const cases: [read: (page: string) => unknown, start: string, piece: string][] = [
    [stripTags, '', 'x<'],
    [stripTags, '', '<script'],
    [extractSsrData, '', '<script'],
    [extractSsrData, '<script', ' id="valve-ssr-data"'],
    [titleOf, '', '<title'],
    [parseGamesPage, 'rgGames = ["', '\\"'],
  ];
  for (const [read, start, piece] of cases) {
    const page = start + piece.repeat(300_000 / piece.length);
    const costMs = processorMs(() => read(page));
    assert.ok(costMs < 1000, `${read.name} took ${costMs} ms for ${piece}`);
  }
});
