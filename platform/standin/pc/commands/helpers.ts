// Long-lived helpers of the hub that live inside this process.
import type { HelperHandlers, HelperProcess } from '../../../platform.ts';
import type { Desktop } from '../desktop.ts';

/** What a helper prints arrives a moment later, as from a pipe. */
export const say = ({ onLine }: HelperHandlers, line: string) => void setImmediate(() => onLine?.(line));

export function helper(handlers: HelperHandlers, onInput: (line: string) => void, onStop = () => {}): HelperProcess {
  let open = true;
  return {
    isOpen: () => open,
    writeLine(line) {
      if (!open) throw new Error('The helper is no longer running.');
      onInput(line);
    },
    stop() {
      if (!open) return;
      open = false;
      onStop();
      setImmediate(() => handlers.onExit?.(0));
    },
  };
}

/** Tells the window in front, or brings the one whose handle it is given there. */
export function foregroundHelper(desktop: Desktop, script: string, handlers: HelperHandlers): HelperProcess {
  /** It takes the keyboard and yet shows nothing. */
  const staysMinimised = (handle: number) =>
    !script.includes('PostMessage') &&
    desktop.list().some(window => window.handle === handle && window.minimised && window.ofAdmin);

  function answer(handle: number): string {
    if (staysMinimised(handle)) return 'ok';
    if (handle && !desktop.toFront(handle)) return 'gone';
    const front = desktop.front();
    if (handle) return front?.handle === handle ? 'ok' : `fail:${front?.handle ?? 0}`;
    return front ? `${front.handle} ${front.pid} ${front.width} ${front.height}` : '0 0 0 0';
  }
  say(handlers, 'READY');
  return helper(handlers, line => {
    const [number, handle] = line.split(' ');
    say(handlers, `${number} ${answer(Number(handle))}`);
  });
}
