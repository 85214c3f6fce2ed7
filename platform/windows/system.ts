// What the user's desktop offers: links, files, pickers, keys, the cursor.
import { app, dialog, globalShortcut, type OpenDialogOptions, screen, shell } from 'electron';
import type { Commands, ShellWindow, System } from '../platform.ts';
import type { ElectronWindows } from './windows.ts';

export function createSystem(windows: ElectronWindows, commands: Commands): System {
  async function pick(parent: ShellWindow | null, options: OpenDialogOptions): Promise<string | null> {
    const window = windows.native(parent);
    const { filePaths } = await (window ? dialog.showOpenDialog(window, options) : dialog.showOpenDialog(options));
    return filePaths[0] ?? null;
  }

  return {
    // Store apps have no address that Windows opens by itself.
    openLink: url =>
      /^shell:/i.test(url) ? commands.start('explorer.exe', [url], { hidden: true }) : shell.openExternal(url),
    openFile: path => shell.openPath(path),
    pickFile: ({ title, filters, parent }) => pick(parent, { title, filters, properties: ['openFile'] }),
    pickFolder: ({ title, startAt, parent }) =>
      pick(parent, { title, defaultPath: startAt, properties: ['openDirectory', 'createDirectory'] }),
    async fileIcon(path) {
      const icon = await app.getFileIcon(path, { size: 'large' });
      return icon.isEmpty() ? null : icon.toDataURL();
    },
    holdKey: (key, handler) => ({
      held: globalShortcut.register(key, handler),
      release: () => globalShortcut.unregister(key),
    }),
    cursor: () => screen.getCursorScreenPoint(),
  };
}
