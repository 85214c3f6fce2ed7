// Prints the tests as Node's own reporter does, but what a file has logged only when one of its tests fails.
import { relative } from 'node:path';
import { Readable } from 'node:stream';
import { spec } from 'node:test/reporters';

/** One name for a test's source and for its bundle, whose name holds the source's path. */
const testOf = file =>
  relative('', file)
    .replace(/^.*[\\/]\d+-/, '')
    .replaceAll(/[\\/]/g, '-')
    .replace(/\.\w+$/, '');

async function* withoutNoise(events) {
  const logged = new Map();
  for await (const event of events) {
    const test = testOf(event.data.file ?? '');
    if (event.type === 'test:stdout' || event.type === 'test:stderr') {
      logged.set(test, [...(logged.get(test) ?? []), event]);
      continue;
    }
    if (event.type === 'test:fail') {
      yield* logged.get(test) ?? [];
      logged.delete(test);
    }
    yield event;
  }
}

export default async function* report(events) {
  yield* Readable.from(withoutNoise(events)).pipe(new spec());
}
