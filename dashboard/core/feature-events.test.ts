/*
 * Checks that a door answers undefined for operations that are missing or throw, and that one
 * failing listener does not keep an event from the rest. Both kinds of failure are looked up as
 * the newest line of the shared diagnostics log.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { diagLines } from './diag.ts';
import { announce, on } from './events.ts';
import { feature } from './feature.ts';

test('a missing or throwing feature never stops the one that asks', async () => {
  const door = feature<{ paint(name: string): string; fetch(): Promise<string>; absent(): void }>();
  assert.equal(door.ask.paint('early'), undefined);

  door.offer({
    paint: name => {
      if (name === 'broken') throw new Error('no canvas');
      return `painted ${name}`;
    },
  });
  // A second offer adds to the first: paint still answers afterwards.
  door.offer({ fetch: () => Promise.reject(new Error('notfound')) });
  assert.equal(door.ask.paint('art'), 'painted art');
  assert.equal(door.ask.paint('broken'), undefined);
  assert.equal(diagLines().at(-1), '[app] paint failed: no canvas');
  assert.equal(door.ask.absent(), undefined);

  door.ask.fetch(); // nobody waits: must not become an unhandled rejection
  // The asker who does wait still receives the rejection.
  await assert.rejects(async () => door.ask.fetch(), /notfound/);
});

test('a listener that throws is logged and the others still hear the news', () => {
  const heard: string[] = [];
  const closing = new AbortController();
  on('viewChanged', () => {
    throw new Error('no view');
  });
  on('viewChanged', view => heard.push(`first ${view}`), { signal: closing.signal });
  on('viewChanged', view => heard.push(`second ${view}`));

  announce('viewChanged', 'library');
  // The abort removes only the listener registered with this signal, so "first" hears one view and
  // "second" hears both.
  closing.abort();
  announce('viewChanged', 'home');
  assert.deepEqual(heard, ['first library', 'second library', 'second home']);
  assert.equal(diagLines().at(-1), '[app] viewChanged listener failed: no view');
});
