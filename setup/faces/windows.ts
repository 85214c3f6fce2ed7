// The two windows of the Setup. Each page draws its own edge and sees nothing but `setupApi`.
import { diagReason } from '../../common/words.ts';
import type { FaceParts } from './parts.ts';

const opener =
  (title: string, height: number, page: string) =>
  ({ platform, mainDiag, iconPath }: FaceParts) => {
    const window = platform.windows.open({
      title,
      width: 520,
      height,
      resizable: false,
      frame: false,
      transparent: true,
      backgroundColor: '#00000000',
      iconPath,
      pageApi: 'setupApi',
    });
    // Without its page the window is invisible, cannot be closed, and keeps every later Setup from opening.
    const giveUp = (reason: string) => {
      if (window.isDestroyed()) return;
      mainDiag('setup', `the window's page failed: ${reason}`);
      window.destroy();
    };
    window.on('crashed', () => giveUp('its process has ended'));
    window.loadFile(page).catch(error => giveUp(diagReason(error)));
    return window;
  };

export const createSetupWindow = opener('Zolvarin Setup', 700, 'app/setup.html');
export const showUninstallDoneWindow = opener('Zolvarin Uninstall', 640, 'app/uninstalled.html');
