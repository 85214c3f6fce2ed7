// Fullscreen or a window, and the way out of the hub.
import { askHost, desktop, desktopCall, hasDesktop } from '../../core/desktop.ts';
import { ensureAudio } from '../../core/sound/sounds.ts';
import { toast } from '../../core/ui/toast.ts';
import { onClick, showOn } from './controls.ts';

/**
 * A class on the body holds the fullscreen state, and the switch is painted from it or from the
 * host. Toggling a class with a given value returns that value, so applyFullscreenMode both sets
 * the class and reports the state to syncFullscreenSwitch. Any host answer but true counts as
 * windowed. The window buttons pass their requests to the host.
 */
const isFullscreen = () => document.body.classList.contains('fullscreen-mode');

const markFullscreen = (isOn: boolean) => document.body.classList.toggle('fullscreen-mode', isOn);

const applyFullscreenMode = () => markFullscreen(desktopCall('isFullscreen') === true);

export const syncFullscreenSwitch = () => showOn('set-fullscreen-toggle', applyFullscreenMode());

/** The page follows at once; what the host then answers is the truth. */
function toggleFullscreen() {
  ensureAudio();
  const isOn = !isFullscreen();
  // The callback runs after the lines below, even if the host answers at once, so its reading has
  // the last word over the early guess.
  void askHost('setFullscreen', isOn).then(syncFullscreenSwitch);
  markFullscreen(isOn);
  showOn('set-fullscreen-toggle', isOn);
  toast(
    isOn
      ? 'Fullscreen on. The window buttons are hidden. Turn it off here any time to go back to a window.'
      : 'Windowed mode. The window buttons are back.',
  );
}

async function syncMaxIcon() {
  const button = document.getElementById('win-max');
  const isMaximized = await askHost('isMaximized');
  // Without a clear yes or no from the host, the button keeps its present icon and name.
  if (!button || typeof isMaximized !== 'boolean') return;
  const name = isMaximized ? 'Restore' : 'Maximize';
  button.querySelector('use')?.setAttribute('href', isMaximized ? '#icon-restore' : '#icon-maximize');
  button.title = name;
  button.setAttribute('aria-label', name);
}

function toggleMaximize() {
  if (desktop?.toggleMaximize) void askHost('toggleMaximize').then(syncMaxIcon);
  else setTimeout(syncMaxIcon, 150);
}

function quit() {
  // In a plain browser tab this is the window's own close, which the browser may ignore.
  if (desktop?.close) void askHost('close');
  else close();
}

export function startWindowMode() {
  document.documentElement.classList.toggle('has-desktop', hasDesktop);
  applyFullscreenMode();
  onClick('win-min', () => askHost('minimize'));
  onClick('win-max', toggleMaximize);
  onClick('win-close', quit);
  onClick('set-quit', quit);
  onClick('set-fullscreen-toggle', toggleFullscreen);
  void syncMaxIcon();
}
