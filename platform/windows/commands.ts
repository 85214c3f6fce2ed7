// Commands on Windows, whose tools print in the console's own code page.
import iconv from 'iconv-lite';
import { createCommands } from '../node/commands.ts';
import type { Commands } from '../platform.ts';

const CODE_PAGE_KEY = 'HKLM\\SYSTEM\\CurrentControlSet\\Control\\Nls\\CodePage';

/** PowerShell alone can be asked for UTF-8. */
function inUtf8(program: string, args: readonly string[]): readonly string[] {
  const script = args.indexOf('-Command') + 1;
  if (!/powershell(\.exe)?$/i.test(program) || !script) return args;
  const setting = '[Console]::OutputEncoding = New-Object Text.UTF8Encoding $false;';
  return args.with(script, `${setting} ${args[script] ?? ''}`);
}

export function createWindowsCommands(): Commands {
  let codePage: string | undefined;

  function decode(bytes: Uint8Array): string {
    try {
      // The end may be missing when the output was cut off.
      return new TextDecoder('utf-8', { fatal: true }).decode(bytes, { stream: true });
    } catch {
      const { stdout } = codePage ? { stdout: '' } : plain.runBlocking('reg', ['query', CODE_PAGE_KEY, '/v', 'OEMCP']);
      codePage ??= `cp${/REG_SZ\s+(\d+)/.exec(stdout)?.[1] ?? 437}`;
      return iconv.decode(Buffer.from(bytes), iconv.encodingExists(codePage) ? codePage : 'cp437');
    }
  }

  const plain = createCommands();
  const commands = createCommands({ decode });
  return {
    ...commands,
    run: (program, args, options) => commands.run(program, inUtf8(program, args), options),
    runBlocking: (program, args, options) => commands.runBlocking(program, inUtf8(program, args), options),
    keepRunning: (program, args, handlers) => commands.keepRunning(program, inUtf8(program, args), handlers),
  };
}
