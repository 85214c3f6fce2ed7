// Starts the installed hub from the Setup's last face, and ends the Setup.
import type { InstallDone, SetupHandlers } from '../../bridge/setup.ts';
import { joinPath, parentPath } from '../../platform/paths.ts';
import type { Platform } from '../../platform/platform.ts';
import { sanitizedEnv } from '../helpers/environment.ts';
import { buildLaunchHelperScript } from '../helpers/launch-scripts.ts';
import { quitAfter } from '../helpers/quit.ts';
import { startScript } from '../helpers/script-host.ts';
import { setupDefaultInstallDir } from '../layout/install-dir.ts';
import { APP_EXE_NAME } from '../names.ts';
import { type FaceParts, inTemp, leaveRecord, startProgram } from './parts.ts';

type Launched = Awaited<ReturnType<SetupHandlers['launchInstalled']>>;

const NOT_FROM_HERE =
  'Zolvarin is installed, but it could not be started from here. Open Zolvarin from the Start menu instead.';

/**
 * The hub gets its own folder as working folder, in place of startProgram's default, the temp
 * folder. A start that fails rejects, and the caller has to deal with it.
 */
async function startNow(platform: Platform, exePath: string): Promise<Launched> {
  await startProgram(platform, exePath, [], parentPath(exePath));
  return { ok: true, exePath };
}

/** The portable Setup must have left its unpack folder first: a script waits for that. */
async function startLater(platform: Platform, exePath: string): Promise<Launched> {
  const scriptPath = inTemp(platform, `Zolvarin-Launch-${platform.clock.now()}.vbs`);
  // The script is told the unpack folder to wait for, the program to start then, and its own path.
  // The lock and log names are fixed, so launches share them, while the script's name carries the
  // time.
  const script = buildLaunchHelperScript({
    extractDir: parentPath(platform.app.exePath),
    targetExe: exePath,
    lockPath: inTemp(platform, 'Zolvarin-Launch.lock'),
    logPath: inTemp(platform, 'Zolvarin-Launch.log'),
    scriptPath,
  });
  try {
    await startScript(platform, scriptPath, script);
    return { ok: true, exePath, deferred: true };
  } catch {
    // Newer versions of Windows run no VBScript. A start from here only comes a moment too early.
    return startNow(platform, exePath).catch(() => ({ ok: false, exePath, error: NOT_FROM_HERE }));
  }
}

async function startInstalled({ platform, launch }: FaceParts, installed: InstallDone | null): Promise<Launched> {
  const { env, os, blockingFiles } = platform;
  // The page may ask for a launch when this process has installed nothing; the hub is then looked
  // for in the default folder.
  const installDir = installed?.installDir ?? setupDefaultInstallDir(platform, launch);
  const exePath = installed?.exePath ?? joinPath(installDir, APP_EXE_NAME);
  // Checked before either way of starting, since a script would find the file missing only after
  // the Setup had left.
  if (!blockingFiles.exists(exePath)) {
    const error =
      'Zolvarin could not be started because its program file was not found in the install folder. The install may not have finished writing it.';
    return { ok: false, error };
  }

  // The sandbox leaves its record and then goes on to startNow below, so the script is passed over
  // even for a portable Setup.
  if (launch.sandboxRoot) {
    // Looks at the environment the hub would be given, not at our own, which may still name the
    // portable file.
    const sanitized = !sanitizedEnv(env).PORTABLE_EXECUTABLE_FILE;
    leaveRecord(platform, launch.sandboxRoot, 'launch-intent.json', { exePath, installDir, sanitized });
  } else if (os === 'windows' && env.PORTABLE_EXECUTABLE_FILE) return startLater(platform, exePath);
  return startNow(platform, exePath);
}

/**
 * Turns whatever is thrown below into an answer, so the page hears back in either case. The Setup
 * quits only after an ok, which for a deferred launch is needed: the script waits for it to leave.
 */
export async function launchInstalled(parts: FaceParts, installed: InstallDone | null): Promise<Launched> {
  try {
    const answer = await startInstalled(parts, installed);
    if (answer.ok) quitAfter(parts.platform, 300);
    return answer;
  } catch {
    return { ok: false, error: 'Zolvarin could not be started.' };
  }
}
