// Events with several listeners; one that throws does not stop the others.

// biome-ignore lint/suspicious/noExplicitAny: events carry what their listeners take
type Listeners = { [Name in string]: (...payload: any[]) => void };

export function createEvents<Events extends { [Name in keyof Events]: Listeners[string] }>() {
  const listeners = new Map<keyof Events, Listeners[string][]>();
  return {
    on<Name extends keyof Events>(name: Name, listener: Events[Name]) {
      listeners.set(name, [...(listeners.get(name) ?? []), listener]);
    },
    emit<Name extends keyof Events>(name: Name, ...payload: Parameters<Events[Name]>) {
      for (const listener of listeners.get(name) ?? []) {
        try {
          listener(...payload);
        } catch (error) {
          console.error(error);
        }
      }
    },
  };
}
