/*
 * Checks the silence limit of `limitRequests` with a bare event emitter as the request and a
 * mocked clock, so a minute passes at once.
 */
import assert from 'node:assert/strict';
import { EventEmitter } from 'node:events';
import { test } from 'node:test';
import { type HttpExecutor, limitRequests } from './updater-requests.ts';

/** As Electron makes it: without a socket, and so without a time-out. */
function engineRequest() {
  const request = Object.assign(new EventEmitter(), { abort: () => void request.emit('abort') });
  return request;
}

test('a request that stays silent fails; one that the library left for its redirect does not', t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const executor: HttpExecutor = { createRequest: engineRequest };
  limitRequests(executor);
  const failures: string[] = [];
  const open = (name: string) =>
    executor.createRequest({}, () => {}).on('error', ({ message }) => failures.push(`${name}: ${message}`));
  open('silent');
  // `abort` emits the event that clears this request's timer, so the tick of 60,000 ms, exactly
  // the limit, can only reach the silent one.
  open('redirected').abort();
  t.mock.timers.tick(60_000);
  assert.deepEqual(failures, ['silent: The update server did not answer.']);
});
