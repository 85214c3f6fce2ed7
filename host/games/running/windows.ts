// The windows on the desktop: which one is in front, which there are, and bringing one to the front.
import type { WriteDiag } from '../../../common/diag.ts';
import { MIB } from '../../../common/units.ts';
import type { Platform } from '../../../platform/platform.ts';
import { powerShellArgs } from '../../../platform/powershell.ts';
import { createForeground } from './foreground.ts';
import { nativeType, QUIET, RECT, user32 } from './native.ts';
import type { WindowRow } from './planners.ts';
import type { StageLog } from './stage-log.ts';

const WINDOW_LIST = `${QUIET}${nativeType(
  'Win32Enum',
  `${RECT}
  struct Placement { public int Length, Flags, Shown, MinX, MinY, MaxX, MaxY; public Rect Restored; }
  delegate bool Visit(IntPtr window, IntPtr unused);${user32(
    'uint GetWindowThreadProcessId(IntPtr window, out uint pid)',
    'bool GetWindowRect(IntPtr window, out Rect rect)',
    'bool GetWindowPlacement(IntPtr window, ref Placement placement)',
    'bool IsWindowVisible(IntPtr window)',
    'bool IsIconic(IntPtr window)',
    'bool EnumWindows(Visit visit, IntPtr unused)',
    'int GetWindowTextLength(IntPtr window)',
  )}
  static readonly StringBuilder lines = new StringBuilder();

  /** That of a minimised window once it is restored: many games minimise themselves behind the hub. */
  static long Area(IntPtr window) {
    Rect rect;
    Placement placement = new Placement();
    placement.Length = Marshal.SizeOf(placement);
    if (IsIconic(window) && GetWindowPlacement(window, ref placement)) rect = placement.Restored;
    else if (!GetWindowRect(window, out rect)) return 0;
    return (long)(rect.Right - rect.Left) * (rect.Bottom - rect.Top);
  }

  static bool Add(IntPtr window, IntPtr unused) {
    uint pid;
    GetWindowThreadProcessId(window, out pid);
    lines.Append(window.ToInt64()).Append(' ').Append(pid).Append(' ');
    lines.Append(IsWindowVisible(window) ? 1 : 0).Append(' ').Append(IsIconic(window) ? 1 : 0).Append(' ');
    lines.Append(GetWindowTextLength(window)).Append(' ').Append(Area(window)).Append("\\r\\n");
    return true;
  }

  public static string Dump() {
    lines.Clear();
    EnumWindows(Add, IntPtr.Zero);
    return lines.ToString();
  }
`,
)}[Console]::Out.Write([Win32Enum]::Dump())`;

const LIST_TIMEOUT_MS = 12_000;

const wholeNumber = (text: string | undefined) => Number.parseInt(text ?? '', 10) || 0;

const parseWindowLines = (text: string): WindowRow[] =>
  text.split(/\r?\n/).flatMap(line => {
    const [hwnd = '0', pid, visible, iconic, title, area] = line.trim().split(/\s+/);
    if (area === undefined || hwnd === '0' || !wholeNumber(pid)) return [];
    return [
      {
        hwnd,
        pid: wholeNumber(pid),
        visible: visible === '1',
        iconic: iconic === '1',
        title: wholeNumber(title),
        area: wholeNumber(area),
      },
    ];
  });

export type DesktopWindows = ReturnType<typeof createDesktopWindows>;

export function createDesktopWindows(
  platform: Pick<Platform, 'os' | 'clock' | 'commands'>,
  diagLog: StageLog,
  mainDiag: WriteDiag,
) {
  return {
    ...createForeground(platform, diagLog, mainDiag),

    async enumerateWindows(): Promise<WindowRow[]> {
      if (platform.os !== 'windows') return [];
      const limits = { timeoutMs: LIST_TIMEOUT_MS, maxBytes: 4 * MIB };
      const { ok, stdout, error } = await platform.commands.run('powershell', powerShellArgs(WINDOW_LIST), limits);
      if (!ok) diagLog('enumerateWindows helper error:', error);
      return parseWindowLines(stdout);
    },
  };
}
