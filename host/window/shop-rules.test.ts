/*
 * Checks both shop rules by calling them directly with page addresses, without a browser. The
 * first test crosses kinds of window with kinds of page, then covers the Steam checkout, where
 * even plain links may open. The second offers the same four program links to each shop and
 * compares which ones pass.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SHOP_RULES } from './shop-rules.ts';

/**
 * The plainest request: an ordinary link to another site, which nothing waits for.
 */
const [BANK, LINK] = ['https://bank.example/confirm', { isDialog: false, hasForm: false }];

test('a shop gets the windows that its payments and sign-ins wait for, and no other page gets any', () => {
  // `wanted` is spread last, so each case replaces only the fields it names.
  const opens = (pageUrl: string, wanted: object) =>
    SHOP_RULES.mayOpenWindow({ pageUrl, url: BANK, ...LINK, ...wanted });
  // Each of these alone makes a window one that the page waits for.
  const dialogs = [{ isDialog: true }, { hasForm: true }, { url: 'about:blank' }, { url: '' }];
  const pages = {
    'https://www.gog.com/checkout': true,
    'https://store.epicgames.com/': true,
    'https://login.live.com/': true,
    'http://www.gog.com/checkout': false,
    'https://gog.com.example/': false,
    'https://rust.fandom.com/wiki/Rust': false,
    '': false,
  };
  for (const [pageUrl, may] of Object.entries(pages)) {
    assert.deepEqual(
      dialogs.map(wanted => opens(pageUrl, wanted)),
      dialogs.map(() => may),
      pageUrl,
    );
    // Being a shop is not enough: with neither dialog, form nor blank address, the window is
    // refused.
    assert.equal(opens(pageUrl, LINK), false, `a link on ${pageUrl}`);
  }
  assert.ok(opens('https://checkout.steampowered.com/checkout/?purchasetype=self', LINK));
  assert.ok(opens('https://store.steampowered.com/checkout/', LINK));
  // The checkout path counts only right after the host, not inside a query.
  assert.equal(opens('https://store.steampowered.com/app/70/?from=/checkout/', LINK), false);
});

test('each shop may start its own program', () => {
  const started = (pageUrl: string) =>
    ['steam://install/70', 'com.epicgames.launcher://store', 'MS-Windows-Store://pdp/', 'msxbox://game/'].filter(link =>
      SHOP_RULES.mayStartProgram(link, pageUrl),
    );
  assert.deepEqual(started('https://store.steampowered.com/app/70/'), ['steam://install/70']);
  assert.deepEqual(started('https://steamcommunity.com/app/70'), ['steam://install/70']);
  assert.deepEqual(started('https://store.epicgames.com/p/ivo'), ['com.epicgames.launcher://store']);
  assert.deepEqual(started('https://www.xbox.com/games/ivo'), ['MS-Windows-Store://pdp/', 'msxbox://game/']);
  for (const pageUrl of ['https://www.gog.com/', 'https://rust.fandom.com/', 'http://store.steampowered.com/', ''])
    assert.deepEqual(started(pageUrl), [], pageUrl);
  // Without a colon, as in 'steam' and 'constructor', the scheme is empty and matches no entry.
  for (const link of ['file:///C:/', 'ms-settings:', 'javascript:alert(1)', 'steam', 'constructor'])
    assert.equal(SHOP_RULES.mayStartProgram(link, 'https://store.steampowered.com/'), false, link);
});
