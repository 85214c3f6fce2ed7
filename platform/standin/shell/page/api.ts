// The object the page calls the host with.
import { PAGE_APIS, type PageApiName, pageObject } from '../../../../bridge/page.ts';
import { type PageDoor, READS } from '../wire.ts';
import type { Tell } from './start.ts';

export function offerApi(
  name: PageApiName,
  tell: Tell,
  readText: (sent: unknown) => string,
): Pick<PageDoor, 'answer' | 'push'> {
  let lastId = 0;
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const listeners = new Map<string, ((payload: unknown) => void)[]>();

  const api = pageObject(PAGE_APIS[name], {
    request: (name, sent) =>
      new Promise((resolve, reject) => {
        lastId += 1;
        waiting.set(lastId, { resolve, reject });
        tell({ kind: 'request', id: lastId, name, sent });
      }),
    read(name, sent) {
      const call = new XMLHttpRequest();
      call.open('POST', READS + name, false);
      call.send(readText(sent));
      return call.responseText ? JSON.parse(call.responseText) : undefined;
    },
    notice: name => tell({ kind: 'notice', name }),
    subscribe: (name, listener) => void listeners.set(name, [...(listeners.get(name) ?? []), listener]),
  });
  Object.defineProperty(window, PAGE_APIS[name].global, { value: Object.freeze(api), enumerable: true });

  return {
    answer(id, error, value) {
      const call = waiting.get(id);
      waiting.delete(id);
      if (error === null) call?.resolve(value);
      else call?.reject(new Error(error));
    },
    push(name, payload) {
      for (const listener of listeners.get(name) ?? []) {
        try {
          listener(payload);
        } catch (error) {
          reportError(error);
        }
      }
    },
  };
}
