// News for several listeners; one that fails never keeps it from the others.

// biome-ignore lint/suspicious/noExplicitAny: events carry what their listeners take
type Listeners = { [Name in string]: (...news: any[]) => void };

export function createEvents<Events extends { [Name in keyof Events]: Listeners[string] }>() {
  const listeners = new Map<keyof Events, Listeners[string][]>();
  return {
    on<Name extends keyof Events>(name: Name, listener: Events[Name]) {
      listeners.set(name, [...(listeners.get(name) ?? []), listener]);
    },
    emit<Name extends keyof Events>(name: Name, ...news: Parameters<Events[Name]>) {
      for (const listener of listeners.get(name) ?? []) {
        try {
          listener(...news);
        } catch (error) {
          console.error(error);
        }
      }
    },
  };
}
