// Runs in our windows before the page's own scripts and gives the page its object.
import { contextBridge, ipcRenderer, webUtils } from 'electron';
import { PAGE_APIS, type PageApiName, pageObject } from '../../bridge/page.ts';
import { countGuestFocus } from '../guest-focus.ts';

const name: PageApiName | null = ipcRenderer.sendSync('which-api');
if (name) {
  const listeners = new Map<string, ((payload: unknown) => void)[]>();
  ipcRenderer.on('push', (_, push: string, payload: unknown) => {
    for (const listener of listeners.get(push) ?? []) {
      try {
        listener(payload);
      } catch (error) {
        console.error(error); // the other listeners still want to know
      }
    }
  });

  const api = PAGE_APIS[name];
  contextBridge.exposeInMainWorld(
    api.global,
    pageObject(api, {
      async request(request, sent) {
        const answer = await ipcRenderer.invoke('request', request, sent);
        if ('error' in answer) throw new Error(answer.error);
        return answer.value;
      },
      read: (read, sent) => ipcRenderer.sendSync('read', read, sent),
      notice: notice => ipcRenderer.send('notice', notice),
      subscribe: (push, listener) => void listeners.set(push, [...(listeners.get(push) ?? []), listener]),
    }),
  );

  contextBridge.executeInMainWorld({
    func: countGuestFocus,
    args: [() => ipcRenderer.sendSync('has-focus') === true],
  });

  // A picked file says where it lies.
  contextBridge.executeInMainWorld({
    func: (pathOf: (file: unknown) => string) => {
      const { File: PickedFile } = globalThis as unknown as { File: { prototype: object } };
      Object.defineProperty(PickedFile.prototype, 'path', {
        get() {
          return pathOf(this);
        },
      });
    },
    args: [(file: File) => webUtils.getPathForFile(file)],
  });
}
