// The window buttons, fullscreen and the window drag, as the dashboard's own title bar asks for them.
import type { HostHandlers } from '../../bridge/desktop.ts';
import type { WindowBounds } from '../../platform/platform.ts';
import type { HostParts } from '../parts.ts';
import type { WindowMode } from './mode.ts';

/**
 * The part of the host's handlers that this module answers; the names must match the bridge's
 * contract.
 */
type WindowHandlers = Pick<
  HostHandlers,
  | 'minimize'
  | 'toggleMaximize'
  | 'close'
  | 'isMaximized'
  | 'setFullscreen'
  | 'isFullscreen'
  | 'winDragStart'
  | 'winDragMove'
  | 'winDragEnd'
  | 'closeShopWindow'
>;

/** Where the pointer took hold and where the window stood then. A size read anew at each move would grow. */
interface Drag {
  startX: number;
  startY: number;
  from: WindowBounds;
}

export function createWindowControls(
  { platform, getWindow }: Pick<HostParts, 'platform' | 'getWindow'>,
  mode: WindowMode,
): WindowHandlers {
  // Null whenever no drag is held; `winDragMove` then does nothing.
  let drag: Drag | null = null;

  return {
    minimize: () => getWindow()?.minimize(),
    toggleMaximize() {
      const window = getWindow();
      if (window?.isMaximized()) window.restore();
      else window?.maximize();
    },
    close: () => getWindow()?.close(),
    isMaximized: () => getWindow()?.isMaximized() ?? false,

    setFullscreen(wanted) {
      const fullscreen = Boolean(wanted);
      // A failed save is only logged there, so the window below still changes.
      mode.writeFullscreenPref(fullscreen);
      getWindow()?.setFullscreen(fullscreen);
      return { ok: true, fullscreen };
    },
    // Without a window the saved choice answers, which is true when nothing readable is stored.
    isFullscreen: () => getWindow()?.isFullscreen() ?? mode.readFullscreenPref(),

    winDragStart({ x, y }) {
      const window = getWindow();
      // Dropped before the checks, so a refused start cannot leave an earlier hold for
      // `winDragMove` to follow.
      drag = null;
      if (!window || window.isFullscreen() || window.isMaximized()) return false;
      const cursor = platform.system.cursor();
      // Each coordinate falls back to the cursor by itself: x 200 with y NaN and the cursor at
      // 210, 230 starts at 200, 230.
      drag = {
        startX: Number.isFinite(x) ? x : cursor.x,
        startY: Number.isFinite(y) ? y : cursor.y,
        from: window.bounds(),
      };
      return true;
    },
    winDragMove() {
      if (!drag) return;
      const { startX, startY, from } = drag;
      const cursor = platform.system.cursor();
      // Counted from the start, not from the last move: a window at 100, 100 taken at 200, 230
      // stands at 140, 110 once the cursor is at 240, 240. Width and height stay those of the
      // start.
      getWindow()?.setBounds({ ...from, x: from.x + cursor.x - startX, y: from.y + cursor.y - startY });
    },
    winDragEnd() {
      drag = null;
    },
    closeShopWindow: () => getWindow()?.closeGuestWindows(),
  };
}
