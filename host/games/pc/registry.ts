// Reads the Windows registry through `reg`, whose listings it turns into records.
import { MIB } from '../../../common/units.ts';
import type { Machine } from './machine.ts';

/** One key of a listing: its full path, and its values as texts, whatever their type. */
export interface RegKeyEntry {
  key: string;
  values: ReadonlyMap<string, string>;
}

/** Where installed programs register, the machine's own view first. */
export const UNINSTALL_KEYS = [
  'HKLM\\SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall',
  'HKLM\\SOFTWARE\\WOW6432Node\\Microsoft\\Windows\\CurrentVersion\\Uninstall',
  'HKCU\\SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall',
  'HKCU\\SOFTWARE\\WOW6432Node\\Microsoft\\Windows\\CurrentVersion\\Uninstall',
];

const HIVES: Record<string, string> = { HKLM: 'HKEY_LOCAL_MACHINE', HKCU: 'HKEY_CURRENT_USER' };

/** The key with everything below it, as `reg` prints it; "" after any failure, for half a listing misleads. */
async function regQuery({ os, commands }: Machine, key: string): Promise<string> {
  if (os !== 'windows') return '';
  const listing = await commands.run('reg.exe', ['query', key, '/s'], { timeoutMs: 15_000, maxBytes: 4 * MIB });
  return listing.ok ? listing.stdout : '';
}

export function parseRegOutput(listing: string): RegKeyEntry[] {
  const entries: RegKeyEntry[] = [];
  let values: Map<string, string> | undefined;
  for (const line of listing.split(/\r?\n/)) {
    if (line.trimStart().startsWith('HKEY_')) {
      values = new Map();
      entries.push({ key: line.trim(), values });
      continue;
    }
    const type = /\sREG_\w+(?=\s|$)/.exec(line);
    const name = line.slice(0, type?.index).trim();
    if (type && name && /^\s/.test(line)) values?.set(name, line.slice(type.index + type[0].length).trim());
  }
  return entries;
}

const fullKey = (key: string) => key.replace(/^[^\\]+/, hive => HIVES[hive.toUpperCase()] ?? hive).toLowerCase();

/** Where an installed program lies, "" when it does not say. Many installers write the folder in quotes. */
export const installLocation = ({ values }: RegKeyEntry) =>
  (values.get('InstallLocation') ?? '').replace(/^\s*"(.*)"\s*$/, '$1').trim();

/** Everything below a key. `reg` lists the key itself only when it has values of its own. */
export async function readSubkeys(machine: Machine, key: string): Promise<RegKeyEntry[]> {
  const asked = fullKey(key);
  return parseRegOutput(await regQuery(machine, key)).filter(entry => entry.key.toLowerCase() !== asked);
}

/** One REG_SZ value; "" when it is missing or cannot be read. */
export async function regQueryValue({ os, commands }: Machine, key: string, name: string): Promise<string> {
  if (os !== 'windows') return '';
  const { ok, stdout } = await commands.run('reg.exe', ['query', key, '/v', name], { timeoutMs: 3000 });
  return (ok && /\sREG_SZ[^\S\n]+(.*)/.exec(stdout)?.[1]?.trim()) || '';
}
