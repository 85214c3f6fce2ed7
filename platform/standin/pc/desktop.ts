// The windows on the pretend PC's screen and which of them is in front.

interface PcWindow {
  /** What the system calls its handle. */
  handle: number;
  pid: number;
  title: string;
  width: number;
  height: number;
  visible: boolean;
  minimised: boolean;
  /** Its program runs as administrator, so the system drops most of what others ask of the window. */
  ofAdmin?: boolean;
  /** Shown without ever taking the keyboard. */
  neverInFront?: boolean;
}

interface PcWindowEvents {
  /** It came to the front, whoever asked for it. */
  raised?(): void;
  /** Another window took the front. */
  lowered?(): void;
  /** The system asks it to close. */
  closeAsked?(): void;
}

export type Desktop = ReturnType<typeof createDesktop>;

export function createDesktop() {
  /** Front first. */
  let order: { window: PcWindow; events: PcWindowEvents }[] = [];
  let lastInFront: (typeof order)[number] | undefined;
  const opened = new Map<number, number>();

  const entry = (handle: number) => order.find(({ window }) => window.handle === handle);
  const inFront = () => order.find(({ window }) => window.visible && !window.minimised && !window.neverInFront);

  function settle() {
    const now = inFront();
    if (now === lastInFront) return;
    const before = lastInFront;
    lastInFront = now;
    before?.events.lowered?.();
    now?.events.raised?.();
  }

  return {
    /** Front first. */
    list: (): readonly PcWindow[] => order.map(({ window }) => window),
    front: (): PcWindow | undefined => inFront()?.window,

    /** Opens behind all others. */
    open(window: Omit<PcWindow, 'handle'>, events: PcWindowEvents = {}): PcWindow {
      const count = opened.get(window.pid) ?? 0;
      opened.set(window.pid, count + 1);
      // Unlike any other on this PC, whichever process asks.
      const shown = { ...window, handle: window.pid * 4096 + 2 * (count + 1) };
      order.push({ window: shown, events });
      settle();
      return shown;
    },

    change(handle: number, fields: Partial<Pick<PcWindow, 'title' | 'width' | 'height' | 'visible' | 'minimised'>>) {
      Object.assign(entry(handle)?.window ?? {}, fields);
      settle();
    },

    /** Shows and restores it too; false when there is no such window. */
    toFront(handle: number): boolean {
      const found = entry(handle);
      if (!found) return false;
      Object.assign(found.window, { visible: true, minimised: false });
      order = [found, ...order.filter(other => other !== found)];
      settle();
      return true;
    },

    askToClose: (handle: number) => entry(handle)?.events.closeAsked?.(),

    close(handle: number) {
      order = order.filter(({ window }) => window.handle !== handle);
      settle();
    },
  };
}
