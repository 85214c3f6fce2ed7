// Every choice of the user that has no store of its own. Whoever changes a field calls `saveSettings`,
// repaints the Settings controls and applies its own effect.
import { clamp } from '../../../common/clamp.ts';
import { isRecord } from '../../../common/records.ts';
import { BUILD } from '../../../common/services.ts';
import { diagErrText, playbackDiag } from '../diag.ts';
import { announce } from '../events.ts';
import { isWeakMachine } from '../motion/tier.ts';
import { isBoolean, isNumber, isText } from './shapes.ts';
import { putAside, writeJson } from './storage.ts';

export const SET_KEY = 'zolvarin-settings-v1';

/** "" when the build brings no SteamGridDB key. */
export const DEFAULT_SGDB_KEY = BUILD.DEFAULT_SGDB_KEY;

/** In pixels. */
export const BG_BLUR_DEFAULT = isWeakMachine() ? 12 : 22;

/** In picker order; the first is the one without a theme attribute. */
export const AURORA_THEMES = [
  'brisvale',
  'white',
  'lightdazzle',
  'darkdazzle',
  'midnight',
  'pink',
  'sky',
  'crimson',
  'ruby',
  'emerald',
] as const;

export const SCREENSAVER_MINUTES = [5, 10, 15, 20, 30, 60];

interface Field<Value> {
  first: Value;
  /** The saved value as it is taken back; undefined leaves the first value in force. */
  take(saved: unknown): Value | undefined;
}

const flag = (first: boolean): Field<boolean> => ({ first, take: saved => (isBoolean(saved) ? saved : undefined) });

const text = (first = ''): Field<string> => ({ first, take: saved => (isText(saved) ? saved : undefined) });

const amount = (first: number, highest: number): Field<number> => ({
  first,
  take: saved => (isNumber(saved) ? clamp(saved, 0, highest) : undefined),
});

const oneOf = <Value>(first: Value, allowed: readonly Value[]): Field<Value> => ({
  first,
  take: saved => allowed.find(value => value === saved),
});

const texts = (): Field<string[]> => ({
  first: [],
  take: saved => (Array.isArray(saved) ? saved.filter(isText) : undefined),
});

const FIELDS = {
  uiVolume: amount(0.5, 1),
  musicVolume: amount(0.2, 1),
  volReset0218: flag(false),
  hoverMusic: flag(true),
  uiSounds: flag(true),
  musicMuted: flag(false),
  focusOnlyAudio: flag(false),
  diagnostics: flag(false),
  screensaver: flag(true),
  screensaverMinutes: oneOf(15, SCREENSAVER_MINUTES),
  padSupport: flag(true),
  padRumble: flag(false),
  padSnap: flag(false),
  idleSettle: flag(false),
  lowCpuUnfocused: flag(false),
  pauseAnimsUnfocused: flag(false),
  expReset052: flag(false),
  homeButton: flag(false),
  launchAnim: flag(true),
  auroraTheme: oneOf<(typeof AURORA_THEMES)[number]>('brisvale', AURORA_THEMES),
  /** "same" follows `auroraTheme`. */
  cardTheme: text('same'),
  bgBlur: amount(BG_BLUR_DEFAULT, 40),
  uiSound: text('coin'),
  flakeAmount: oneOf<'calm' | 'default' | 'flurry'>('default', ['calm', 'default', 'flurry']),
  bgMotion: flag(true),
  textSize: oneOf<'standard' | 'large'>('standard', ['standard', 'large']),
  glassStrength: amount(100, 100),
  sgdbKey: text(),
  sgdbKeySet: flag(false),
  steamKey: text(),
  steamProfile: text(),
  steamLastSync: text(),
  profileName: text(),
  profilePic: text(),
  importDrives: texts(),
  importAllDrives: flag(false),
  appImportDrives: texts(),
  appImportAllDrives: flag(false),
};

type Fields = typeof FIELDS;

export type Settings = { [Name in keyof Fields]: Fields[Name]['first'] };

/** The record that a saved one stands for; unknown fields are left behind. */
export function takeSettings(saved: unknown): Settings {
  const record = isRecord(saved) ? saved : {};
  return Object.fromEntries(
    Object.entries(FIELDS).map(([name, field]) => [name, field.take(record[name]) ?? field.first]),
  ) as Settings;
}

/** Any feature may assign its fields. */
export const settings: Settings = takeSettings(null);

/** For callers that tell the user themselves when it answers that there was no room. */
export const storeSettings = () =>
  writeJson(SET_KEY, settings, error => playbackDiag('settings', `settings save failed (${diagErrText(error)})`));

/** What could not be stored holds until the hub is closed, and the user is told. */
export function saveSettings() {
  if (!storeSettings()) announce('saveFailed');
}

/** Runs once, before any other page code reads a setting. */
export function loadSettings() {
  let saved: unknown = null;
  try {
    saved = JSON.parse(localStorage.getItem(SET_KEY) ?? 'null');
  } catch (error) {
    putAside(SET_KEY);
    playbackDiag(
      'settings',
      `saved settings could not be read (${diagErrText(error)}); the built-in defaults are in use`,
    );
  }
  Object.assign(settings, takeSettings(saved));
  if (!settings.sgdbKeySet && !settings.sgdbKey) settings.sgdbKey = DEFAULT_SGDB_KEY;

  // Older versions kept levels and controller switches that no longer suit; each is put back once.
  // A first start stores nothing: a settings key counts as a library that already lived here.
  const outdated = !settings.volReset0218 || !settings.expReset052;
  if (!settings.volReset0218) Object.assign(settings, { uiVolume: 0.5, musicVolume: 0.2, volReset0218: true });
  if (!settings.expReset052) Object.assign(settings, { padSnap: false, padRumble: false, expReset052: true });
  if (outdated && saved) storeSettings();
}
