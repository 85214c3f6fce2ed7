// The host of tests without a window: it only records what it is asked.
// Import it before the page's modules, which look for the host while they load.
const calls: [name: string, argument: unknown][] = [];

/** The host's answers by operation; without one it says `ok`. */
export const answers: Record<string, (...args: never[]) => unknown> = {};

/** What an operation was called with since the last look. */
export function takeCalls<Argument>(name: string): Argument[] {
  const taken = calls.filter(([called]) => called === name);
  calls.splice(0, calls.length, ...calls.filter(([called]) => called !== name));
  return taken.map(([, argument]) => argument as Argument);
}

const operation =
  (name: string) =>
  (...args: never[]) => {
    calls.push([name, args[0]]);
    return answers[name]?.(...args) ?? { ok: true };
  };

Object.assign(globalThis, { desktop: new Proxy({}, { get: (_, name: string) => operation(name) }) });
