/*
 * Checks that what a page puts in localStorage reaches a later shell, whether the first one quits,
 * has its window closed beforehand or is killed. Both tests fill the storage of one shell, then
 * hand it to a helper that ends it and reads the text lengths back through a second shell on the
 * same folder.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { openShell } from './testing.ts';

type Shell = Awaited<ReturnType<typeof openShell>>;

const store = (shell: Shell, key: string, length: number) =>
  shell.window.runScript(`localStorage.setItem('${key}', 'x'.repeat(${length}))`);

/** Ends the shell, and answers how long each text is that the next one finds. */
async function foundAgain(shell: Shell) {
  await shell.close({ keep: true });
  // Storage belongs to an origin, and the port is part of it, so on another port the next page
  // would find nothing.
  const next = await openShell({ folder: shell.folder, port: shell.port });
  const found = await next.window.runScript(
    'Object.fromEntries(Object.entries(localStorage).map(([key, text]) => [key, text.length]))',
  );
  await next.close();
  return found;
}

test('everything stored survives a quit, also megabytes from its last moment', async () => {
  for (const closesWindow of [false, true]) {
    const shell = await openShell();
    await store(shell, 'covers', 4_000_000);
    await store(shell, 'games', 800);
    if (closesWindow) shell.window.close();
    assert.deepEqual(await foundAgain(shell), { covers: 4_000_000, games: 800 });
  }
});

test('what is two seconds old survives a kill', async () => {
  const shell = await openShell();
  // The time that passes is the subject here. Left to itself, Chromium waits longer after each write.
  for (const [key, length] of Object.entries({ covers: 1_000_000, games: 800 })) {
    await store(shell, key, length);
    await sleep(2000);
  }
  const session = await shell.platform.browser().target().createCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  // SIGKILL cannot be caught, so these processes get no last moment to write what they still hold.
  for (const { id, type } of processInfo) if (/browser|storage/i.test(type)) process.kill(id, 'SIGKILL');
  assert.deepEqual(await foundAgain(shell), { covers: 1_000_000, games: 800 });
});
