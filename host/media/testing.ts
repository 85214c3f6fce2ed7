// The media services on real files and the pretend internet, with a clock that never makes a test wait.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { TestContext } from 'node:test';
import type { Clock, Fetch, SchemeAnswer } from '../../platform/platform.ts';
import { startInternet } from '../../platform/standin/internet/index.ts';
import { makeUpPlatform } from '../../tests/made-up-platform.ts';

export async function setUpMedia(test: TestContext) {
  const { platform, root } = makeUpPlatform(test);
  const internet = await startInternet();
  test.after(internet.close);
  const dir = join(root, 'data');
  mkdirSync(dir);
  let skippedMs = 0;
  const skip = (ms: number) => {
    skippedMs += ms;
  };
  const clock: Clock = { now: () => Date.now() + skippedMs, sleep: async ms => skip(ms) };
  const fetch: Fetch = internet.fetch;
  const { files, blockingFiles } = platform;
  return {
    platform: { ...platform, clock, app: { ...platform.app, profileDir: () => dir } },
    internet,
    skip,
    /** What the services' factories take. */
    options: { dir, files, blockingFiles, clock, fetch },
    /** The addresses asked for so far that contain the text. */
    asked: (part = '') => internet.visits.map(({ url }) => url.href).filter(url => url.includes(part)),
  };
}

export const bytesOf = async (answer: SchemeAnswer | null) =>
  Buffer.from(await new Response(answer?.body as ConstructorParameters<typeof Response>[0]).arrayBuffer());
