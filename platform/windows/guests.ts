// Guest views in Electron: outside pages inside ours, and the windows that they open above it.
import type { BrowserWindow, HandlerDetails, WebContents, WindowOpenHandlerResponse } from 'electron';
import { SHOP_PARTITION } from '../../bridge/host.ts';
import { placeGuestWindow } from '../guest-windows.ts';
import type { GuestViews } from '../platform.ts';
import { isWebLink, limitPermissions, openInSystem } from './outside-sites.ts';

/** None of the host's. */
const GUEST_POWERS = { nodeIntegration: false, contextIsolation: true, sandbox: true };

/** Answers how to close the windows that the guests have opened. */
export function guardGuests(owner: BrowserWindow, guests: GuestViews) {
  const windows = new Set<BrowserWindow>();

  function addWindow(window: BrowserWindow) {
    windows.add(window);
    guests.onWindow(true);
    const { webContents } = window;
    webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
    // Not before the key is up: held down, it would go on in the window below.
    webContents.on('before-input-event', (_, { type, key }) => {
      if (type === 'keyUp' && key === 'Escape') window.close();
    });
    window.once('closed', () => {
      windows.delete(window);
      guests.onWindow(windows.size > 0);
      // Windows may otherwise turn to another program.
      if (!owner.isDestroyed()) owner.focus();
    });
  }

  const windowOptions = () => ({
    ...placeGuestWindow(owner.getBounds()),
    parent: owner,
    autoHideMenuBar: true,
    // It would be lost behind the hub, or cover the top bar.
    minimizable: false,
    maximizable: false,
    fullscreenable: false,
    webPreferences: { ...GUEST_POWERS, partition: SHOP_PARTITION },
  });

  /**
   * Both the page and the frame in it that asks must be allowed to, and the user must have clicked in this shop before.
   * The engine no longer tells of the click itself: the link has used it up.
   */
  async function mayStart(guest: WebContents, link: string, frameUrl = guest.getURL()) {
    if (![guest.getURL(), frameUrl].every(url => guests.mayStartProgram(link, url))) return false;
    const isClicked = guest.mainFrame.executeJavaScript('navigator.userActivation.hasBeenActive');
    return isClicked.then(Boolean, () => false);
  }

  function answerWindow(guest: WebContents, details: HandlerDetails): WindowOpenHandlerResponse {
    const { url, disposition, features, postBody } = details;
    const isEmpty = !url || url === 'about:blank';
    if (!isEmpty && !isWebLink(url)) {
      void mayStart(guest, url).then(may => may && openInSystem(url));
      return { action: 'deny' };
    }
    // A link that was clicked with Shift is no dialog: it has no features.
    const isDialog = disposition === 'new-window' && features !== '';
    const wanted = { pageUrl: guest.getURL(), url, isDialog, hasForm: Boolean(postBody) };
    if (guests.mayOpenWindow(wanted)) return { action: 'allow', overrideBrowserWindowOptions: windowOptions() };
    if (!isEmpty) guests.onPopup(url);
    return { action: 'deny' };
  }

  owner.webContents.on('will-attach-webview', (_, preferences) => {
    delete preferences.preload;
    Object.assign(preferences, GUEST_POWERS);
  });
  owner.webContents.on('did-attach-webview', (_, guest) => {
    guest.setWindowOpenHandler(details => answerWindow(guest, details));
    guest.on('did-create-window', addWindow);
    limitPermissions(guest, () => false, mayStart);
  });

  return () => {
    for (const window of windows) window.close();
  };
}
