import assert from 'node:assert/strict';
import { test } from 'node:test';
import { featuredFromCategories, parseStoreSearchHtml } from './steam-store.ts';

const row = (appid: string, discount: number, final: number, pictureOf = appid, more = '') =>
  `<a data-ds-appid="${appid}"><img srcset="x" src="https://img.example/apps/${pictureOf}/c.jpg?a&amp;b">
  <span class="title">Q&amp;A &#39;${appid}&#39;</span><div data-price-final="${final}" data-discount="${discount}">${more}</div></a>`;

test('sale rows: each discounted app once, with the price it had before', () => {
  const page = [
    row('1', 0, 500),
    row('2,3', 50, 500),
    row('4', 75, 1999),
    row('4', 10, 1),
    row('1', 33, 999, '77'),
    row('5', 100, 0),
    row('6', 100, 0, '6', '<div class="discount_original_price">$1,004.99</div>'),
  ].join('');
  const built = (appid: number) => `https://shared.steamstatic.com/store_item_assets/steam/apps/${appid}/header.jpg`;
  assert.deepEqual(
    parseStoreSearchHtml(page, { rowPictures: true }).map(({ name, initial, header }) => [name, initial, header]),
    [
      ["Q&A '4'", 7996, 'https://img.example/apps/4/c.jpg?a&b'],
      ["Q&A '1'", 1491, built(1)],
      ["Q&A '5'", 0, 'https://img.example/apps/5/c.jpg?a&b'],
      ["Q&A '6'", 100_499, 'https://img.example/apps/6/c.jpg?a&b'],
    ],
  );
  assert.equal(parseStoreSearchHtml(page)[0]?.header, built(4));
});

test('featured buckets are told by their kind, and by their place when they name none', () => {
  const [spot, deal] = ['cat_spotlight', 'cat_dailydeal'];
  const cases: [kinds: (string | undefined)[], spotlights: string, daily?: string][] = [
    [[spot, spot, spot, spot, spot, spot, deal, deal], '0 1 2 3 4', '6'],
    [[spot, deal, spot], '0 2', '1'],
    [Array(7).fill(undefined), '0 1 2 3 4', '5'],
    [[], ''],
  ];
  for (const [kinds, spotlights, daily] of cases) {
    const buckets = kinds.map((id, place) => ({ id, items: [{ id: place, url: `https://s.example/app/${place}/` }] }));
    const read = featuredFromCategories({ ...buckets, status: 1 });
    assert.equal(read.spotlights.map(({ appid }) => appid).join(' '), spotlights);
    assert.equal(read.daily?.appid, daily);
  }
});
