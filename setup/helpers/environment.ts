// The environment of the programs that the Setup and the updater start.
import type { Environment } from '../../platform/platform.ts';

/** The portable runner names the Setup file in these; a child that saw them would take itself for the Setup. */
const PORTABLE_ENV_KEYS = ['PORTABLE_EXECUTABLE_FILE', 'PORTABLE_EXECUTABLE_DIR', 'PORTABLE_EXECUTABLE_APP_FILENAME'];

/** The updater's token is nobody else's business either. */
const LEFT_OUT = [...PORTABLE_ENV_KEYS, 'GH_TOKEN'];

export const sanitizedEnv = (env: Environment): Environment =>
  Object.fromEntries(Object.entries(env).filter(([name]) => !LEFT_OUT.includes(name.toUpperCase())));
