// When the hub's process begins and ends.
import type { AppEvents } from '../../platform.ts';
import { createEvents } from '../events.ts';

interface LifetimeOptions {
  /** Brings the window shell up, or says in a sentence why it cannot. */
  start(): Promise<void>;
  /** Ends it in order. */
  end(): Promise<void>;
  /** The last step. */
  exit(code: number): void;
}

export function createLifetime({ start, end, exit }: LifetimeOptions) {
  const events = createEvents<AppEvents>();
  let ending: Promise<void> | undefined;

  async function finish(code: number) {
    events.emit('beforeQuit');
    await end();
    exit(code);
  }
  function quit(code = 0) {
    ending ??= finish(code);
  }

  // After the host's own start: it may still move the profile or find that another hub runs.
  setImmediate(() => {
    if (ending) return;
    start().then(
      () => ending ?? events.emit('ready'),
      (error: Error) => {
        console.error(error.message);
        quit(1);
      },
    );
  });

  return { on: events.on, emit: events.emit, quit, isEnding: () => ending !== undefined };
}
