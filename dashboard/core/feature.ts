// How the page's features ask each other for work.
// Each feature shows one door (`api.ts`). A call through it is guarded: a feature that is
// missing or throws never stops the one that asked, and the failure is logged.
import { diagErrText, playbackDiag } from './diag.ts';

// biome-ignore lint/suspicious/noExplicitAny: a door may hold any operation
export type Operations = Record<string, (...args: any[]) => any>;

type Asking<Door extends Operations> = {
  [Name in keyof Door]: (...args: Parameters<Door[Name]>) => ReturnType<Door[Name]> | undefined;
};

const unopened = new Set<string>();

/** The features that have a door and offered nothing. */
export const unopenedDoors = () => [...unopened].sort();

/** `rejecting` names the operations whose rejection is an answer for the caller, such as "notfound". */
export function feature<Door extends Operations>(door: string, rejecting: (keyof Door)[] = []) {
  const offered: Operations = {};
  unopened.add(door);

  function call(name: string, args: unknown[]) {
    const logFailure = (error: unknown) => playbackDiag('app', `${door}.${name} failed: ${diagErrText(error)}`);
    try {
      const answer = offered[name]?.(...args);
      if (answer instanceof Promise) answer.catch(error => rejecting.includes(name) || logFailure(error));
      return answer;
    } catch (error) {
      logFailure(error);
      return undefined;
    }
  }

  return {
    /** Called once, while the feature's modules load, so that every start finds the door open. */
    offer(operations: Door) {
      Object.assign(offered, operations);
      unopened.delete(door);
    },
    ask: new Proxy({} as Asking<Door>, {
      get:
        (_, name: string) =>
        (...args: unknown[]) =>
          call(name, args),
    }),
  };
}
