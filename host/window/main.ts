// The hub's one window: frameless, showing the dashboard from the loopback server.

import { diagReason } from '../../common/words.ts';
import { joinPath } from '../../platform/paths.ts';
import type { Platform, ShellWindow } from '../../platform/platform.ts';
import { DASHBOARD_FILE } from '../page/server.ts';
import type { StorageHandOff } from '../page/storage.ts';
import { serveOnUsualPort } from '../page/usual-port.ts';
import type { HostParts } from '../parts.ts';
import type { WindowMode } from './mode.ts';
import { SHOP_RULES } from './shop-rules.ts';

/** A second crash within this time is no accident. */
const LASTING_CRASH_MS = 30_000;

/** An installed build keeps the picture unpacked: Windows cannot read it inside the archive. */
export function getIconPath({ app, blockingFiles }: Platform) {
  const unpacked = joinPath(app.resourcesDir, 'app.asar.unpacked', 'build', 'icon.png');
  return app.packaged && blockingFiles.exists(unpacked) ? unpacked : joinPath(app.appDir, 'build', 'icon.png');
}

interface MainWindowParts extends Pick<HostParts, 'platform' | 'mainDiag'> {
  windowMode: WindowMode;
  storage: StorageHandOff;
}

export function createMainWindow({ platform, mainDiag, windowMode, storage }: MainWindowParts) {
  const watchers: ((window: ShellWindow) => void)[] = [];
  let mainWindow: ShellWindow | null = null;

  const living = () => (mainWindow && !mainWindow.isDestroyed() ? mainWindow : null);

  const push: HostParts['push'] = (name, payload) => {
    const window = living();
    if (window) platform.bridge.push(window, name, payload);
  };

  function openWindow() {
    const window = platform.windows.open({
      title: 'Zolvarin',
      width: 1280,
      height: 800,
      minWidth: 1024,
      minHeight: 600,
      backgroundColor: '#0a0a0f',
      frame: false,
      iconPath: getIconPath(platform),
      fullscreen: windowMode.readFullscreenPref(),
      pageApi: 'desktop',
      guestViews: {
        ...SHOP_RULES,
        onPopup: url => push('onShopWebviewOpen', url),
        onWindow: isOpen => push('onShopWindow', isOpen),
      },
    });
    window.on('historyKey', direction => window.stepFocusedHistory(direction));
    window.on('loaded', url => console.log(`[brisvalegamehub] dashboard loaded from ${url}`));
    return window;
  }

  /** An empty window without a frame offers no way out. A page that crashes again and again ends the hub instead. */
  function reviver(load: () => void) {
    let lastCrashAt = Number.NEGATIVE_INFINITY;
    return () => {
      const isLasting = platform.clock.now() - lastCrashAt < LASTING_CRASH_MS;
      lastCrashAt = platform.clock.now();
      mainDiag('app', `the dashboard's process has ended unexpectedly${isLasting ? ' once more' : ''}`);
      if (isLasting) platform.app.quit();
      else load();
    };
  }

  async function loadDashboard(window: ShellWindow) {
    const server = await serveOnUsualPort(platform, storage.migrationDone());
    platform.app.on('beforeQuit', () => server?.server.close());
    if (window.isDestroyed()) return;
    if (server) storage.setOrigin(server.takenPort ? 'other port' : 'usual port', server.takenPort);
    else {
      storage.setOrigin('disk');
      console.warn(
        '[brisvalegamehub] local server failed to start, falling back to file:// (YouTube music will not play)',
      );
    }
    const load = () => {
      const loading = server ? window.loadUrl(`${server.baseUrl}/`) : window.loadFile(DASHBOARD_FILE);
      loading.catch(error => mainDiag('app', `dashboard failed to load: ${diagReason(error)}`));
    };
    window.on('crashed', reviver(load));
    load();
    // From here on the page may ask, and what it asks for concerns this window.
    mainWindow = window;
    for (const watch of watchers) watch(window);
  }

  return {
    async open() {
      const window = openWindow();
      // This window exists first: when the hidden one closes as the last of all, the hub ends.
      await storage.readOldStorage(window);
      if (!window.isDestroyed()) await loadDashboard(window);
    },
    /** The main window, else the focused one, else none. */
    getWindow: () => living() ?? platform.windows.focused(),
    push,
    /** Runs for every main window once its page begins to load. */
    onMainWindow: (watch: (window: ShellWindow) => void) => void watchers.push(watch),
  };
}
