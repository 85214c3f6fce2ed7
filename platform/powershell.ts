// How a text becomes part of a PowerShell script, and how a script is started.

/** The text as PowerShell reads it back unchanged; it takes the typographic apostrophes for quotes as well. */
export const quotePowerShell = (text: string) => `'${text.replace(/['\u2018-\u201b]/g, '$&$&')}'`;

/** The arguments of `powershell` for one script. */
export const powerShellArgs = (script: string) => ['-NoProfile', '-NonInteractive', '-Command', script];
