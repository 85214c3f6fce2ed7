// The windows on the desktop: which one is in front, which there are, and bringing one to the front.
import type { Platform } from '../../../platform/platform.ts';
import { powerShellArgs } from '../../../platform/powershell.ts';
import { nativeType, QUIET, STRICT, user32 } from './native.ts';
import type { WindowRow } from './planners.ts';
import type { StageLog } from './stage-log.ts';

export interface WindowTarget {
  /** The handle in decimal. */
  hwnd: string;
  /** 0 when unreadable. */
  pid: number;
}

export interface ForegroundSize {
  pid: number;
  w: number;
  h: number;
}

const GET_FOREGROUND = 'IntPtr GetForegroundWindow()';
const GET_OWNER = 'uint GetWindowThreadProcessId(IntPtr window, out uint pid)';
const GET_RECT = 'bool GetWindowRect(IntPtr window, out Rect rect)';
const IS_VISIBLE = 'bool IsWindowVisible(IntPtr window)';
const IS_MINIMISED = 'bool IsIconic(IntPtr window)';
const RECT = '\n  public struct Rect { public int Left, Top, Right, Bottom; }';

const FOREGROUND_SIZE = `${QUIET}${nativeType(
  'Win32Fg',
  `${RECT}${user32(GET_FOREGROUND, GET_OWNER, GET_RECT)}
  public static string Read() {
    IntPtr window = GetForegroundWindow();
    if (window == IntPtr.Zero) return "0 0 0";
    uint pid;
    GetWindowThreadProcessId(window, out pid);
    Rect rect;
    if (!GetWindowRect(window, out rect)) return pid + " 0 0";
    return pid + " " + (rect.Right - rect.Left) + " " + (rect.Bottom - rect.Top);
  }
`,
)}[Win32Fg]::Read()`;

const FOREGROUND_HANDLE = `${QUIET}${nativeType(
  'Win32FgH',
  `${user32(GET_FOREGROUND, GET_OWNER)}
  public static string Read() {
    IntPtr window = GetForegroundWindow();
    if (window == IntPtr.Zero) return "";
    uint pid;
    GetWindowThreadProcessId(window, out pid);
    return window.ToInt64() + " " + pid;
  }
`,
)}[Win32FgH]::Read()`;

// Windows refuses a plain request from a background process. A key press earns the right to
// change the foreground, and threads that share their input may hand it to each other.
const WIN32_FOREGROUND_TYPE = nativeType(
  'Win32FgAct',
  `${user32(
    GET_FOREGROUND,
    GET_OWNER,
    IS_VISIBLE,
    IS_MINIMISED,
    'bool IsWindow(IntPtr window)',
    'bool ShowWindow(IntPtr window, int how)',
    'bool BringWindowToTop(IntPtr window)',
    'bool SetForegroundWindow(IntPtr window)',
    'bool AttachThreadInput(uint thread, uint to, bool attach)',
    'void keybd_event(byte key, byte scan, uint flags, UIntPtr extra)',
  )}
  [DllImport("kernel32.dll")] static extern uint GetCurrentThreadId();
  const int Show = 5, Restore = 9;
  const byte Alt = 0x12;
  const uint KeyUp = 2;

  public static string Activate(long handle) {
    IntPtr window = new IntPtr(handle);
    if (!IsWindow(window)) return "gone";
    if (IsIconic(window)) ShowWindow(window, Restore);
    else if (!IsWindowVisible(window)) ShowWindow(window, Show);
    for (int attempt = 0; attempt < 2; attempt++) {
      Raise(window);
      for (int check = 0; check < 10; check++) {
        if (GetForegroundWindow() == window) return "ok";
        Thread.Sleep(50);
      }
    }
    return "fail:" + GetForegroundWindow().ToInt64();
  }

  static void Raise(IntPtr window) {
    keybd_event(Alt, 0, 0, UIntPtr.Zero);
    keybd_event(Alt, 0, KeyUp, UIntPtr.Zero);
    uint own = GetCurrentThreadId();
    uint front = ThreadOf(GetForegroundWindow());
    uint target = ThreadOf(window);
    bool withFront = front != 0 && front != own && AttachThreadInput(own, front, true);
    bool withTarget = target != 0 && target != own && target != front && AttachThreadInput(own, target, true);
    BringWindowToTop(window);
    SetForegroundWindow(window);
    if (withTarget) AttachThreadInput(own, target, false);
    if (withFront) AttachThreadInput(own, front, false);
  }

  static uint ThreadOf(IntPtr window) {
    uint pid;
    return window == IntPtr.Zero ? 0 : GetWindowThreadProcessId(window, out pid);
  }
`,
);

const WINDOW_LIST = `${QUIET}${nativeType(
  'Win32Enum',
  `${RECT}
  delegate bool Visit(IntPtr window, IntPtr unused);${user32(
    GET_OWNER,
    GET_RECT,
    IS_VISIBLE,
    IS_MINIMISED,
    'bool EnumWindows(Visit visit, IntPtr unused)',
    'int GetWindowTextLength(IntPtr window)',
  )}
  static readonly StringBuilder lines = new StringBuilder();

  static bool Add(IntPtr window, IntPtr unused) {
    uint pid;
    GetWindowThreadProcessId(window, out pid);
    Rect rect;
    long area = GetWindowRect(window, out rect) ? (long)(rect.Right - rect.Left) * (rect.Bottom - rect.Top) : 0;
    lines.Append(window.ToInt64()).Append(' ').Append(pid).Append(' ');
    lines.Append(IsWindowVisible(window) ? 1 : 0).Append(' ').Append(IsIconic(window) ? 1 : 0).Append(' ');
    lines.Append(GetWindowTextLength(window)).Append(' ').Append(area).Append("\\r\\n");
    return true;
  }

  public static string Dump() {
    lines.Clear();
    EnumWindows(Add, IntPtr.Zero);
    return lines.ToString();
  }
`,
)}[Console]::Out.Write([Win32Enum]::Dump())`;

const READ_TIMEOUT_MS = 4000;
// The first use on a busy PC compiles the type for several seconds.
const ACTIVATE_TIMEOUT_MS = 15_000;
const LIST_TIMEOUT_MS = 12_000;

const wholeNumber = (text: string | undefined) => Number.parseInt(text ?? '', 10) || 0;
const fieldsOf = (text: string) => text.trim().split(/\s+/).filter(Boolean);

export const parseWindowLines = (text: string): WindowRow[] =>
  text.split(/\r?\n/).flatMap(line => {
    const [hwnd = '0', pid, visible, iconic, title, area] = fieldsOf(line);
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

export interface DesktopWindows {
  /** Who owns the window in front, and how large it is. */
  foregroundWindowInfo(): Promise<ForegroundSize | null>;
  foregroundWindowHandle(): Promise<WindowTarget | null>;
  /** True only when the window was seen in front afterwards. */
  foregroundWindow(hwnd: number | string): Promise<boolean>;
  focusWindowHandle(target: WindowTarget | null): Promise<boolean>;
  enumerateWindows(): Promise<WindowRow[]>;
}

export function createDesktopWindows(
  { os, commands }: Pick<Platform, 'os' | 'commands'>,
  diagLog: StageLog,
): DesktopWindows {
  async function readFields(script: string) {
    if (os !== 'windows') return [];
    const { ok, stdout } = await commands.run('powershell', powerShellArgs(script), { timeoutMs: READ_TIMEOUT_MS });
    return ok ? fieldsOf(stdout) : [];
  }

  async function foregroundWindow(hwnd: number | string) {
    const handle = Math.trunc(Number(hwnd));
    if (!Number.isFinite(handle) || handle === 0 || os !== 'windows') return false;
    const script = `${STRICT}${WIN32_FOREGROUND_TYPE}[Win32FgAct]::Activate(${handle})`;
    const limits = { timeoutMs: ACTIVATE_TIMEOUT_MS, maxBytes: 1024 * 1024 };
    const { ok, stdout, stderr, error } = await commands.run('powershell', powerShellArgs(script), limits);
    if (!ok) {
      diagLog('foregroundWindow', handle, 'helper error:', error, 'stderr:', stderr.trim().slice(0, 300));
      return false;
    }
    const stage = stdout.trim();
    diagLog('foregroundWindow', handle, '->', stage);
    return stage === 'ok';
  }

  return {
    async foregroundWindowInfo() {
      const [pid, w, h] = (await readFields(FOREGROUND_SIZE)).map(wholeNumber);
      return pid ? { pid, w: w ?? 0, h: h ?? 0 } : null;
    },

    async foregroundWindowHandle() {
      const [hwnd = '0', pid] = await readFields(FOREGROUND_HANDLE);
      return hwnd === '0' ? null : { hwnd, pid: wholeNumber(pid) };
    },

    foregroundWindow,
    focusWindowHandle: async target => (target?.hwnd ? foregroundWindow(target.hwnd) : false),

    async enumerateWindows() {
      if (os !== 'windows') return [];
      const limits = { timeoutMs: LIST_TIMEOUT_MS, maxBytes: 4 * 1024 * 1024 };
      const { ok, stdout, error } = await commands.run('powershell', powerShellArgs(WINDOW_LIST), limits);
      if (!ok) diagLog('enumerateWindows helper error:', error);
      return parseWindowLines(stdout);
    },
  };
}
