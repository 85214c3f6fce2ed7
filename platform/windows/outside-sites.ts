// What outside sites may do in the hub's windows, and where their links lead.
import { BrowserWindow, type OpenExternalPermissionRequest, shell, type WebContents } from 'electron';

/**
 * What an outside site may do without asking, as in any browser; a store's sign-in in a frame needs its cookies.
 * The rest it may not do at all.
 */
const SITE_PERMISSIONS = [
  'clipboard-sanitized-write',
  'fullscreen',
  'pointerLock',
  'screen-wake-lock',
  'storage-access',
  'top-level-storage-access',
];

export const isWebLink = (url: string) => /^https?:/i.test(url);

export const openInSystem = (url: string) => void shell.openExternal(url).catch(error => console.warn(error.message));

/**
 * Web links in a new window get a plain one. What becomes of links to other programs depends on the page
 * that asks; the page in the window stays.
 */
export function leadLinksOut(
  contents: WebContents,
  openPlain: (url: string) => void,
  openProgram: (url: string, askedBy: string) => void,
) {
  contents.setWindowOpenHandler(({ url, referrer }) => {
    if (isWebLink(url)) openPlain(url);
    else openProgram(url, referrer.url);
    return { action: 'deny' };
  });
  contents.on('will-navigate', details => {
    if (details.defaultPrevented || isWebLink(details.url) || details.url.startsWith('file:')) return;
    details.preventDefault();
    openProgram(details.url, contents.getURL());
  });
}

type MayStart = (contents: WebContents, link: string, frameUrl: string) => Promise<boolean>;

/** Electron grants what a site asks for unless both handlers refuse it; `mayStart` decides on links to other programs. */
export function limitPermissions(
  { session }: WebContents,
  isOwnPage: (contents: WebContents, url: string) => boolean,
  mayStart: MayStart = async () => false,
) {
  const mayUse = (contents: WebContents | null, permission: string, url = '') =>
    SITE_PERMISSIONS.includes(permission) ||
    (permission !== 'openExternal' && contents !== null && isOwnPage(contents, url));
  session.setPermissionRequestHandler((contents, permission, decide, details) => {
    const { requestingUrl, externalURL = '' } = details as OpenExternalPermissionRequest;
    if (permission === 'openExternal') void mayStart(contents, externalURL, requestingUrl).then(decide);
    else decide(mayUse(contents, permission, requestingUrl));
  });
  session.setPermissionCheckHandler((contents, permission, _origin, { requestingUrl }) =>
    mayUse(contents, permission, requestingUrl),
  );
}

export function openPlainWindow(owner: BrowserWindow, url: string) {
  // The dashboard's requests are answered by the host, without the checks that keep one site from reading another.
  const plain = new BrowserWindow({ autoHideMenuBar: true, webPreferences: { partition: 'persist:outside' } });
  limitPermissions(plain.webContents, () => false);
  const open = (link: string) => openPlainWindow(owner, link);
  // An outside site starts no programs.
  leadLinksOut(plain.webContents, open, () => {});
  const close = () => plain.destroy();
  owner.once('closed', close);
  plain.once('closed', () => owner.off('closed', close));
  plain.loadURL(url).catch(error => console.warn(error.message));
}
