// How the page's features ask each other for work.
// Each feature shows one door (`api.ts`). A call through it is guarded: a feature that is
// missing or throws never stops the one that asked. A promise comes back as it is, so its
// rejection (a door says where one means something) is for whoever waits for it.
import { diagErrText, playbackDiag } from './diag.ts';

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
      if (answer instanceof Promise) answer.catch(() => {});
      return answer;
    } catch (error) {
      playbackDiag('app', `${name} failed: ${diagErrText(error)}`);
      return undefined;
    }
  };

  return {
    /** Called while the feature's modules load, so that every start finds the door open; several may add their part. */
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
