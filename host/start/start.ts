// The host's start. The order matters: the lock before anything is written, all handlers before any page.
import type { Platform } from '../../platform/platform.ts';
import { decideLaunch } from '../../setup/launch-mode.ts';
import { createUpdateSettings } from '../../setup/update/settings.ts';
import { createDiagnostics } from '../diagnostics/diagnostics.ts';
import { createHub } from '../hub.ts';
import { comeToFront, takeFace } from './face.ts';

export function startHost(platform: Platform) {
  const { app, web } = platform;
  web.declareScheme('pinasset');
  const diagnostics = createDiagnostics(platform);
  const { mainDiag } = diagnostics;

  const { mode } = decideLaunch(platform);
  const isHub = mode === 'app';
  if (!takeFace(platform, mode)) return app.quit();
  app.on('secondInstance', () => comeToFront(platform));

  if (isHub) diagnostics.loadInstallOutcomes();
  const updates = createUpdateSettings({ platform, mainDiag });
  if (isHub) updates.ensureUpdaterConfig();

  const hub = createHub({ platform, diagnostics, updates });
  app.removeDefaultMenu();
  app.on('ready', () => (isHub ? hub.open() : refuseSetup(platform)));
  app.on('allWindowsClosed', () => app.quit());
}

function refuseSetup({ app }: Platform) {
  console.error('The Setup of Zolvarin is not available yet.');
  app.quit();
}
