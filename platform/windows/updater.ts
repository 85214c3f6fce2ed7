// The updater on Electron's own network stack.
import { app } from 'electron';
import { createUpdater } from '../node/updater.ts';

export const createElectronUpdater = () =>
  createUpdater({
    packaged: app.isPackaged,
    load: async () => new (await import('electron-updater/out/NsisUpdater.js')).NsisUpdater(),
  });
