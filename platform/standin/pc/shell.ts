// The part of the pretend PC that people click on: links, files, pickers and keys.
import { existsSync, readFileSync } from 'node:fs';
import { win32 } from 'node:path';
import type { PickFileOptions, PickFolderOptions, System } from '../../platform.ts';
import type { MachineStore } from './machine.ts';
import type { StartRequest } from './processes.ts';
import { readProgram } from './programs.ts';
import { readShortcut } from './shortcuts.ts';
import { storeApps } from './store.ts';

interface ShellParts {
  machine: MachineStore;
  start(program: string, request?: StartRequest): void;
  locate(path: string): string;
}

export function createShell({ machine, start, locate }: ShellParts) {
  const keys = new Map<string, () => void>();

  const log = {
    /** Every link and file that was opened, in order. */
    opened: [] as string[],
    /** Every picker that was shown. */
    dialogs: [] as (PickFileOptions | PickFolderOptions)[],
    /** What the user picks next; null cancels. */
    picks: [] as (string | null)[],
  };

  function openStoreApp(asked: string) {
    const app = storeApps(locate).find(({ family, id }) => `${family}!${id}`.toLowerCase() === asked.toLowerCase());
    if (app) start(app.program);
  }

  function openLink(url: string) {
    log.opened.push(url);
    const [, storeApp] = /^shell:AppsFolder\\(.+)$/i.exec(url) ?? [];
    if (storeApp) return openStoreApp(storeApp);
    if (/^https?:/i.test(url)) return;
    const { links } = machine.read();
    const launcher = links[url.slice(0, url.indexOf(':') + 1).toLowerCase()];
    if (!launcher) throw new Error('No application is associated with the specified file for this operation.');
    start(launcher, { args: [url] });
  }

  function openShortcut(path: string) {
    const { target, args = '', workingFolder } = readShortcut(readFileSync(locate(path)));
    start(target, { args: args.split(' ').filter(Boolean), cwd: workingFolder || undefined });
  }

  function pick(kind: 'file' | 'folder', options: PickFileOptions | PickFolderOptions) {
    log.dialogs.push(options);
    const next = log.picks.shift();
    return next === undefined ? (machine.read().usualPicks?.[kind] ?? null) : next;
  }

  const system: Omit<System, 'cursor'> = {
    openLink: async url => openLink(url),
    async openFile(path) {
      if (!existsSync(locate(path))) return 'The system cannot find the file specified.';
      log.opened.push(path);
      if (/\.exe$/i.test(path)) start(path, { cwd: win32.dirname(path) });
      if (/\.lnk$/i.test(path)) openShortcut(path);
      return '';
    },
    pickFile: async options => pick('file', options),
    pickFolder: async options => pick('folder', options),
    async fileIcon(path) {
      const file = locate(path);
      if (!/\.exe$/i.test(path) || !existsSync(file)) return null;
      return readProgram(win32.basename(path), readFileSync(file, 'utf8')).icon || null;
    },
    holdKey(key, handler) {
      if (keys.has(key)) return { held: false, release() {} };
      keys.set(key, handler);
      return { held: true, release: () => void (keys.get(key) === handler && keys.delete(key)) };
    },
  };

  return {
    ...log,
    system,
    storePackages: () => storeApps(locate).map(({ family }) => family),
    openWithShell(target: string) {
      if (/^shell:/i.test(target)) openLink(target);
      else log.opened.push(target);
    },
    /** Whether a program that holds the key took it. */
    pressKey(key: 'Escape'): boolean {
      keys.get(key)?.();
      return keys.has(key);
    },
  };
}
