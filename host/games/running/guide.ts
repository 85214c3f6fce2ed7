// The controller's logo button switches between the hub and the app in front, while the setting is on.
//
// Three observers report presses: the dashboard while it has the focus, a hidden page that reads the
// controllers in the background, and a helper for Xbox controllers, whose button pages often don't see.

import { messageOf } from '../../../common/words.ts';
import type { ShellWindow } from '../../../platform/platform.ts';
import type { HostParts } from '../../parts.ts';
import type { WindowTarget } from './foreground.ts';
import { createHelper, SAY_READY } from './helper.ts';
import { createHomeFocusToggle } from './home-button.ts';
import { nativeType, QUIET, STRICT } from './native.ts';
import type { StageLog } from './stage-log.ts';
import type { DesktopWindows } from './windows.ts';

const TRACK_MS = 1000;

// The documented state call hides the logo button; the one at ordinal 100 reports it.
// Without the hub nobody reads the presses: the end of the input ends the process.
const GUIDE_SCRIPT = `${STRICT}${nativeType(
  'XInGuide',
  `
  [StructLayout(LayoutKind.Sequential)]
  public struct State {
    public uint Packet;
    public ushort Buttons;
    public byte LeftTrigger, RightTrigger;
    public short LeftX, LeftY, RightX, RightY;
    public uint Reserved;
  }
  [DllImport("xinput1_4.dll", EntryPoint = "#100")] static extern uint XInputGetStateEx(uint slot, out State state);

  public static bool IsDown() {
    State state;
    for (uint slot = 0; slot < 4; slot++) {
      if (XInputGetStateEx(slot, out state) == 0 && (state.Buttons & 0x0400) != 0) return true;
    }
    return false;
  }

  public static void EndWithInput() {
    Thread reader = new Thread(delegate() { Console.In.ReadToEnd(); Environment.Exit(0); });
    reader.IsBackground = true;
    reader.Start();
  }
`,
)}${SAY_READY}[XInGuide]::EndWithInput()
${QUIET}$wasDown = $false
while ($true) {
  $down = [XInGuide]::IsDown()
  if ($down -and -not $wasDown) {
    [Console]::Out.WriteLine('GUIDE')
    [Console]::Out.Flush()
  }
  $wasDown = $down
  Start-Sleep -Milliseconds 40
}`;

/** The window's native handle as a number; 0 when unreadable. */
export function hubWindowHandle(window: Pick<ShellWindow, 'nativeHandle'>): number {
  try {
    const bytes = window.nativeHandle();
    const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    if (bytes.byteLength >= 8) return Number(view.getBigInt64(0, true));
    return bytes.byteLength >= 4 ? view.getInt32(0, true) : 0;
  } catch {
    return 0;
  }
}

export function createGuideButton(
  { platform, mainDiag, getWindow }: Pick<HostParts, 'platform' | 'mainDiag' | 'getWindow'>,
  { foregroundWindowHandle, foregroundWindow, focusWindowHandle }: DesktopWindows,
  diagLog: StageLog,
) {
  const { os, app, clock, windows } = platform;
  let homeButtonEnabled = false;
  /** The last window of another program that was seen in front. */
  let lastExternalFg: WindowTarget | null = null;
  let fgTrackTimer: NodeJS.Timeout | undefined;
  let guidePollerWin: ShellWindow | null = null;

  async function foreignForeground() {
    const front = await foregroundWindowHandle();
    return front && front.pid !== app.pid ? front : null;
  }

  /** The window itself claims the focus also when Windows has refused it; it is believed only if the helper is silent. */
  async function isHubInFront() {
    const front = await foregroundWindowHandle();
    return front ? front.pid === app.pid : (getWindow()?.isFocused() ?? false);
  }

  async function focusHub() {
    const hub = getWindow();
    if (!hub || hub.isDestroyed()) return false;
    if (hub.isMinimized()) hub.restore();
    hub.show();
    hub.focus();
    // Windows may refuse that to a background process.
    return (await isHubInFront()) || foregroundWindow(hubWindowHandle(hub));
  }

  const homeFocusToggle = createHomeFocusToggle({
    isEnabled: () => homeButtonEnabled,
    hubFocused: isHubInFront,
    foreground: foreignForeground,
    focusHub,
    focusWindow: focusWindowHandle,
    previousExternal: () => lastExternalFg,
    now: () => clock.now(),
  });

  function guidePress() {
    homeFocusToggle.press().then(
      result => diagLog('guide press ->', result),
      error => diagLog('guide press threw:', messageOf(error)),
    );
  }

  const watcher = createHelper(platform, diagLog, mainDiag, {
    name: 'guide',
    script: GUIDE_SCRIPT,
    onLine(line) {
      if (line !== 'GUIDE') return;
      diagLog('guide press via XInput watcher');
      guidePress();
    },
  });

  /** A page reads the controllers only while it is shown, so this one is shown where nobody sees it. */
  function openGuidePoller() {
    const poller = windows.open({
      title: 'Zolvarin guide poller',
      width: 64,
      height: 64,
      x: -32_000,
      y: -32_000,
      frame: false,
      transparent: true,
      opacity: 0,
      resizable: false,
      focusable: false,
      skipTaskbar: true,
      show: false,
      neverThrottled: true,
      pageApi: 'guidePress',
    });
    poller.on('readyToShow', () => {
      if (!poller.isDestroyed()) poller.showUnfocused();
    });
    poller.loadFile('app/guide-poll.html').catch(error => diagLog('guide poller failed to load:', messageOf(error)));
    return poller;
  }

  function ensureGuidePoller() {
    if (guidePollerWin && !guidePollerWin.isDestroyed()) return;
    try {
      guidePollerWin = openGuidePoller();
    } catch (error) {
      diagLog('guide poller failed to open:', messageOf(error));
    }
  }

  function stopGuidePoller() {
    if (guidePollerWin && !guidePollerWin.isDestroyed()) guidePollerWin.destroy();
    guidePollerWin = null;
  }

  function startForegroundTracker() {
    fgTrackTimer ??= setInterval(async () => {
      const front = await foreignForeground();
      if (front && fgTrackTimer) lastExternalFg = front;
    }, TRACK_MS);
  }

  function stopForegroundTracker() {
    clearInterval(fgTrackTimer);
    fgTrackTimer = undefined;
    lastExternalFg = null;
  }

  function setHomeButtonEnabled({ enabled }: { enabled: boolean }) {
    homeButtonEnabled = Boolean(enabled);
    diagLog('home button', homeButtonEnabled ? 'enabled' : 'disabled');
    if (homeButtonEnabled) {
      ensureGuidePoller();
      if (os === 'windows') watcher.ensure();
      startForegroundTracker();
    } else {
      stopGuidePoller();
      watcher.stop();
      stopForegroundTracker();
      homeFocusToggle.forget();
    }
    return { ok: true as const, enabled: homeButtonEnabled };
  }

  return {
    handlers: { guidePress, setHomeButtonEnabled },
    stopGuidePoller,
    stopGuideHelper: watcher.stop,
    stopForegroundTracker,
  };
}
