// What a press on a switch in Settings does, whichever feature the switch belongs to.
import { settingsPanel } from '../../settings/api.ts';
import { sndFocus } from '../sound/sounds.ts';
import { type Settings, saveSettings, settings } from '../stores/settings.ts';
import { toast } from './toast.ts';

export type Flag = { [Name in keyof Settings]: Settings[Name] extends boolean ? Name : never }[keyof Settings];

/** What every switch does first. Answers the new state. */
export function flipSetting(field: Flag): boolean {
  settings[field] = !settings[field];
  saveSettings();
  settingsPanel.ask.syncSettingsUI();
  return settings[field];
}

/** `on` and `off` are the notices for the new state. */
export function pressSwitch(field: Flag, { apply, on, off }: { apply?(isOn: boolean): void; on: string; off: string }) {
  const isOn = flipSetting(field);
  apply?.(isOn);
  toast(isOn ? on : off);
  sndFocus();
}
