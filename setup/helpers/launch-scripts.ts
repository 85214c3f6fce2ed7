// Scripts that start a program for a process that is about to quit, so that it never becomes that one's child.
import { withoutTrailingSeparators } from '../../common/paths.ts';
import { parentPath } from '../../platform/paths.ts';
import { LAUNCH_HELPER_CAP_MS, LAUNCH_HELPER_LOCK_STALE_MS } from '../names.ts';
import { inQuotes, vbsScript, vbsText } from './script-host.ts';

const STEP_MS = 500;

// With errors ignored, a condition that fails runs its `Then` branch: each function assigns first and tests after.
const HELPER_FUNCTIONS = `
Sub Note(message)
  Dim file
  On Error Resume Next
  Set file = fso.OpenTextFile(logPath, 8, True)
  file.WriteLine Now & " " & message
  file.Close
End Sub

Sub Leave(message)
  Note message
  On Error Resume Next
  shell.Run removeScript, 0, False
  WScript.Quit 0
End Sub

Function TargetRuns()
  Dim found
  found = 0
  On Error Resume Next
  found = wmi.ExecQuery(targetQuery).Count
  TargetRuns = (found > 0)
End Function

Function FolderBusy()
  Dim process, path
  FolderBusy = False
  On Error Resume Next
  For Each process In wmi.ExecQuery("SELECT * FROM Win32_Process")
    path = ""
    path = "" & process.ExecutablePath
    If LCase(Left(path, Len(extractDir))) = LCase(extractDir) Then FolderBusy = True
  Next
End Function
`;

const HELPER_STEPS = `
On Error Resume Next
Set wmi = GetObject("winmgmts:\\\\.\\root\\cimv2")
On Error GoTo 0

If TargetRuns() Then Leave "app already running, helper exiting"
If fso.FileExists(lockPath) Then
  lockAge = Round((Now - fso.GetFile(lockPath).DateLastModified) * 86400)
  If Abs(lockAge) < ${LAUNCH_HELPER_LOCK_STALE_MS / 1000} Then Leave "another launch helper is active, helper exiting"
End If

On Error Resume Next
Set lock = fso.CreateTextFile(lockPath, True)
lock.WriteLine "Zolvarin launch helper"
lock.Close
On Error GoTo 0
Note "helper started, waiting for Setup processes to exit"

steps = 0
busy = FolderBusy()
Do While busy And steps < ${Math.max(1, Math.round(LAUNCH_HELPER_CAP_MS / STEP_MS))}
  WScript.Sleep ${STEP_MS}
  steps = steps + 1
  busy = FolderBusy()
Loop
If busy Then
  Note "wait cap reached, launching anyway"
Else
  Note "Setup processes gone, launching"
End If

shell.CurrentDirectory = targetDir
On Error Resume Next
Err.Clear
shell.Run command, 1, False
failure = Err.Number
If failure <> 0 Then
  Note "launch failed, error " & failure
Else
  Note "launched"
End If
fso.DeleteFile lockPath, True`;

interface LaunchHelper {
  /** The folder whose processes must end first. */
  extractDir: string;
  targetExe: string;
  lockPath: string;
  logPath: string;
  scriptPath: string;
}

/** Waits until the portable Setup has left its unpack folder, then starts the installed hub. */
export function buildLaunchHelperScript({ extractDir, targetExe, lockPath, logPath, scriptPath }: LaunchHelper) {
  const texts = {
    extractDir: `${withoutTrailingSeparators(extractDir)}\\`,
    command: inQuotes(targetExe),
    targetDir: parentPath(targetExe),
    targetQuery: `SELECT * FROM Win32_Process WHERE ExecutablePath = '${targetExe.replace(/[\\']/g, '\\$&')}'`,
    lockPath,
    logPath,
  };
  return vbsScript({
    purpose: 'Starts Zolvarin once its Setup has ended.',
    scriptPath,
    variables: [...Object.keys(texts), 'wmi', 'lock', 'lockAge', 'steps', 'busy', 'failure'],
    body: [
      ...Object.entries(texts).map(([name, text]) => `${name} = ${vbsText(text)}`),
      ...(HELPER_FUNCTIONS + HELPER_STEPS).split('\n'),
    ],
  });
}

interface DetachedLaunch {
  targetExe: string;
  args?: readonly string[];
  scriptPath: string;
}

/** Starts the program and ends at once. */
export const buildDetachedLaunchScript = ({ targetExe, args = [], scriptPath }: DetachedLaunch) =>
  vbsScript({
    purpose: 'Starts the Setup of Zolvarin on its own.',
    scriptPath,
    variables: ['command'],
    body: [`command = ${vbsText([targetExe, ...args].map(inQuotes).join(' '))}`, 'shell.Run command, 1, False'],
  });
