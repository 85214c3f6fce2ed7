// The hub's shell links on Windows. PowerShell writes them; only our host tool can stamp the identity on.
import { attempt } from '../../common/attempt.ts';
import { expandEnvVars } from '../../common/paths.ts';
import { joinPath, parentPath } from '../../platform/paths.ts';
import { powerShellArgs, quotePowerShell } from '../../platform/powershell.ts';
import type { SetupMachine } from '../machine.ts';
import { APP_NAME, LEGACY_FOLDER_NAME } from '../names.ts';
import type { SetupAdapter } from './contract.ts';
import { readKey } from './reg.ts';
import { makeLinks } from './shortcuts.ts';

const SHELL_FOLDERS_KEY = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders';
const LINK_NAME = `${APP_NAME}.lnk`;
const LEGACY_LINK_NAME = `${LEGACY_FOLDER_NAME}.lnk`;

/**
 * Gives "" instead of a relative path when the variable is not set; callers filter on that.
 */
const below = (folder: string | undefined, path: string) => (folder ? joinPath(folder, path) : '');

/** Users move these folders, to OneDrive for one. "" for a folder that cannot be resolved. */
async function resolveShellFolders({ commands, env }: SetupMachine) {
  // One run of reg serves both lookups. A missing key or value reads as "", which leads to the
  // usual place below the profile.
  const value = await readKey(commands, SHELL_FOLDERS_KEY);
  return {
    desktop: expandEnvVars(value('Desktop'), env) || below(env.USERPROFILE, 'Desktop'),
    startMenu: expandEnvVars(value('Programs'), env) || below(env.APPDATA, 'Microsoft\\Windows\\Start Menu\\Programs'),
    taskbarPinned: below(env.APPDATA, 'Microsoft\\Internet Explorer\\Quick Launch\\User Pinned\\TaskBar'),
  };
}

/**
 * The parts become a single line joined by semicolons, so a PowerShell comment inside would
 * swallow the rest. Both paths go through quotePowerShell, as folder names may contain quotes.
 */
const shortcutScript = (link: string, exePath: string) =>
  [
    // Or a link that could not take its target, which has to fit the system's code page, would be saved without one.
    "$ErrorActionPreference = 'Stop'",
    '$shell = New-Object -ComObject WScript.Shell',
    `$link = $shell.CreateShortcut(${quotePowerShell(link)})`,
    `$link.TargetPath = ${quotePowerShell(exePath)}`,
    `$link.WorkingDirectory = ${quotePowerShell(parentPath(exePath))}`,
    '$link.Save()',
  ].join('; ');

type Shortcuts = Pick<SetupAdapter, 'createShortcuts' | 'allShortcutPaths' | 'legacyShortcutPaths'>;

export function createWindowsShortcuts(machine: SetupMachine): Shortcuts {
  const { commands, blockingFiles } = machine;
  // Holds the promise and not its result, so that calls which overlap share one registry query.
  // The answer is kept as long as this object lives: a folder moved meanwhile is not noticed.
  let resolving: ReturnType<typeof resolveShellFolders> | undefined;

  function shellFolders() {
    resolving ??= resolveShellFolders(machine);
    return resolving;
  }

  // Pairs every resolved folder with every name, whether or not the file exists: three folders and
  // two names give six paths. The pinned taskbar folder counts here, though no link is ever
  // created in it.
  const linksNamed = async (...names: string[]) =>
    Object.values(await shellFolders())
      .filter(Boolean)
      .flatMap(folder => names.map(name => joinPath(folder, name)));

  return {
    async createShortcuts(exePath, wishes) {
      const outcome = await makeLinks(machine, wishes, {
        folders: await shellFolders(),
        fileName: LINK_NAME,
        async write(link) {
          // A failure here is passed over, because a folder that is really missing makes the
          // script's Save fail, and that error is the one reported.
          attempt(() => blockingFiles.makeDir(parentPath(link)));
          const { ok, error } = await commands.run('powershell', powerShellArgs(shortcutScript(link, exePath)));
          // run answers a failure instead of throwing, but makeLinks learns of one only by an
          // exception; its message becomes the link's error.
          if (!ok) throw new Error(error);
        },
      });
      const { stampAumid, hostToolPath } = wishes;
      if (!stampAumid || !hostToolPath) return outcome;
      // Only links that were seen on disk are stamped. One whose stamp fails stays in created, as
      // it still starts the program.
      for (const path of outcome.created) {
        const { ok, error } = await commands.run(hostToolPath, ['stamp-shortcut', path, stampAumid]);
        if (!ok) outcome.stampFailures.push({ path, error });
      }
      return outcome;
    },
    allShortcutPaths: () => linksNamed(LINK_NAME, LEGACY_LINK_NAME),
    legacyShortcutPaths: () => linksNamed(LEGACY_LINK_NAME),
  };
}
