// The page a window was told to show. Any other page that gets into the window is never answered.
import pageScript from 'page-script:./page/start.ts';
import { randomUUID } from 'node:crypto';
import type { CDPSession, Protocol } from 'puppeteer-core';
import { BINDING, type PageDoor, type PageMessage, type PageSettings } from './wire.ts';

interface OwnPageParts {
  settings: Pick<PageSettings, 'api' | 'guestViews'>;
  hear(message: PageMessage): void;
  onLoaded(url: string): void;
  /** The first picture of it is on the screen. */
  onPainted(): void;
  /** Its document is gone, with all it asked for. */
  onGone(frameId: string): void;
  onCrashed(): void;
}

const DOOR = `window[Symbol.for(${JSON.stringify(BINDING)})]`;

export function createOwnPage(opened: Promise<CDPSession>, { settings, hear, ...on }: OwnPageParts) {
  let frameId = '';
  let url = '';
  /** Zero until the document shown has proved to be the page itself. */
  let context = 0;
  /** Known to the scripts that stand in the page, and to nobody else. */
  let token: string = randomUUID();
  let script = '';
  let home = '';

  function gone() {
    if (!context) return;
    context = 0;
    on.onGone(frameId);
  }

  function changed(frame: Protocol.Page.Frame) {
    if (frame.parentId) return;
    gone();
    url = frame.url;
  }

  function received({ name, payload, executionContextId }: Protocol.Runtime.BindingCalledEvent) {
    const message: PageMessage = name === BINDING ? JSON.parse(payload) : {};
    if (message.token !== token) return;
    if (message.kind === 'hello') context = executionContextId;
    else hear(message);
  }

  /** Calls the page's scripts; nothing happens while the page reloads or is gone. */
  function call<Name extends keyof PageDoor>(name: Name, ...args: Parameters<PageDoor[Name]>) {
    if (!context) return;
    const request = {
      executionContextId: context,
      functionDeclaration: `function (name, ...args) { ${DOOR}[name](...args); }`,
      arguments: [name, ...args].map(value => ({ value })),
      silent: true,
    };
    opened.then(session => session.send('Runtime.callFunctionOn', request)).catch(() => {});
  }

  /** From now on only the page at this address has the scripts. */
  async function moveHome(session: CDPSession, address: string) {
    if (script) await session.send('Page.removeScriptToEvaluateOnNewDocument', { identifier: script });
    token = randomUUID();
    home = address.replace(/[?#].*$/, '');
    const own: PageSettings = { ...settings, token, home };
    const source = `(settings => {${pageScript}})(${JSON.stringify(own)})`;
    script = (await session.send('Page.addScriptToEvaluateOnNewDocument', { source })).identifier;
  }

  async function load(address: string) {
    const session = await opened;
    // A crashed page takes no new scripts; those it had come back with it.
    if (address !== home) await moveHome(session, address);
    const loaded = new Promise<unknown>(resolve => session.once('Page.loadEventFired', resolve));
    const { errorText } = await session.send('Page.navigate', { url: address });
    if (errorText) throw new Error(`The page could not be loaded (${errorText}).`);
    await loaded;
    // No way back to what the window showed before; a page that is already on its way elsewhere has none.
    await session.send('Page.resetNavigationHistory').catch(() => {});
  }

  return {
    call,
    load,
    /** Before the first page is loaded. */
    async watch(session: CDPSession) {
      session.on('Runtime.bindingCalled', received);
      session.on('Page.frameNavigated', ({ frame }) => changed(frame));
      session.on('Page.loadEventFired', () => script && url !== 'about:blank' && on.onLoaded(url));
      session.on('Page.lifecycleEvent', event => {
        if (event.name === 'firstPaint' && event.frameId === frameId && context) on.onPainted();
      });
      session.on('Page.javascriptDialogOpening', ({ type }) => {
        // Nobody could answer whether the page may be left.
        if (type === 'beforeunload') void session.send('Page.handleJavaScriptDialog', { accept: true }).catch(() => {});
      });
      session.on('Inspector.targetCrashed', () => {
        gone();
        on.onCrashed();
      });
      const [{ frameTree }] = await Promise.all([
        session.send('Page.getFrameTree'),
        session.send('Page.enable'),
        session.send('Inspector.enable'),
        session.send('Page.setLifecycleEventsEnabled', { enabled: true }),
        session.send('Runtime.enable'),
        session.send('Runtime.addBinding', { name: BINDING }),
      ]);
      frameId = frameTree.frame.id;
    },
    isFrom: (frame: string, shownToken: string) => frame === frameId && shownToken === token,
    gone,
    /** Gives the page's folder picker every file below a folder of this machine. */
    async answerFolderPick(folder: string) {
      const session = await opened;
      const { result } = await session.send('Runtime.evaluate', {
        contextId: context,
        expression: `${DOOR}.folderPicker()`,
      });
      await session.send('DOM.setFileInputFiles', { objectId: result.objectId, files: [folder] });
    },
    /** Where the files lie that the user has just picked: only the DevTools know. */
    async pickedPaths(): Promise<string[]> {
      const session = await opened;
      const { result } = await session.send('Runtime.evaluate', {
        contextId: context,
        expression: `${DOOR}.pickedFiles()`,
      });
      const objectId = result.objectId ?? '';
      const { result: members } = await session.send('Runtime.getProperties', { objectId, ownProperties: true });
      const files = members.filter(({ name }) => /^\d+$/.test(name));
      const found = await Promise.all(
        files.map(({ value }) => session.send('DOM.getFileInfo', { objectId: value?.objectId ?? '' })),
      );
      await session.send('Runtime.releaseObject', { objectId });
      return found.map(({ path }) => path);
    },
  };
}
