import assert from 'node:assert/strict';
import { test } from 'node:test';
import { installLauncher } from '../../../platform/standin/pc/install/apps.ts';
import { programFile } from '../../../platform/standin/pc/programs.ts';
import { freshPc, lay } from '../../../platform/standin/pc/testing.ts';
import { createLaunching } from './launching.ts';

const TIDE = 'C:\\GOG Games\\Ember Tide\\EmberTide.exe';
const DONE = { ok: true };

function launching(t: Parameters<typeof freshPc>[0]) {
  const pc = freshPc(t);
  pc.blockingFiles.makeDir('C:\\GOG Games\\Ember Tide');
  pc.blockingFiles.write(TIDE, programFile({}));
  pc.blockingFiles.write('C:\\steam.exe', programFile({ single: true }));
  pc.machine.change(machine => Object.assign(machine.links, { 'steam:': 'C:\\steam.exe' }));
  return {
    pc,
    ...createLaunching({ platform: pc as never }),
    running: () => pc.processes.list().map(({ name }) => name),
  };
}

test('a game starts by the first of its ways that is set', async t => {
  const { pc, launchGame, running } = launching(t);
  assert.deepEqual(await launchGame({ appid: '5 7/0', url: 'https://x', exe: TIDE }), DONE);
  assert.deepEqual(await launchGame({ appid: 0, url: 'https://shop.example/?a=b c', exe: TIDE }), DONE);
  assert.deepEqual(pc.opened, ['steam://rungameid/5%207%2F0', 'https://shop.example/?a=b c']);
  assert.deepEqual(await launchGame({ appid: null, url: '', exe: TIDE }), DONE);
  assert.deepEqual(running(), ['steam.exe', 'EmberTide.exe']);

  const refusals = [
    [{ url: 'epic://x' }, 'No application is associated with the specified file for this operation.'],
    [{ exe: 'C:\\gone.exe' }, 'The system cannot find the file specified.'],
    [{ name: 'Orbit' }, 'Nothing to launch for Orbit (no appid, url or exe)'],
    [{}, 'Nothing to launch for this game (no appid, url or exe)'],
  ] as const;
  for (const [request, error] of refusals) assert.deepEqual(await launchGame(request), { ok: false, error });
});

test('a program starts with its arguments, in its own folder unless told otherwise', async t => {
  const { pc, launchApp, launchGame, launchLauncher } = launching(t);
  const commands: unknown[] = [];
  pc.commands.start = async (...command) => void commands.push(command);
  const app = { exe: ` ${TIDE} `, url: 'https://x', args: ' -a  --b="c d" D:\\e\\ \\"f ""', cwd: 'D:\\', admin: false };
  assert.deepEqual(await launchApp(app), DONE);
  assert.deepEqual(commands, [[TIDE, ['-a', '--b=c d', 'D:\\e\\', '"f', ''], { cwd: 'D:\\' }]]);
  const home = { cwd: 'C:\\GOG Games\\Ember Tide' };
  const cases: [start: () => Promise<unknown>, args: string[], options: object][] = [
    [() => launchApp({ exe: TIDE, cwd: ' ' }), [], home],
    [() => launchLauncher({ id: 'ea', exe: TIDE }), [], home],
    [() => launchGame({ exe: TIDE, args: '-conf "..\\a b.conf"' }), ['-conf', '..\\a b.conf'], home],
    [() => launchGame({ exe: TIDE, args: '-x', cwd: 'D:\\' }), ['-x'], { cwd: 'D:\\' }],
    [() => launchGame({ exe: TIDE, cwd: 'D:\\' }), [], { cwd: 'D:\\' }],
  ];
  for (const [start, args, options] of cases) {
    assert.deepEqual(await start(), DONE);
    assert.deepEqual(commands.at(-1), [TIDE, args, options]);
  }
  assert.deepEqual(await launchApp({ url: 'https://x', admin: true }), DONE);
  assert.deepEqual(pc.opened, ['https://x']);
  assert.deepEqual(await launchApp({ name: 'Orbit', exe: ' ' }), {
    ok: false,
    error: 'No location set for Orbit — set the app’s location in the app editor so it can be launched from here.',
  });
});

test('as administrator: nothing in a path or argument becomes a command of its own', async t => {
  const { pc, launchApp, running } = launching(t);
  const scripts: string[] = [];
  pc.script((_, args) => void scripts.push(args.at(-1) ?? ''));
  const exe = "C:\\Sam’s; “Müller” %TEMP% $(calc)\\it's.exe";
  pc.blockingFiles.makeDir(exe.slice(0, exe.lastIndexOf('\\')));
  pc.blockingFiles.write(exe, programFile({}));
  assert.deepEqual(await launchApp({ exe, args: "x';calc $env:A", admin: true }), DONE);
  assert.match(
    scripts[0] ?? '',
    / -FilePath 'C:\\Sam’’s; “Müller” %TEMP% \$\(calc\)\\it''s\.exe' -ArgumentList 'x'';calc','\$env:A' -WorkingDirectory 'C:\\Sam’’s; “Müller” %TEMP% \$\(calc\)' -Verb RunAs }/,
  );
  assert.deepEqual(running(), ["it's.exe"]);
  pc.blockingFiles.makeDir('D:\\Saves [old]');
  assert.deepEqual(await launchApp({ exe: TIDE, cwd: 'D:\\Saves [old]', admin: true }), DONE);
  const repacked = 'D:\\Tide [Re-Made]\\Tide.exe';
  lay(pc, { [repacked]: programFile({}) });
  assert.deepEqual(await launchApp({ exe: repacked, admin: true }), DONE);
  assert.deepEqual(running(), ["it's.exe", 'EmberTide.exe', 'Tide.exe']);

  pc.elevation.allowed = false;
  const error = 'This command cannot be run due to the error: The operation was canceled by the user.';
  assert.deepEqual(await launchApp({ exe: TIDE, admin: true }), { ok: false, error });
  pc.script(() => ({ missing: true }));
  assert.deepEqual(await launchApp({ exe: TIDE, admin: true }), { ok: false, error: 'powershell.exe was not found.' });
});

test('what Windows does not start directly starts as by a double click', async t => {
  const { pc, launchApp, launchGame, launchLauncher, running } = launching(t);
  pc.blockingFiles.write('D:\\Fans.exe', programFile({ needs: { admin: true, argument: '-quiet' } }));
  pc.blockingFiles.write('D:\\Play offline.bat', programFile({}));
  assert.deepEqual(
    await launchApp({ exe: 'D:\\Fans.exe', args: '-quiet' }),
    DONE,
    'its maker asks for administrator rights',
  );
  assert.deepEqual(await launchApp({ exe: 'D:\\Play offline.bat' }), DONE);
  assert.deepEqual(running(), ['Fans.exe', 'Play offline.bat']);

  pc.elevation.allowed = false;
  const error = 'This command cannot be run due to the error: The operation was canceled by the user.';
  for (const start of [launchApp, launchGame, launchLauncher]) {
    assert.deepEqual(await start({ id: 'ea', exe: 'D:\\Fans.exe', args: '-quiet' }), { ok: false, error });
  }
});

test('a launcher opens by its link, its Store id or its program', async t => {
  const { pc, launchLauncher, running } = launching(t);
  assert.deepEqual(await launchLauncher({ id: ' STEAM ' }), DONE);
  assert.deepEqual(await launchLauncher({ id: 'xbox' }), { ok: false, error: 'Xbox app is not installed.' });
  assert.deepEqual(pc.opened, [
    'steam://open/library',
    'shell:AppsFolder\\Microsoft.GamingApp_8wekyb3d8bbwe!Microsoft.Xbox.App',
  ]);
  assert.deepEqual(await launchLauncher({ id: 'ea', exe: TIDE }), DONE);
  assert.deepEqual(running(), ['steam.exe', 'EmberTide.exe']);
  for (const exe of ['', 'C:\\gone.exe']) {
    assert.deepEqual(await launchLauncher({ id: 'ea', exe }), { ok: false, error: 'EA App is not installed.' });
  }
  assert.deepEqual(await launchLauncher({ id: 'nobody' }), { ok: false, error: 'Unknown launcher.' });

  installLauncher(pc, 'xbox');
  assert.deepEqual(await launchLauncher({ id: 'xbox' }), DONE);
  pc.script(tool => (tool === 'powershell' ? { missing: true } : undefined));
  assert.deepEqual(await launchLauncher({ id: 'xbox' }), DONE, 'nobody can tell that it is missing');
  pc.system.openLink = () => Promise.reject(new Error('explorer.exe was not found.'));
  assert.deepEqual(await launchLauncher({ id: 'xbox' }), { ok: false, error: 'explorer.exe was not found.' });
});
