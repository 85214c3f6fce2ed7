// The hub's lasting helper: it tells what runs and which windows there are, and brings one of them to the front.
import type { HelperProcess } from '../../../platform.ts';
import type { PcParts } from '../parts.ts';
import type { PcProcess } from '../processes.ts';
import { type HelperStart, helper, say } from './helpers.ts';

type Answers = Record<string, (handle: number) => string | string[]>;

export function desktopHelper(
  { desktop, processes, registry, followLinks }: PcParts,
  script: string,
  start: HelperStart,
  /** Whether something holds it up by now. */
  isHindered: () => boolean,
): HelperProcess {
  /** It takes the keyboard and yet shows nothing. */
  const staysMinimised = (handle: number) =>
    !script.includes('PostMessage') &&
    desktop.list().some(window => window.handle === handle && window.minimised && window.ofAdmin);

  /** Only PowerShell's own list tells it as the program was started; the file itself is told for all. */
  const pathOf = ({ path, unreadable }: PcProcess) =>
    script.includes('$process.Path') && !unreadable && !/\\WindowsApps\\/i.test(path) ? path : followLinks(path);

  const answers: Answers = {
    front() {
      const front = desktop.front();
      return front ? `${front.handle} ${front.pid} ${front.width} ${front.height}` : '0 0 0 0';
    },

    raise(handle) {
      if (staysMinimised(handle)) return 'ok';
      if (!desktop.toFront(handle)) return 'gone';
      const front = desktop.front()?.handle ?? 0;
      return front === handle ? 'ok' : `fail:${front}`;
    },

    windows: () => [
      ...desktop.list().map(({ handle, pid, visible, minimised, title, width, height }) => {
        // Its rectangle is then that of a title bar.
        const isBar = minimised && !script.includes('GetWindowPlacement');
        const area = isBar ? 160 * 28 : width * height;
        return [handle, pid, Number(visible), Number(minimised), title.length, area].join(' ');
      }),
      // The system gives every program a hidden one of no size, the "Default IME".
      ...processes.list().map(({ pid }) => [pid * 4096 + 1, pid, 0, 0, 11, 0].join(' ')),
    ],

    /** Of this user's session. */
    processes: () => [
      '4\t\tSystem.exe',
      ...processes
        .list()
        .filter(({ ofOtherUser }) => !ofOtherUser)
        .map(process => [process.pid, pathOf(process), process.name].join('\t')),
    ],

    steam: () => String(Number(registry.get('HKCU\\Software\\Valve\\Steam', 'RunningAppID') ?? 0)),
  };

  const process = helper(start, line => {
    const [number, what = '', handle] = line.split(' ');
    // Nobody has to wait for an answer that never comes.
    if (isHindered()) process.stop();
    else say(start.handlers, `${number} ${[answers[what]?.(Number(handle)) ?? ''].flat().join('|')}`);
  });
  return process;
}
