// Members of the bridge whose feature is still to come. A feature that lands takes its rows out of here.
import type { HostHandlers } from '../bridge/desktop.ts';

const error = 'This is not available yet.';
const later = () => ({ ok: false as const, error });

export const NOT_YET = {
  checkForUpdate: () => ({ available: false, version: null, error, needsToken: false }),
  downloadUpdate: later,
  uninstallApp: later,
  getReleaseNotes: () => ({ ...later(), version: '' }),
} satisfies Partial<HostHandlers>;
