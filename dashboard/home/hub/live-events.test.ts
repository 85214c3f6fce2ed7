import assert from 'node:assert/strict';
import { test } from 'node:test';
import { startInternet } from '../../../platform/standin/internet/index.ts';
import { fetchWarframeEvents, fmtTimeLeft, parseWarframeWorldState } from './live-events.ts';

test('the time left is told in its two largest parts', () => {
  const cases = {
    0: 'Ending now',
    59999: 'Under a minute left',
    60000: '1m left',
    10800000: '3h 0m left',
    90061000: '1d 1h left',
  };
  for (const [ms, text] of Object.entries(cases)) assert.equal(fmtTimeLeft(Number(ms)), text);
});

test('the feed gives events that have a name and an end', () => {
  const at = (ms: number) => ({ $date: { $numberLong: String(ms) } });
  const inGerman = { LanguageCode: 'de', Message: 'Sturm' };
  const inEnglish = { LanguageCode: 'en', Message: 'Storm' };
  const feed = {
    Events: [
      { Expiry: at(5000), Messages: [inGerman, inEnglish] },
      { Expiry: at(6000), Messages: [inGerman] },
      { Expiry: at(7000), Messages: [] },
      { Messages: [inEnglish] },
    ],
    Goals: [{ Expiry: at(8000), Description: 'Build the bridge' }],
  };
  assert.deepEqual(parseWarframeWorldState(JSON.stringify(feed)), [
    { name: 'Storm', kind: '', expiry: 5000 },
    { name: 'Sturm', kind: '', expiry: 6000 },
    { name: 'Build the bridge', kind: 'Community goal', expiry: 8000 },
  ]);
  assert.deepEqual(parseWarframeWorldState('{}'), []);
  for (const text of [null, 'null', '<html>']) assert.equal(parseWarframeWorldState(text), null);
});

test('the mirror is asked when the feed gives no event', async t => {
  const internet = await startInternet();
  t.after(internet.close);
  const realFetch = fetch;
  t.mock.method(globalThis, 'fetch', (url: string) => realFetch(`${internet.url}?u=${encodeURIComponent(url)}`));
  assert.deepEqual(
    (await fetchWarframeEvents()).map(({ name }) => name),
    ['Double resources in every mission', 'The travelling trader is here', 'Repair the orbital relay together'],
  );
  internet.offline = true;
  await assert.rejects(fetchWarframeEvents(), 'silence is not "no events"');
});
