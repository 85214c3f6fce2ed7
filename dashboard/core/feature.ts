// How the page's features ask each other for work.
// Each feature shows one door (`api.ts`). A call through it is guarded: a feature that is
// missing or fails never stops the one that asked; what failed reports itself in its own log.

// biome-ignore lint/suspicious/noExplicitAny: a door may hold any operation
type Operations = Record<string, (...args: any[]) => any>;

export type Asking<Door extends Operations> = {
  [Name in keyof Door]: (...args: Parameters<Door[Name]>) => ReturnType<Door[Name]> | undefined;
};

export function feature<Door extends Operations>() {
  const offered: Partial<Door> = {};

  const call = (name: string, args: unknown[]) => {
    try {
      const answer = offered[name]?.(...args);
      return answer instanceof Promise ? answer.catch(() => undefined) : answer;
    } catch {
      return undefined;
    }
  };

  return {
    /** Called by the feature's own modules as they start; several may add their part. */
    offer(operations: Partial<Door>) {
      Object.assign(offered, operations);
    },
    ask: new Proxy({} as Asking<Door>, {
      get:
        (_, name: string) =>
        (...args: unknown[]) =>
          call(name, args),
    }),
  };
}
