// The machine's own drives: fixed and removable ones, no network shares or discs.
import { MIB } from '../../../common/units.ts';
import { powerShellArgs } from '../../../platform/powershell.ts';
import type { Machine } from './machine.ts';

interface Drive {
  /** With its colon, upper case: "C:". */
  letter: string;
  label: string;
}

type DriveList = { ok: true; drives: Drive[] } | { ok: false; error: string };

const FROM_POWERSHELL =
  'Get-CimInstance Win32_LogicalDisk | Where-Object { $_.DriveType -eq 2 -or $_.DriveType -eq 3 } | ' +
  "ForEach-Object { $_.DeviceID + ',' + $_.VolumeName }";

const parseRows = (text: string, letterColumn: number): Drive[] =>
  text
    .split(/\r?\n/)
    .map(line => line.split(',').slice(letterColumn))
    .filter(([letter = '', label]) => /^[a-z]:$/i.test(letter.trim()) && label !== undefined)
    .map(([letter = '', label = '']) => ({ letter: letter.trim().toUpperCase(), label: label.trim() }))
    .map(({ letter, label }) => ({ letter, label: label || letter }));

/** Rows of "computer,letter,label" below a header. */
export const parseWmicCsv = (text: string) => parseRows(text, 1);

/** Rows of "letter,label". */
export const parsePsDriveList = (text: string) => parseRows(text, 0);

export async function listDrives({ os, commands }: Machine): Promise<DriveList> {
  if (os !== 'windows') return { ok: false, error: 'Drive listing is only available on Windows.' };
  const maxBytes = MIB;
  const query = ['logicaldisk', 'where', 'DriveType=2 or DriveType=3', 'get', 'Name,VolumeName', '/format:csv'];
  const quick = await commands.run('wmic.exe', query, { timeoutMs: 15_000, maxBytes });
  const drives = quick.ok ? parseWmicCsv(quick.stdout) : [];
  if (drives.length > 0) return { ok: true, drives };

  // Newer Windows comes without wmic.
  const slow = await commands.run('powershell.exe', powerShellArgs(FROM_POWERSHELL), { timeoutMs: 20_000, maxBytes });
  const found = slow.ok ? parsePsDriveList(slow.stdout) : [];
  return found.length > 0 ? { ok: true, drives: found } : { ok: false, error: 'Could not list drives.' };
}
