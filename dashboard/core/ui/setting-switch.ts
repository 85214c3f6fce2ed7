// What a press on a switch in Settings does, whichever feature the switch belongs to.
import { settingsPanel } from '../../settings/api.ts';
import { sndFocus } from '../sound/sounds.ts';
import { type Settings, saveSettings, settings } from '../stores/settings.ts';
import { toast } from './toast.ts';

export type Flag = { [Name in keyof Settings]: Settings[Name] extends boolean ? Name : never }[keyof Settings];

/** `on` and `off` are the notices for the new state. */
export function flipSetting(field: Flag, { apply, on, off }: { apply?(isOn: boolean): void; on: string; off: string }) {
  settings[field] = !settings[field];
  saveSettings();
  settingsPanel.ask.syncSettingsUI();
  apply?.(settings[field]);
  toast(settings[field] ? on : off);
  sndFocus();
}
