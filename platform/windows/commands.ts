// Commands on Windows, whose tools print in the console's own code page.
import iconv from 'iconv-lite';
import { createCommands } from '../node/commands.ts';
import type { Commands } from '../platform.ts';

const CODE_PAGE_KEY = 'HKLM\\SYSTEM\\CurrentControlSet\\Control\\Nls\\CodePage';

const UTF8_OUTPUT = '[Console]::OutputEncoding = [Text.UTF8Encoding]::new($false);';

/** Nothing that `cmd` would read in its own way. */
const isPlain = (word: string) => /^[\w .\\/{}-]+$/.test(word);

/** The same call, made to print in UTF-8 where the program can be brought to it. */
function inUtf8(program: string, args: readonly string[]): [program: string, args: readonly string[]] {
  const script = args.indexOf('-Command') + 1;
  if (/powershell(\.exe)?$/i.test(program) && script)
    return [program, args.with(script, `${UTF8_OUTPUT} ${args[script] ?? ''}`)];
  // `reg` drops the letters that its console's code page lacks: "Six®" comes out as "Sixr", a Cyrillic
  // folder as question marks. So it reads in a console that was set to UTF-8 before.
  if (/^reg(\.exe)?$/i.test(program) && args[0] === 'query' && args.every(isPlain))
    return ['cmd.exe', ['/d', '/c', 'chcp', '65001', '>nul', '&', program, ...args]];
  return [program, args];
}

function consoleCodePage(): string {
  const { stdout } = createCommands().runBlocking('reg', ['query', CODE_PAGE_KEY, '/v', 'OEMCP']);
  const codePage = `cp${/REG_SZ\s+(\d+)/.exec(stdout)?.[1]}`;
  return iconv.encodingExists(codePage) ? codePage : 'cp437';
}

export function createWindowsCommands(): Commands {
  let codePage: string | undefined;

  function decode(bytes: Uint8Array): string {
    try {
      // The end may be missing when the output was cut off.
      return new TextDecoder('utf-8', { fatal: true }).decode(bytes, { stream: true });
    } catch {
      codePage ??= consoleCodePage();
      return iconv.decode(Buffer.from(bytes), codePage);
    }
  }

  const commands = createCommands({ decode });
  return {
    ...commands,
    run: (program, args, options) => commands.run(...inUtf8(program, args), options),
    runBlocking: (program, args, options) => commands.runBlocking(...inUtf8(program, args), options),
    keepRunning: (program, args, handlers) => commands.keepRunning(...inUtf8(program, args), handlers),
  };
}
