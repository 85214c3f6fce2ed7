// Ends the page's launch transition from outside: the page itself no longer sees any input
// once the started game has the screen.
import type { HostParts } from '../../parts.ts';
import type { DesktopWindows } from './windows.ts';

/** How long the hub may be away before the transition ends, whatever is in front. */
const LAUNCH_AWAY_FALLBACK_MS = 5000;
/** From this size on a foreign window is the game; launchers and anti-cheat tools show smaller ones first. */
export const LAUNCH_BIG_MIN_W = 1024;
export const LAUNCH_BIG_MIN_H = 640;
const POLL_MS = 600;

export function createLaunchOverlay(
  { platform: { os, app, clock, system }, push }: Pick<HostParts, 'platform' | 'push'>,
  { foregroundWindowInfo }: Pick<DesktopWindows, 'foregroundWindowInfo'>,
) {
  let launchOverlayArmed = false;
  let launchForegroundTimer: NodeJS.Timeout | undefined;
  /** When the hub was first seen away from the foreground; 0 while it is not away. */
  let launchAwaySince = 0;
  let releaseEscape = () => {};

  const sendLaunchDismiss = (reason: 'esc' | 'focus') => push('onLaunchOverlayDismiss', { reason });

  async function lookAtForeground() {
    const front = await foregroundWindowInfo();
    if (!launchOverlayArmed || !front) return;
    if (front.pid === app.pid) {
      launchAwaySince = 0;
      return;
    }
    noteLaunchAway();
    const isGame = front.w >= LAUNCH_BIG_MIN_W && front.h >= LAUNCH_BIG_MIN_H;
    if (isGame || clock.now() - launchAwaySince >= LAUNCH_AWAY_FALLBACK_MS) sendLaunchDismiss('focus');
  }

  function armLaunchOverlay() {
    if (launchOverlayArmed) return;
    launchOverlayArmed = true;
    launchAwaySince = 0;
    releaseEscape = system.holdKey('Escape', () => sendLaunchDismiss('esc')).release;
    if (os === 'windows') launchForegroundTimer = setInterval(lookAtForeground, POLL_MS);
  }

  /** Gives Escape back; safe at any time. */
  function disarmLaunchOverlay() {
    if (!launchOverlayArmed) return;
    launchOverlayArmed = false;
    launchAwaySince = 0;
    releaseEscape();
    clearInterval(launchForegroundTimer);
  }

  function noteLaunchAway() {
    if (launchOverlayArmed && !launchAwaySince) launchAwaySince = clock.now();
  }

  return {
    handlers: {
      launchOverlayOpen() {
        armLaunchOverlay();
        return { ok: true as const };
      },
      launchOverlayClose() {
        disarmLaunchOverlay();
        return { ok: true as const };
      },
    },
    disarmLaunchOverlay,
    noteLaunchAway,
    noteLaunchBack() {
      launchAwaySince = 0;
    },
  };
}
