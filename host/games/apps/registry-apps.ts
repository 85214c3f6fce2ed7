// Applications that Windows lists for uninstalling.
import type { AppRecord } from '../../../bridge/games.ts';
import type { RegistryAppDiagnostics } from '../../../bridge/scans.ts';
import { nameIdentity } from '../../../common/names.ts';
import { messageOf } from '../../../common/words.ts';
import { findAppExe } from '../pc/executables.ts';
import { folderAt, type Machine } from '../pc/machine.ts';
import { installLocation, type RegKeyEntry, readSubkeys, UNINSTALL_KEYS } from '../pc/registry.ts';
import { isGenericUtilityApp, isRegistryNonApp } from './filters.ts';
import { leaveOut } from './left-out.ts';

/**
 * Turns one uninstall entry into an application or counts it under the first reason that applies.
 * The order of the checks therefore decides the statistics: a hidden entry without a name counts
 * as systemComponent, not noName.
 */
function appFromRegEntry(machine: Machine, entry: RegKeyEntry, diagnostics: RegistryAppDiagnostics): AppRecord | null {
  const value = (name: string) => entry.values.get(name)?.trim() ?? '';
  // Returns null so that a check can count the entry and leave in one statement.
  const drop = (reason: keyof RegistryAppDiagnostics['filtered'], name = '') => {
    leaveOut(diagnostics, reason, name);
    return null;
  };

  const writtenName = value('DisplayName');
  if (['1', '0x1'].includes(value('SystemComponent').toLowerCase())) return drop('systemComponent', writtenName);
  if (!writtenName) return drop('noName');
  const installDir = installLocation(entry);
  if (!installDir) return drop('noDir', writtenName);
  // Only a suffix set off by a space goes: "Foo (64-bit)" becomes "Foo", while "Foo(64-bit)"
  // stays. The lookbehind lets a run of spaces match from its start only, which keeps long runs
  // cheap.
  const name = writtenName.replace(/(?<!\s)\s+\((?:64|32)-bit\)$/i, '').trim();
  if (isGenericUtilityApp(name)) return drop('generic', name);
  if (isRegistryNonApp(name)) return drop('runtime', name);
  const exe = findAppExe(folderAt(machine, installDir), name);
  if (!exe) return drop('noExe', name);

  // The id stands in the key's name, not in its values: "Steam App 1234" gives 1234.
  const steamAppid = /steam app (\d+)/i.exec(entry.key)?.[1];
  const app: AppRecord = { name, installDir, exe, source: 'registry-uninstall' };
  return steamAppid ? { ...app, steamAppid: Number(steamAppid) } : app;
}

export async function scanRegistryApps(
  machine: Machine,
): Promise<{ apps: AppRecord[]; diagnostics: RegistryAppDiagnostics }> {
  const diagnostics: RegistryAppDiagnostics = { keysChecked: [], entriesSeen: 0, filtered: {}, filteredNames: {} };
  if (machine.os !== 'windows') return { apps: [], diagnostics };

  const entries: RegKeyEntry[] = [];
  // Keys are read one after another, so their order settles which of two equal names is kept.
  for (const key of UNINSTALL_KEYS) {
    try {
      const found = await readSubkeys(machine, key);
      diagnostics.keysChecked.push({ key, entries: found.length });
      entries.push(...found);
    } catch (error) {
      // A key that cannot be read is noted with its error, and the remaining keys still count.
      diagnostics.keysChecked.push({ key, entries: 0, error: messageOf(error) });
    }
  }
  diagnostics.entriesSeen = entries.length;

  const apps = new Map<string, AppRecord>();
  for (const entry of entries) {
    const app = appFromRegEntry(machine, entry, diagnostics);
    if (!app) continue;
    const identity = nameIdentity(app.name);
    // The first entry of an identity wins. A name that leaves no identity, such as "!!!", is
    // counted as a duplicate too.
    if (!identity || apps.has(identity)) leaveOut(diagnostics, 'duplicate', app.name);
    else apps.set(identity, app);
  }
  return { apps: [...apps.values()], diagnostics };
}
