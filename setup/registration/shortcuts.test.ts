/*
 * Drives createShortcuts and the sandbox adapter against a pretend PC, and checks each outcome
 * both in the returned lists and on its disk. The first three tests pass an empty sandbox folder
 * and so go through the registry lookup, the PowerShell script and the stamping. The last one
 * passes a folder instead, and finds registration and links there as JSON files.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ROOT, setupOnPc } from '../testing.ts';
import { createSetupAdapter } from './adapter.ts';

const SHELL_FOLDERS = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders';
/**
 * With both stampAumid and hostToolPath set, stamping is tried as well; the second test leaves
 * them out and so skips it.
 */
const BOTH = { desktop: true, startMenu: true, stampAumid: 'id', hostToolPath: `${ROOT}\\brisvale-host.exe` };

test('a link lands on a moved Desktop with quotes in its name, and stays without its stamp', async t => {
  const { pc, files, adapter } = setupOnPc(t);
  pc.registry.set(SHELL_FOLDERS, { Desktop: "%USERPROFILE%\\Ann’s 'cloud'" });
  const { created, failed, stampFailures } = await adapter.createShortcuts(`${ROOT}\\Zolvarin.exe`, {
    ...BOTH,
    startMenu: false,
  });
  // The registry text holds %USERPROFILE% unexpanded. PowerShell takes the curly ’ for a single
  // quote too, so both kinds have to survive the quoting in the script.
  const link = "C:\\Users\\Player\\Ann’s 'cloud'\\Zolvarin.lnk";
  // A failed stamp does not undo the link: the same path is in created and in stampFailures.
  assert.deepEqual([created, failed, stampFailures.map(({ path }) => path)], [[link], [], [link]]);
  assert.ok(files.readText(link).includes(`${ROOT}\\Zolvarin.exe`));
});

test('a link that could not take its target is not made', async t => {
  const { adapter, names } = setupOnPc(t);
  const { created, failed } = await adapter.createShortcuts('D:\\Игры\\Zolvarin.exe', {
    desktop: true,
    startMenu: false,
  });
  // The empty Desktop shows that the script stopped before Save, so no link without a target is
  // left behind.
  assert.deepEqual([created, failed.length, names('C:\\Users\\Player\\Desktop')], [[], 1, []]);
  assert.match(failed[0]?.error ?? '', /TargetPath/);
});

test('every link that did not come about is named by its place', async t => {
  const { pc, machine } = setupOnPc(t);
  async function failures(env = machine.env) {
    const { failed } = await createSetupAdapter({ ...machine, env }, '').createShortcuts('C:\\x.exe', BOTH);
    return failed.map(({ location, error }) => `${location}: ${error}`);
  }
  // The Start Menu script is refused outright, while the Desktop one reports success without
  // making a file. The refusal is noted during writing and the absent file only after the wait, so
  // Start Menu comes first in the list.
  const blocked = (script = '') => (script.includes('Programs') ? { code: 1, stderr: 'Blocked by policy.' } : {});
  pc.script((tool, args) => (tool === 'powershell' ? blocked(args.at(-1)) : undefined));
  assert.deepEqual(await failures(), [
    'Start Menu: Blocked by policy.',
    'Desktop: shortcut file did not appear after creation',
  ]);
  // Without the key only the environment could name the folders, and the empty one passed next has
  // neither USERPROFILE nor APPDATA.
  pc.registry.remove(SHELL_FOLDERS);
  assert.deepEqual(await failures({}), [
    'Desktop: the Desktop folder could not be resolved',
    'Start Menu: the Start Menu folder could not be resolved',
  ]);
});

test('the sandbox keeps registration and shortcuts in its own folder', async t => {
  const { files, machine } = setupOnPc(t);
  const adapter = createSetupAdapter(machine, 'D:\\');
  const stored = (name: string) => JSON.parse(files.readText(`D:\\${name}`));
  files.write('D:\\registry.json', '{ "softwareKeys": { "Zolvarin": true, "BrisvaleGamesHUB": true, "Other": true } }');
  await adapter.writeRecord({ installDir: ROOT }, { version: '1' });
  await adapter.registerCleanupAgent('later');
  await adapter.createShortcuts('hub.exe', BOTH);
  assert.deepEqual(stored('start-menu\\Zolvarin.lnk.json'), { target: 'hub.exe', appUserModelId: 'id', stamped: true });
  assert.deepEqual(adapter.readInstallCandidatesSync(), [ROOT]);
  assert.deepEqual(await adapter.removeLegacyRegistry(), ['HKCU\\Software\\BrisvaleGamesHUB']);
  assert.equal(await adapter.removeRegistration(), true);
  // Removing the registration takes out our own key; the foreign one and the clean-up command
  // stay.
  assert.deepEqual(stored('registry.json'), { softwareKeys: { Other: true }, cleanupAgent: 'later' });
});
