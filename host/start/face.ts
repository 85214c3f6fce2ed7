// Gives this launch its profile folder and Windows identity, and keeps each face to one process.

import { attempt } from '../../common/attempt.ts';
import { joinPath } from '../../platform/paths.ts';
import type { Platform } from '../../platform/platform.ts';
import { APP_USER_MODEL_ID, SETUP_APP_USER_MODEL_ID, SETUP_DATA_DIRNAME } from '../../setup/names.ts';

/** The Setup never touches the hub's data; each uninstall helper even runs apart from its own kind. */
const setupProfile = ({ app }: Platform, mode: string) =>
  joinPath(
    app.folders.temp,
    mode === 'uninstall-helper' ? `${SETUP_DATA_DIRNAME}-Helper-${app.pid}` : SETUP_DATA_DIRNAME,
  );

/** False when this face already runs: the lock belongs to the profile folder, so a Setup never meets the hub. */
export function takeFace(platform: Platform, mode: string): boolean {
  const { app, os } = platform;
  const isHub = mode === 'app';
  if (!isHub) attempt(() => app.setProfileDir(setupProfile(platform, mode)));
  if (os === 'windows') attempt(() => app.setIdentity(isHub ? APP_USER_MODEL_ID : SETUP_APP_USER_MODEL_ID));
  return mode === 'uninstall-helper' || app.takeInstanceLock();
}

/** A later launch has found us running: the user wants to see us. */
export function comeToFront({ windows }: Platform) {
  const [first] = windows.all();
  if (first?.isMinimized()) first.restore();
  first?.focus();
}
