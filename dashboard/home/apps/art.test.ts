/*
 * Runs the art queue inside a page against a pretend service and checks what it writes to the app
 * records. CODE puts a find function on the window: it replaces sgdbFetch, refills APPS, starts
 * the queue, waits one timer turn, and returns the searched titles with the records. The test
 * calls it three times in the same page, so the queue and its busy flag are shared between calls
 * and each must be awaited before the next. Fresh records for each call keep earlier results out.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../../tests/page.ts';
import type { AppEntry } from '../../core/stores/model.ts';

// SteamGridDB as it answers for each title; a text is why it cannot.
const CODE = `
  import { pretend } from './dashboard/core/testing.ts';
  import { art } from './dashboard/art/api.ts';
  import { APPS } from './dashboard/core/stores/library.ts';
  import { settings } from './dashboard/core/stores/settings.ts';
  import { queueAppArt } from './dashboard/home/apps/art.ts';

  const SERVICE = {
    Quill: { heroes: [{ id: 1, url: 'quill.jpg' }], logos: [{ id: 2, url: 'quill.png' }] },
    Bare: { heroes: 'notfound', logos: [{ id: 3, url: 'bare.png' }] },
    Slow: { heroes: 'timed out', logos: [{ id: 4, url: 'slow.png' }] },
    Far: 'net::ERR_INTERNET_DISCONNECTED',
    Locked: 'badkey',
    Unknown: null,
  };
  const titles = Object.keys(SERVICE);
  settings.sgdbKey = 'a-key';

  window.find = async (names, removed) => {
    const searched = [];
    const answer = data => {
      if (typeof data === 'string') throw new Error(data);
      return { success: true, data };
    };
    pretend(art, {
      async sgdbFetch(path) {
        const [, section, , id] = path.split(/[/?]/).map(decodeURIComponent);
        if (section !== 'search') return answer(SERVICE[titles[id - 1]][section]);
        searched.push(id);
        const known = SERVICE[id];
        if (id === removed) APPS.splice(APPS.findIndex(app => app.title === id), 1);
        return answer(typeof known === 'string' ? known : known ? [{ id: titles.indexOf(id) + 1, name: id }] : []);
      },
    });
    APPS.splice(0, APPS.length, ...names.map(title => ({ title })));
    queueAppArt();
    // The service answers at once, so the whole queue is worked off before the next task.
    await new Promise(resolve => setTimeout(resolve));
    return { searched, apps: APPS };
  };
`;

test('an app counts as searched for only when there was an answer', async () => {
  const { page, close } = await openPage({ code: CODE });
  // The app named by removed leaves APPS while its own search is being answered.
  const find = (names: string[], removed = '') =>
    page.evaluate(
      (...args) =>
        (window as unknown as { find(...args: unknown[]): Promise<{ searched: string[]; apps: AppEntry[] }> }).find(
          ...args,
        ),
      names,
      removed,
    );

  const { apps } = await find(['Quill', 'Bare', 'Slow', 'Far', 'Unknown']);
  // For Bare, "notfound" is an answer: it counts as no heroes, and the logo is kept. For Slow, the
  // time-out of the heroes discards the logo too, so the record stays untouched and can be asked
  // for again. Unknown had an empty result, which also settles it.
  assert.deepEqual(apps, [
    { title: 'Quill', sgdbArtTried: true, heroAuto: 'quill.jpg', logoAuto: 'quill.png' },
    { title: 'Bare', sgdbArtTried: true, logoAuto: 'bare.png' },
    { title: 'Slow' },
    { title: 'Far' },
    { title: 'Unknown', sgdbArtTried: true },
  ]);

  // A refused key is refused for all.
  const refused = await find(['Locked', 'Quill']);
  // The refused key empties the queue, so Quill is never searched and stays unmarked.
  assert.deepEqual(refused.searched, ['Locked']);
  assert.deepEqual(refused.apps, [{ title: 'Locked' }, { title: 'Quill' }]);

  // The picture stays with its app when the list moves up meanwhile.
  const moved = await find(['Unknown', 'Bare', 'Quill'], 'Unknown');
  // Removing Unknown moves Bare from place 1 to 0 during the run; a queue of places would have
  // mixed up the logos.
  assert.deepEqual(
    moved.apps.map(({ title, logoAuto }) => [title, logoAuto]),
    [
      ['Bare', 'bare.png'],
      ['Quill', 'quill.png'],
    ],
  );
  await close();
});
