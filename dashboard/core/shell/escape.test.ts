import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import { type OpenedPage, openPage } from '../../../tests/page.ts';

// Every feature is pretended: `open` holds what stands open, `log` what was asked to close.
const CODE = `
  import { pretend } from './dashboard/core/testing.ts';
  import { art } from './dashboard/art/api.ts';
  import { home } from './dashboard/home/api.ts';
  import { intake } from './dashboard/intake/api.ts';
  import { library } from './dashboard/library/api.ts';
  import { settingsPanel } from './dashboard/settings/api.ts';
  import { shop } from './dashboard/shop/api.ts';
  import { startEscape } from './dashboard/core/shell/escape.ts';

  const open = new Set();
  const log = [];
  const close = name => () => { log.push(name); open.delete(name); setWindow(name, false); };
  const setWindow = (id, isOpen) => document.getElementById(id)?.classList.toggle('open', isOpen);
  for (const id of ['setup-wizard', 'update-modal', 'dice-modal']) {
    document.body.append(Object.assign(document.createElement('div'), { id }));
  }
  pretend(home, { launchActive: () => open.has('launch') });
  pretend(shop, { shopMenuOpen: () => open.has('shop menu'), closeShopMenu: close('shop menu') });
  pretend(intake, { closeWizard: done => close('setup-wizard')() ?? log.push(done) });
  pretend(art, { editorOpen: () => open.has('editor'), closeEditor: close('editor') });
  pretend(library, {
    appEditorOpen: () => open.has('app editor'), closeAppEditor: close('app editor'),
    agOpen: () => open.has('add game'), closeAddGame: close('add game'),
    detailOpen: () => open.has('detail'), closeDetail: close('detail'),
  });
  pretend(settingsPanel, {
    settingsOpen: () => open.has('settings'), closeSettings: close('settings'),
    openSettings: () => log.push('settings opens'), closeUpdatePopup: close('update-modal'),
  });
  startEscape();

  window.pressWith = names => {
    log.length = 0;
    open.clear();
    for (const name of names) { open.add(name); setWindow(name, true); }
    for (let press = 0; press < names.length; press++) {
      document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
    }
    for (const name of names) setWindow(name, false);
    return log;
  };
`;

let opened: OpenedPage;

before(async () => {
  opened = await openPage({ code: CODE });
});

const press = (...names: string[]) =>
  opened.page.evaluate(open => (window as unknown as { pressWith(names: string[]): unknown[] }).pressWith(open), names);

test('Escape closes the one thing on top, then the next', async () => {
  assert.deepEqual(await press('detail', 'settings'), ['settings', 'detail']);
  assert.deepEqual(await press('detail', 'editor', 'update-modal'), ['update-modal', 'editor', 'detail']);
  assert.deepEqual(await press('shop menu', 'settings'), ['shop menu', 'settings']);
});

test('what was opened from the first-run wizard closes before it, and the wizard then counts as done', async () => {
  assert.deepEqual(await press('setup-wizard', 'app editor'), ['app editor', 'setup-wizard', true]);
  assert.deepEqual(await press('setup-wizard', 'add game'), ['add game', 'setup-wizard', true]);
});

test('a launch keeps its own Escape', async () => {
  assert.deepEqual(await press('launch'), []);
});
