// The small C# types through which PowerShell reaches Windows' own functions.
import { quotePowerShell } from '../../../platform/powershell.ts';

/** A PowerShell text that makes the type known. Windows' own PowerShell compiles C# 5. */
export const nativeType = (name: string, members: string) =>
  `Add-Type -TypeDefinition ${quotePowerShell(`using System;
using System.Runtime.InteropServices;
using System.Text;
using System.Threading;
public static class ${name} {${members}}`)}\n`;

/** Functions of the window manager as members of such a type. */
export const user32 = (...signatures: string[]) =>
  signatures.map(signature => `\n  [DllImport("user32.dll")] static extern ${signature};`).join('');

/** What the window manager measures in. */
export const RECT = '\n  public struct Rect { public int Left, Top, Right, Bottom; }';

export const QUIET = "$ErrorActionPreference = 'SilentlyContinue'\n";
export const STRICT = "$ErrorActionPreference = 'Stop'\n";
