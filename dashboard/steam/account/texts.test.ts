import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SteamStatus } from '../../../bridge/steam.ts';
import { diagnosticsText, profileLines } from './texts.ts';

test('the card names the live persona, else the cached one, and does not wait for one that failed', () => {
  const cases: [Partial<SteamStatus>, string, RegExp][] = [
    [{ personaName: 'Live', cachedPersonaName: 'Old' }, 'Live', /^Signed in/],
    [{ cachedPersonaName: 'Old', personaState: 'failed' }, 'Old', /^Signed in/],
    [{ personaState: 'failed' }, 'Signed in to Steam', /could not be loaded/],
    [{ personaState: 'pending' }, 'Connecting to Steam…', /^$/],
  ];
  for (const [status, name, sub] of cases) {
    assert.equal(profileLines(status as SteamStatus)[0], name);
    assert.match(profileLines(status as SteamStatus)[1], sub);
  }
});

test('the diagnostics line tells of the restore and of the profile, never the error', () => {
  const restoreFailure = { class: '', label: 'Refused.' };
  const personaFailure = (source: string) => ({ class: '', label: 'Slow.', source });
  const cases: [Partial<SteamStatus>, string][] = [
    [{ state: 'logged-out', restoreFailure, personaSource: 'api-key', error: 'raw' }, ''],
    [
      { state: 'session-expired', restoreFailure, personaFailure: personaFailure('') },
      'Diagnostics: sign-in restore: Refused. Diagnostics: profile: Slow.',
    ],
    [{ personaFailure: personaFailure('community') }, 'Diagnostics: profile: Slow. (source: community)'],
    [{ loggedIn: true, personaSource: 'api-key' }, 'Diagnostics: profile loaded via the Steam API.'],
  ];
  for (const [status, text] of cases) assert.equal(diagnosticsText(status as SteamStatus), text);
});
