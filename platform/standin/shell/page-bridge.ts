// The host's end of the page bridge: who may call what, and how answers travel back.
import { mayCall } from '../../../bridge/page.ts';
import type { PageBridge, ShellWindow } from '../../platform.ts';
import type { StandInWindow } from './window.ts';

type Handler = (argument: unknown, from: ShellWindow) => unknown;

export interface BridgeEnd extends PageBridge {
  request(from: StandInWindow, name: string, sent: unknown): Promise<unknown>;
  read(from: StandInWindow, name: string, sent: unknown): unknown;
  notice(from: StandInWindow, name: string): void;
}

export function createBridgeEnd(): BridgeEnd {
  const handlers = {
    request: new Map<string, Handler>(),
    read: new Map<string, Handler>(),
    notice: new Map<string, Handler>(),
  };

  function handlerFor(kind: keyof typeof handlers, from: StandInWindow, name: string): Handler {
    const handler = handlers[kind].get(name);
    if (!from.api || !mayCall(from.api, name) || !handler) throw new Error(`This page may not call "${name}".`);
    return handler;
  }

  return {
    answer: (name, handler) => void handlers.request.set(name, handler),
    answerBlocking: (name, handler) => void handlers.read.set(name, handler),
    onNotice: (name, handler) => void handlers.notice.set(name, handler),
    push: (window, name, payload) => (window as StandInWindow | null)?.push(name, payload),

    request: async (from, name, sent) => handlerFor('request', from, name)(sent, from),
    read(from, name, sent) {
      try {
        return handlerFor('read', from, name)(sent, from);
      } catch (error) {
        // The page is waiting and cannot catch anything.
        console.warn(`[standin] ${name}: ${(error as Error).message}`);
        return undefined;
      }
    },
    notice(from, name) {
      try {
        handlerFor('notice', from, name)(undefined, from);
      } catch (error) {
        console.warn(`[standin] ${name}: ${(error as Error).message}`);
      }
    },
  };
}
