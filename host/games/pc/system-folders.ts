// Where Windows keeps programs and their data; the usual place when the environment does not say.
import { joinPath } from '../../../platform/paths.ts';
import type { Environment } from '../../../platform/platform.ts';

export const programFiles = (env: Environment) => env.ProgramFiles || 'C:\\Program Files';

export const programFiles32 = (env: Environment) => env['ProgramFiles(x86)'] || 'C:\\Program Files (x86)';

export const programData = (env: Environment) => env.ProgramData || 'C:\\ProgramData';

/** Everyone's, then the user's own. */
export const startMenus = (env: Environment) =>
  [programData(env), env.APPDATA || []].flat().map(home => joinPath(home, 'Microsoft\\Windows\\Start Menu\\Programs'));
