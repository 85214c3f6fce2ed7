// One program is the hub and its own Setup. Decides which face this launch shows.
import { attempt } from '../common/attempt.ts';
import { baseName, joinPath, parentPath } from '../platform/paths.ts';
import type { Platform } from '../platform/platform.ts';
import { samePath } from './disk/paths.ts';
import { archiveIn } from './layout/trees.ts';
import { APP_EXE_NAME, VERSIONS_DIR_NAME } from './names.ts';
import { createSetupAdapter } from './registration/adapter.ts';
import type { InstallRecord } from './registration/contract.ts';

type SetupMode = 'app' | 'install' | 'update' | 'uninstall' | 'uninstall-helper';

interface SetupArgs {
  mode: SetupMode;
  installDirArg: string;
  forceRun: boolean;
  dataChoice: 'keep' | 'delete';
  helper: boolean;
  ackPath: string;
}

const SWITCHES: Record<string, Partial<SetupArgs>> = {
  '--brisvale-uninstall': { mode: 'uninstall' },
  '--brisvale-uninstall-helper': { mode: 'uninstall-helper', helper: true },
  '--brisvale-update': { mode: 'update' },
  '--updated': { mode: 'update' },
  '--brisvale-setup': { mode: 'install' },
  '--brisvale-install': { mode: 'install' },
  '--force-run': { forceRun: true },
};

const VALUED_SWITCHES: Record<string, (value: string) => Partial<SetupArgs>> = {
  '/D=': installDirArg => ({ installDirArg }),
  '--install-dir=': installDirArg => ({ installDirArg }),
  '--data-choice=': value => ({ dataChoice: value === 'delete' ? 'delete' : 'keep' }),
  '--uninstall-ack=': ackPath => ({ ackPath }),
};

/** The last argument that sets a field wins; anything else on the command line is ignored. */
export function parseSetupArgs(args: readonly string[]): SetupArgs {
  const parsed: SetupArgs = {
    mode: 'app',
    installDirArg: '',
    forceRun: false,
    dataChoice: 'keep',
    helper: false,
    ackPath: '',
  };
  for (const argument of args) {
    const valued = Object.keys(VALUED_SWITCHES).find(start => argument.startsWith(start));
    Object.assign(
      parsed,
      Object.hasOwn(SWITCHES, argument) && SWITCHES[argument],
      valued && VALUED_SWITCHES[valued]?.(argument.slice(valued.length)),
    );
  }
  return parsed;
}

interface ModeEvidence {
  args: Pick<SetupArgs, 'mode'>;
  exePath: string;
  record: InstallRecord | null;
  /** Whether the packed application lies beside the executable. */
  hasPackagedLayout: boolean;
}

export function decideMode({ args, exePath, record, hasPackagedLayout }: ModeEvidence): SetupMode {
  // The old installer starts the hub it has installed with an update switch.
  if (args.mode === 'update' && hasPackagedLayout) return 'app';
  if (args.mode !== 'app') return args.mode;

  const exeName = baseName(exePath).toLowerCase();
  if (exeName.includes('uninstall')) return 'uninstall';
  const isHub = exeName === APP_EXE_NAME.toLowerCase();
  if (!record?.installDir) return isHub && hasPackagedLayout ? 'app' : 'install';

  const folder = parentPath(exePath);
  const isInstalled =
    samePath(folder, record.installDir) || samePath(parentPath(folder), joinPath(record.installDir, VERSIONS_DIR_NAME));
  return isHub && isInstalled ? 'app' : 'install';
}

export interface Launch {
  /** A face, or whatever text the environment forces: anything but "app" is a Setup face. */
  mode: string;
  args: SetupArgs;
  /** Set in tests of the Setup: every step then works inside this folder. */
  sandboxRoot: string;
}

/** The Setup file itself when the portable runner has unpacked us, else the running program. */
export const selfExePath = ({ env, app }: Platform) => env.PORTABLE_EXECUTABLE_FILE || app.exePath;

export function decideLaunch(platform: Platform): Launch {
  const { env, app, blockingFiles } = platform;
  const args = parseSetupArgs(app.args);
  const sandboxRoot = env.ZOLVARIN_SANDBOX_ROOT ?? '';

  const decide = () => {
    if (env.ZOLVARIN_SETUP_MODE) return env.ZOLVARIN_SETUP_MODE;
    const exePath = selfExePath(platform);
    const hasPackagedLayout = blockingFiles.exists(archiveIn(parentPath(exePath)));
    // A run from the source tree is the hub unless a switch says otherwise; it has no install to look up.
    if (args.mode === 'app' && !app.packaged && !sandboxRoot) return 'app';
    const record = args.mode === 'app' ? readRecord(platform, sandboxRoot) : null;
    return decideMode({ args, exePath, record, hasPackagedLayout });
  };
  return { mode: decide(), args, sandboxRoot };
}

const readRecord = (platform: Platform, sandboxRoot: string) =>
  attempt(() => createSetupAdapter(platform, sandboxRoot).readRecordSync(), null);
