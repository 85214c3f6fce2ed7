// Long-lived helpers of the hub that live inside this process.
import type { HelperHandlers, HelperProcess } from '../../../platform.ts';
import type { Answer } from '../parts.ts';

/** What a helper prints arrives a moment later, as from a pipe. */
export const say = ({ onLine }: HelperHandlers, line: string) => void setImmediate(() => onLine?.(line));

export interface HelperStart {
  handlers: HelperHandlers;
  /** What PowerShell takes to start. */
  startMs: number;
}

/** Says when it is ready, and then reads what it was asked meanwhile. */
export function helper(
  { handlers, startMs }: HelperStart,
  onInput: (line: string) => void,
  onStop = () => {},
): HelperProcess {
  let open = true;
  let unread: string[] | null = [];
  function begin() {
    if (!open) return;
    const early = unread ?? [];
    unread = null;
    say(handlers, 'READY');
    early.forEach(onInput);
  }
  if (startMs) setTimeout(begin, startMs).unref();
  else begin();
  return {
    isOpen: () => open,
    writeLine(line) {
      if (!open) throw new Error('The helper is no longer running.');
      if (unread) unread.push(line);
      else onInput(line);
    },
    stop() {
      if (!open) return;
      open = false;
      onStop();
      setImmediate(() => handlers.onExit?.(0));
    },
  };
}

/** Ends before it is ready. Nobody has to wait for one that would hang. */
export function failingHelper({ onErrorText, onExit }: HelperHandlers, { code = 1, stderr }: Answer): HelperProcess {
  let open = true;
  setImmediate(() => {
    open = false;
    if (stderr) onErrorText?.(stderr);
    onExit?.(code);
  });
  return { isOpen: () => open, writeLine() {}, stop() {} };
}
