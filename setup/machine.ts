// What the Setup engine needs of the machine. A whole `Platform` will do; the engine never opens a window.
import type { App, Platform } from '../platform/platform.ts';

export interface SetupMachine extends Pick<Platform, 'os' | 'env' | 'blockingFiles' | 'commands' | 'clock'> {
  app: Pick<App, 'exePath' | 'pid' | 'parentPid' | 'folders'>;
}

export const isoNow = ({ clock }: Pick<SetupMachine, 'clock'>) => new Date(clock.now()).toISOString();
