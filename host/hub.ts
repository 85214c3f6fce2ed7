// The hub: its window and all it can do for the dashboard.
import type { HostHandlers } from '../bridge/desktop.ts';
import { messageOf } from '../common/words.ts';
import type { Platform } from '../platform/platform.ts';
import type { createUpdates } from '../setup/update/updates.ts';
import type { createDiagnostics } from './diagnostics/diagnostics.ts';
import { createLookups } from './games/apps/lookups.ts';
import { createLaunching } from './games/launch/launching.ts';
import { createRunning } from './games/running/start.ts';
import { createScanning } from './games/scanning.ts';
import { createMedia } from './media/media.ts';
import { createStorageHandOff } from './page/storage.ts';
import type { HostParts } from './parts.ts';
import { setupAdblock } from './relays/adblock.ts';
import { setupYouTubeEmbedReferer } from './relays/embed-referer.ts';
import { createWebRelays } from './relays/relays.ts';
import { createRoadmap } from './relays/roadmap.ts';
import { serveBridge } from './serve-bridge.ts';
import { createSteam } from './steam/steam.ts';
import { createWindowControls } from './window/controls.ts';
import { createMainWindow } from './window/main.ts';
import { createWindowMode } from './window/mode.ts';

interface HubParts {
  platform: Platform;
  diagnostics: ReturnType<typeof createDiagnostics>;
  updates: ReturnType<typeof createUpdates>;
}

export function createHub({ platform, diagnostics, updates }: HubParts) {
  const { app } = platform;
  const { mainDiag } = diagnostics;
  const windowMode = createWindowMode(platform);
  const storage = createStorageHandOff({ platform, mainDiag });
  const mainWindow = createMainWindow({ platform, mainDiag, windowMode, storage });
  const { getWindow, push } = mainWindow;
  const parts: HostParts = { platform, mainDiag, getWindow, push, pageHasUserStorage: storage.pageHasUserStorage };

  const steam = createSteam(parts);
  const media = createMedia(parts, steam.appdetails);
  const running = createRunning(parts);
  mainWindow.onMainWindow(running.watchMainWindow);
  app.on('beforeQuit', running.stopHelpers);

  // One line for each service: the members of the bridge it answers.
  const handlers: HostHandlers = {
    getVersion: () => app.version,
    ...updates.handlers,
    ...diagnostics.handlers,
    ...storage.handlers,
    ...createWindowControls(parts, windowMode),
    ...createScanning({ ...parts, fetchSteamAppTypes: steam.fetchSteamAppTypes }),
    ...createLookups(parts),
    ...createLaunching(parts),
    ...running.handlers,
    ...media.handlers,
    ...createWebRelays(parts),
    ...createRoadmap(parts),
    ...steam.handlers,
  };
  serveBridge({ platform, mainDiag, storage }, handlers);

  function openWindow() {
    mainWindow.open().catch(error => {
      console.error(`The window of Zolvarin could not be opened: ${messageOf(error)}`);
      app.quit();
    });
  }

  return {
    /** When the platform is ready. What the page meets at its first request stands before the window. */
    open() {
      media.takeOverSchemes();
      void setupYouTubeEmbedReferer(platform);
      openWindow();
      setupAdblock(platform);
      void steam.restoreSoon();
      mainDiag('app', `app started (version ${app.version}, channel ${updates.channel})`);
      app.on('activate', openWindow);
    },
  };
}
