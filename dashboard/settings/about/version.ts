// The version of the running app, as the host tells it.
import { desktopCall } from '../../core/desktop.ts';

/** "" without a host. */
export const appVersion = () => desktopCall('getVersion') || '';

export const versionLabel = (version = appVersion()) => (version ? `v${version}` : 'web preview');
