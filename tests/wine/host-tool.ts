// The compiled host tool, in a folder with a blank and Cyrillic letters.
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { before, describe, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { compileHostTool } from '../../packaging/tools.ts';
import { createBlockingFiles } from '../../platform/node/files.ts';
import { shortcutFile } from '../../platform/standin/pc/shortcuts.ts';
import { CURRENT_VERSION_CASES, layVersions } from '../../setup/layout/testing.ts';
import { until } from '../until.ts';
import { folder, locate, readJson, run, write } from './pc.ts';
import { PATIENCE_MS } from './windows.ts';

const HERE = 'C:\\Проба сил';
const TOOL = `${HERE}\\brisvale-host.exe`;
const exists = (path: string) => existsSync(locate(path));

/** Stands in for the hub: makes a folder beside itself, named after its first two arguments. */
const WITNESS = `#include <wchar.h>
int wmain(int count, wchar_t **words) {
  wchar_t trace[999];
  return count != 3 || !swprintf(trace, 999, L"%ls %ls %ls", words[0], words[1], words[2]) || _wmkdir(trace);
}`;

/**
 * `-municode` makes `wmain` the entry point, so the words arrive as UTF-16 and the Cyrillic ones
 * survive. The lone `-` reads the source from standard input, and `-xc` names its language because
 * there is no file ending to tell it.
 */
function compileWitness() {
  const options = ['-municode', '-mwindows', '-s', '-xc', '-', '-o', join(folder, 'witness.exe')];
  execFileSync('x86_64-w64-mingw32-gcc', options, { input: WITNESS });
}

describe('the host tool', { concurrency: 4 }, () => {
  before(async () => {
    // Started but not awaited yet, so that both compilers can work at the same time.
    const compiled = compileHostTool(process.cwd(), join(folder, 'host-tool.exe'));
    compileWitness();
    await compiled;
    write(TOOL, readFileSync(join(folder, 'host-tool.exe')));
  });

  // Without a version to start, the stub waits for its message to be read: those cases are for the engine alone.
  for (const [index, { name, current, ...layout }] of CURRENT_VERSION_CASES.entries()) {
    if (!current) continue;
    test(`as the stub: ${name}`, async () => {
      // Up to four tests run at once on the same drive, so each case gets a root of its own, named
      // after its index.
      const root = `${HERE}\\${index}`;
      layVersions(createBlockingFiles({ locate }), root, layout, readFileSync(join(folder, 'witness.exe')));
      write(`${root}\\Zolvarin.exe`, readFileSync(locate(TOOL)));
      // The second argument holds a blank on purpose. If the stub passed it on unquoted, the
      // witness would count four words instead of three and leave no folder.
      const { code, printed } = await run(`${root}\\Zolvarin.exe`, ['--switch', 'два слова']);
      assert.equal(code, 0, printed);
      const trace = `${root}\\versions\\${current}\\Zolvarin.exe --switch два слова`;
      // The stub's exit does not show that the program it started has got as far as making its
      // folder, so the folder is waited for.
      await until(() => exists(trace), PATIENCE_MS);
    });
  }

  test('as the stub: a program that is held back for a moment starts all the same', async () => {
    const root = `${HERE}\\held`;
    const version = `${root}\\versions\\1.0.0`;
    // The version looks complete from the start, but its program arrives only a second after the
    // stub was launched. The stub has to keep trying in the meantime instead of giving up with an
    // error code.
    write(`${version}\\payload-complete.json`, '{}');
    write(`${root}\\Zolvarin.exe`, readFileSync(locate(TOOL)));
    const stub = run(`${root}\\Zolvarin.exe`, ['a', 'b']);
    await sleep(1000);
    write(`${version}\\Zolvarin.exe`, readFileSync(join(folder, 'witness.exe')));
    assert.equal((await stub).code, 0);
  });

  test('lists processes with their parent, path and command line', async () => {
    const shell = `${HERE}\\оболочка.exe`;
    // A copy of the command interpreter under a Cyrillic name becomes the tool's parent. It waits
    // for the tool to end, so it is certain to be running while the list is made.
    write(shell, readFileSync(locate('C:\\windows\\system32\\cmd.exe')));
    await run(shell, ['/c', TOOL, 'list-processes', 'C:\\list.json']);
    const { ok, processes } = readJson('C:\\list.json');
    const { pid, ppid, name, args } = processes.find(({ exePath }: { exePath: string }) => exePath === shell);
    assert.deepEqual([ok, pid > 0, typeof ppid, name], [true, true, 'number', 'оболочка.exe']);
    // The command line is expected as it was passed, with the quotes that the blank in the tool's
    // path calls for.
    assert.ok(args.includes(`"${TOOL}" list-processes`), args);
    // The folder for the output does not exist, so the list cannot be written and the tool must
    // report failure.
    assert.equal((await run(TOOL, ['list-processes', 'C:\\nowhere\\list.json'])).code, 1);
  });

  // Wine takes the identity and stores nothing: only Windows can show that it arrives.
  test('stamps a link, and fails on a missing one', async () => {
    write(`${HERE}\\link.lnk`, shortcutFile({ target: TOOL }));
    assert.equal((await run(TOOL, ['stamp-shortcut', `${HERE}\\link.lnk`, 'an.identity'])).code, 0);
    assert.equal((await run(TOOL, ['stamp-shortcut', `${HERE}\\none.lnk`, 'an.identity'])).code, 1);
  });

  test('cleans up inside the root only, and never the current or the previous version', async () => {
    const root = `${HERE}\\App`;
    const gone = ['App\\versions\\1\\locales\\a.pak', 'App\\old.dll'];
    // Version 3 is the current one and 2 the previous one, which leaves 1 as the only version that
    // may go.
    const kept = ['App\\versions\\2\\a', 'App\\versions\\3\\Zolvarin.exe', 'App\\versions\\3\\payload-complete.json'];
    // `App Saves` begins with the same letters as the root `App`, so comparing paths as bare text
    // would wrongly count it as inside.
    const theirs = ['App Saves\\slot', 'Games\\orbit.exe'];
    for (const file of [...gone, ...kept, ...theirs]) write(`${HERE}\\${file}`);
    write(`${root}\\current.json`, JSON.stringify({ dir: '3', previousDir: '2' }));
    // The first two entries must be deleted despite capitals, a trailing backslash or a forward
    // slash. The others name the root itself, a folder above the kept versions, or something
    // within them, and must be left alone.
    const listed = [
      '\\VERSIONS\\1\\',
      '/old.dll',
      '',
      '\\.',
      '\\versions',
      '\\versions\\2',
      '\\versions\\3\\Zolvarin.exe',
    ];
    // These are disguises. Windows drops a trailing dot, so `versions\3.` means version 3; `..`
    // climbs out to `Games`; and a path cut off at its zero character would become the whole
    // `versions` folder.
    const paths = [...listed, '\\versions\\3.', ' Saves', '\\..\\Games', '\\versions\0\\x'].map(rest => root + rest);
    const manifest = `${root}\\.zolvarin-cleanup.json`;
    // A number and a relative path come first. The tool must pass over both and still handle the
    // entries behind them.
    write(manifest, JSON.stringify({ root, paths: [7, 'Проба сил', ...paths] }, null, 2));

    assert.equal((await run(TOOL, ['cleanup', manifest])).code, 0);
    assert.deepEqual(
      [...gone, ...kept, ...theirs].filter(file => exists(`${HERE}\\${file}`)),
      [...kept, ...theirs],
    );
    // The emptied version folder has to go along with its files, and the manifest is removed once
    // it has been carried out.
    assert.ok(!exists(`${root}\\versions\\1`) && !exists(manifest));
  });
});
