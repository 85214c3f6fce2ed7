// The host's end of the page bridge in Electron; `preload.ts` is the other end.
import { type IpcMainEvent, type IpcMainInvokeEvent, ipcMain } from 'electron';
import { mayCall } from '../../bridge/page.ts';
import type { PageBridge, ShellWindow } from '../platform.ts';
import type { ElectronWindows } from './windows.ts';

type Handler = (argument: unknown, from: ShellWindow) => unknown;

export function createPageBridge(windows: ElectronWindows): PageBridge {
  const requests = new Map<string, Handler>();
  const reads = new Map<string, Handler>();
  const notices = new Map<string, Handler>();

  /** Only the top page of a window, and only while it is the window's own. */
  function senderOf({ sender, senderFrame }: IpcMainEvent | IpcMainInvokeEvent) {
    return senderFrame && !senderFrame.parent ? windows.ownPage(sender, senderFrame.url) : null;
  }

  function call(handlers: Map<string, Handler>, event: IpcMainEvent | IpcMainInvokeEvent, name: string, sent: unknown) {
    const from = senderOf(event);
    const handler = handlers.get(name);
    if (!from || !handler || !mayCall(from.api, name)) throw new Error(`This page may not call "${name}".`);
    return handler(sent, from.window);
  }

  const warnOnFailure = (work: () => unknown) => {
    try {
      return work();
    } catch (error) {
      console.warn((error as Error).message);
      return undefined;
    }
  };

  // Electron would put its own words before the message of a rejected call.
  ipcMain.handle('request', async (event, name, sent) => {
    try {
      return { value: await call(requests, event, name, sent) };
    } catch (error) {
      return { error: (error as Error).message };
    }
  });
  // A page that waits hangs for ever without an answer.
  ipcMain.on('read', (event, name, sent) => {
    event.returnValue = warnOnFailure(() => call(reads, event, name, sent)) ?? null;
  });
  ipcMain.on('notice', (event, name) => warnOnFailure(() => call(notices, event, name, undefined)));
  ipcMain.on('which-api', event => {
    event.returnValue = senderOf(event)?.api ?? null;
  });
  ipcMain.on('has-focus', event => {
    event.returnValue = senderOf(event)?.window.isFocused() ?? false;
  });

  return {
    answer: (name, handler) => void requests.set(name, handler),
    answerBlocking: (name, handler) => void reads.set(name, handler),
    onNotice: (name, handler) => void notices.set(name, handler),
    push: windows.push,
  };
}
