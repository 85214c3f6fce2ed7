// What the account card says for a status.
import type { SteamStatus } from '../../../bridge/steam.ts';

const SIGNED_IN = 'Signed in to Steam';
const CONNECTING = 'Connecting to Steam…';

const SIGNED_OUT_NOTES: Partial<Record<SteamStatus['state'], string>> = {
  'logging-in': CONNECTING,
  'session-expired':
    'Your saved Steam sign-in could not be restored. Log in again whenever you like. The hub signs in through the ' +
    'Steam website only, so it never signs you out of Friends and Chat in your Steam app.',
};

export const signedOutNote = (status: SteamStatus | null) => (status && SIGNED_OUT_NOTES[status.state]) ?? '';

export function profileLines(status: SteamStatus): [name: string, sub: string] {
  const name = status.personaName || status.cachedPersonaName;
  if (name) return [name, SIGNED_IN];
  if (status.personaState !== 'failed') return [CONNECTING, ''];
  return [SIGNED_IN, 'Your profile could not be loaded. Logging out and back in usually fixes this.'];
}

function profileNote({ personaFailure, personaSource, loggedIn }: SteamStatus) {
  if (personaFailure?.label) {
    return `profile: ${personaFailure.label}${personaFailure.source ? ` (source: ${personaFailure.source})` : ''}`;
  }
  if (!loggedIn || !personaSource) return '';
  return `profile loaded via the Steam ${personaSource === 'api-key' ? 'API' : 'website'}.`;
}

export function diagnosticsText(status: SteamStatus | null): string {
  if (!status) return '';
  const restoreLabel = status.state === 'session-expired' && status.restoreFailure?.label;
  return [restoreLabel && `sign-in restore: ${restoreLabel}`, profileNote(status)]
    .filter(Boolean)
    .map(note => `Diagnostics: ${note}`)
    .join(' ');
}
