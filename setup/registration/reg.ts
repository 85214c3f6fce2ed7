// Reads registry values of any type through `reg`, one run for all values of a key.
import type { Commands, RunResult } from '../../platform/platform.ts';

/** "" for a missing key, a missing value and an empty one alike. The names are plain words. */
const valuesIn =
  ({ ok, stdout }: RunResult) =>
  (name: string) =>
    new RegExp(`^[ \\t]+${name}[ \\t]+REG_\\w+[ \\t]+(.*)`, 'm').exec(ok ? stdout : '')?.[1]?.trim() ?? '';

export const readKeySync = (commands: Commands, key: string) => valuesIn(commands.runBlocking('reg', ['query', key]));

export const readKey = async (commands: Commands, key: string) => valuesIn(await commands.run('reg', ['query', key]));
