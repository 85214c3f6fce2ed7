// Reads the Windows registry through `reg`, whose listings it turns into records.
import { MIB } from '../../../common/units.ts';
import type { Machine } from './machine.ts';

/** By name, which Windows does not tell apart by letter case. */
class RegValues extends Map<string, string> {
  override get(name: string) {
    return super.get(name.toLowerCase());
  }
  override has(name: string) {
    return super.has(name.toLowerCase());
  }
  override set(name: string, data: string) {
    return super.set(name.toLowerCase(), data);
  }
}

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

const runReg = ({ commands }: Machine, ...query: string[]) =>
  commands.run('reg.exe', ['query', ...query], { timeoutMs: 15_000, maxBytes: 4 * MIB });

/**
 * `reg` tells a missing key from one that it may not read only by a sentence in Windows' own language.
 * The keys above know, from the top one down.
 */
async function isMissing(machine: Machine, key: string): Promise<boolean> {
  const names = fullKey(key).split('\\');
  for (let depth = 2; depth < names.length; depth++) {
    const { ok, stdout } = await runReg(machine, names.slice(0, depth).join('\\'));
    if (!ok) return false;
    const next = names.slice(0, depth + 1).join('\\');
    if (!stdout.split(/\r?\n/).some(line => line.trim().toLowerCase() === next)) return true;
  }
  return false;
}

/** What `reg` prints of a key; "" when there is none. Any other failure is thrown, for half a listing misleads. */
async function regQuery(machine: Machine, key: string, ...options: string[]): Promise<string> {
  if (machine.os !== 'windows') return '';
  const { ok, stdout, stderr, error } = await runReg(machine, key, ...options);
  if (ok) return stdout;
  // It says something, or it was cut off or never started. Some versions say it on the wrong stream.
  const hasAnswered = /\S/.test(stderr || stdout);
  if (hasAnswered && (await isMissing(machine, key))) return '';
  throw new Error(error);
}

export function parseRegOutput(listing: string): RegKeyEntry[] {
  const entries: RegKeyEntry[] = [];
  let values: RegValues | undefined;
  for (const line of listing.split(/\r?\n/)) {
    if (line.trimStart().startsWith('HKEY_')) {
      values = new RegValues();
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
  return parseRegOutput(await regQuery(machine, key, '/s')).filter(entry => entry.key.toLowerCase() !== asked);
}

/** One value of a key; "" when it is missing. */
export async function regQueryValue(machine: Machine, key: string, name: string): Promise<string> {
  const [own] = parseRegOutput(await regQuery(machine, key));
  return own?.key.toLowerCase() === fullKey(key) ? (own.values.get(name) ?? '') : '';
}
