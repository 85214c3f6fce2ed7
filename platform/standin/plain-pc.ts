// The least of a PC: a folder with a drive C: and one screen. The full pretend PC takes its place.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { createCommands } from '../node/commands.ts';
import { createBlockingFiles, createFiles } from '../node/files.ts';
import { isWindowsPath } from '../paths.ts';
import type { Environment, System } from '../platform.ts';

const HOME = 'C:\\Users\\Player';

export function createPretendPc({ folder }: { folder: string }) {
  const locate = (path: string) => (isWindowsPath(path) ? join(folder, ...path.replace(':', '').split(/[\\/]/)) : path);
  const env: Environment = {
    ...process.env,
    SystemDrive: 'C:',
    ProgramFiles: 'C:\\Program Files',
    'ProgramFiles(x86)': 'C:\\Program Files (x86)',
    ProgramData: 'C:\\ProgramData',
    USERPROFILE: HOME,
    APPDATA: `${HOME}\\AppData\\Roaming`,
    LOCALAPPDATA: `${HOME}\\AppData\\Local`,
    TEMP: `${HOME}\\AppData\\Local\\Temp`,
  };
  for (const path of [env.APPDATA, env.TEMP]) mkdirSync(locate(path ?? ''), { recursive: true });

  const system: Omit<System, 'cursor'> = {
    openLink: async () => {},
    openFile: async () => '',
    pickFile: async () => null,
    pickFolder: async () => null,
    fileIcon: async () => null,
    holdKey: () => ({ held: true, release() {} }),
  };
  let handles = 0;
  let front = 0;

  return {
    os: 'windows' as const,
    env,
    files: createFiles({ locate }),
    blockingFiles: createBlockingFiles({ locate }),
    commands: createCommands(),
    system,
    locate,
    desktop: {
      open(_window: object, _events: object) {
        handles += 1;
        return { handle: handles };
      },
      change(_handle: number, _news: object) {},
      toFront(handle: number) {
        front = handle;
        return true;
      },
      front: () => ({ handle: front }),
      close(_handle: number) {},
    },
    pressKey: (_key: 'Escape') => false,
    shutDown() {},
  };
}

export type PretendPc = ReturnType<typeof createPretendPc>;
