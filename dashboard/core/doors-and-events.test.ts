/*
 * Checks that faults stay where they arise: a feature's door absorbs missing and failing
 * operations, and events shield listeners from each other and gather calls in a batch. Listeners
 * and the diagnostics log are shared by the whole module, so the log is read from its end.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { diagLines } from './diag.ts';
import { announce, inBatch, on } from './events.ts';
import { feature, unopenedDoors } from './feature.ts';

test('a missing or throwing feature never stops the one that asks', async () => {
  type Door = { paint(name: string): string; fetch(): Promise<string>; save(): Promise<void> };
  // The list names operations whose rejection is the asker's to handle: fetch rejects below and
  // leaves no log line, while a failing save is logged.
  const door = feature<Door>('easel', ['fetch']);
  assert.equal(door.ask.paint('early'), undefined);
  assert.deepEqual(unopenedDoors(), ['easel']);

  const operations = {
    paint(name: string) {
      if (name === 'broken') throw new Error('no canvas');
      return `painted ${name}`;
    },
    fetch: () => Promise.reject(new Error('notfound')),
    save: () => Promise.reject(new Error('no disk')),
  };
  door.offer(operations);
  assert.deepEqual(unopenedDoors(), []);
  assert.equal(door.ask.paint('art'), 'painted art');
  assert.equal(door.ask.paint('broken'), undefined);

  void door.ask.save(); // nobody waits: must not become an unhandled rejection
  await assert.rejects(async () => door.ask.fetch(), /notfound/);
  assert.deepEqual(diagLines().slice(-2), ['[app] easel.paint failed: no canvas', '[app] easel.save failed: no disk']);
});

test('a listener that throws is logged and the others are still called', () => {
  const heard: string[] = [];
  const closing = new AbortController();
  // Registered first, so the calls to the later two prove that its error does not end the round.
  on('viewChanged', () => {
    throw new Error('no view');
  });
  on('viewChanged', view => heard.push(`first ${view}`), { signal: closing.signal });
  on('viewChanged', view => heard.push(`second ${view}`));

  announce('viewChanged', 'library');
  closing.abort();
  announce('viewChanged', 'home');
  assert.deepEqual(heard, ['first library', 'second library', 'second home']);
  assert.equal(diagLines().at(-1), '[app] viewChanged listener failed: no view');
});

test('a batch calls each listener once, at its end, also when it fails half-way', () => {
  let paints = 0;
  const paint = () => paints++;
  on('libraryChanged', paint);
  on('gameChanged', paint);
  const changes = () => {
    announce('gameChanged');
    // The inner batch joins the outer one and releases nothing at its own end. Three announcements
    // of two events hold a single call, because held calls are keyed by listener.
    inBatch(() => announce('libraryChanged'));
    announce('gameChanged');
    assert.equal(paints, 0);
    throw new Error('half-way');
  };
  assert.throws(() => inBatch(changes), /half-way/);
  // The held call ran although the changes threw, and the error still reached the caller. Outside
  // the batch, the next announcement calls paint at once.
  assert.equal(paints, 1);
  announce('gameChanged');
  assert.equal(paints, 2);
});
