// Fails or stops the engine at every single file operation in turn: there must still be a hub and a library.
import assert from 'node:assert/strict';
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { attempt } from '../../common/attempt.ts';
import { createBlockingFiles } from '../../platform/node/files.ts';
import type { BlockingFiles, Commands } from '../../platform/platform.ts';
import { performInstall } from '../install/ladder.ts';
import { listEntryFiles } from '../layout/trees.ts';
import { resolveCurrentVersion } from '../layout/versions.ts';
import type { SetupMachine } from '../machine.ts';
import { createFileAdapter } from '../registration/file.ts';
import { contentsOf, failure, instantClock, layIn, payloadOf } from '../testing.ts';

export const disk = createBlockingFiles();

type Fault = 'fails once' | 'keeps failing' | 'stops before it' | 'stops halfway';

/** What is left of an operation whose process dies in the middle of it. */
const HALFWAY: Record<string, (path: string, second: string) => void> = {
  write: (path, text) => disk.write(path, text.slice(0, text.length / 2)),
  copy: (from, to) =>
    disk.stat(from).kind === 'folder' ? disk.makeDir(to) : disk.write(to, disk.readText(from).slice(0, 3)),
  remove(path) {
    const inside = listEntryFiles(disk, path).files;
    for (const name of inside.slice(Math.floor(inside.length / 2))) disk.remove(join(path, name));
  },
};
const CHANGING = [...Object.keys(HALFWAY), 'makeDir', 'rename'];

/** These tell a failure by their answer. */
const QUIET_FAILURES: Record<string, unknown> = { exists: false, isFree: false, freeSpace: null };

/** The disk, with a fault at its n-th operation. A process that has stopped changes nothing any more. */
function faultyDisk(fault: Fault, at: number) {
  const stops = fault.startsWith('stops');
  const state = { count: 0, hit: '', stopped: false, cameAgain: false };
  const wrap = (name: string, act: (...args: string[]) => unknown) => (path: string, second: string) => {
    if (stops && !CHANGING.includes(name)) return act(path, second);
    const operation = `${name} ${path}`;
    const isDue = ++state.count === at;
    state.cameAgain ||= operation === state.hit;
    if (isDue) Object.assign(state, { hit: operation, stopped: stops });
    if (isDue && fault === 'stops halfway') attempt(() => HALFWAY[name]?.(path, second));
    if (!isDue && !state.stopped && !(fault === 'keeps failing' && operation === state.hit)) return act(path, second);
    if (name in QUIET_FAILURES) return QUIET_FAILURES[name];
    throw failure('EIO');
  };
  const operations = Object.entries(disk).map(([name, act]) => [name, wrap(name, act)]);
  return { state, files: Object.fromEntries(operations) as BlockingFiles };
}

/** Everything below a folder, parents first: each file with its text, each folder with null. */
function snapshotOf(folder: string): Map<string, string | null> {
  const { folders, files } = listEntryFiles(disk, folder);
  return new Map([
    ...folders.map(name => [name, null] as const),
    ...files.map(name => [name, disk.readText(join(folder, name))] as const),
  ]);
}

/** Writes only what differs. */
function restore(folder: string, wanted: ReturnType<typeof snapshotOf>) {
  const found = snapshotOf(folder);
  for (const [name, text] of found) if (wanted.get(name) !== text) disk.remove(join(folder, name));
  for (const [name, text] of wanted) {
    if (found.get(name) === text) continue;
    if (text === null) disk.makeDir(join(folder, name));
    else disk.write(join(folder, name), text);
  }
}

type Round = (folder: string, faulty: ReturnType<typeof faultyDisk>) => Promise<void> | void;

/** Thousands of rounds write here, so a folder in memory is taken where the system has one. */
const SCRATCH = existsSync('/dev/shm') ? '/dev/shm' : tmpdir();

/** Runs the round on a fresh copy of the prepared folder for each fault at each operation. */
export async function atEveryOperation(prepare: (folder: string) => unknown, round: Round) {
  const home = mkdtempSync(join(SCRATCH, 'interrupted-'));
  const folder = join(home, 'pc');
  try {
    await prepare(folder);
    const prepared = snapshotOf(folder);

    const play = async (fault: Fault, at: number) => {
      const faulty = faultyDisk(fault, at);
      restore(folder, prepared);
      try {
        await round(folder, faulty);
      } catch (cause) {
        throw new Error(`${fault} at operation ${at}: ${faulty.state.hit}`, { cause });
      }
      assert.ok(faulty.state.hit || at > 5, 'the round ran on the faulty disk');
      return faulty.state;
    };

    // The harder fault of each pair is left out where it would be the very same round again.
    for (let at = 1; ; at++) {
      const { hit, cameAgain } = await play('fails once', at);
      if (!hit) break;
      if (cameAgain) await play('keeps failing', at);
    }
    for (let at = 1; ; at++) {
      const { hit } = await play('stops before it', at);
      if (!hit) break;
      if (Object.keys(HALFWAY).some(name => hit.startsWith(`${name} `))) await play('stops halfway', at);
    }
  } finally {
    rmSync(home, { recursive: true, force: true });
  }
}

export const LIBRARY = {
  'Local Storage/leveldb/000003.log': 'zolvarin-games: three hundred',
  'pins/orbit.jpg': 'a picture',
  'window.json': '{}',
};

function install(folder: string, version: string, blockingFiles = disk) {
  const sourceDir = join(folder, `setup-${version}`);
  if (!disk.exists(sourceDir)) layIn(disk, sourceDir, payloadOf(version));
  const machine: SetupMachine = {
    os: 'other',
    env: {},
    blockingFiles,
    clock: instantClock(),
    commands: { run: async () => ({ ok: true, stdout: '1 0 init' }) } as unknown as Commands,
    app: {
      exePath: join(sourceDir, 'Zolvarin.exe'),
      pid: 7,
      parentPid: 1,
      folders: { appData: folder, temp: folder, desktop: folder },
    },
  };
  const adapter = createFileAdapter(machine, join(folder, 'windows'));
  return performInstall(machine, { installDir: join(folder, 'Zolvarin'), sourceDir, adapter, version });
}

/** The version that a click on the shortcut starts, once every file of it has been compared. */
function startedVersion(pc: string): string | null {
  const link = () => JSON.parse(disk.readText(join(pc, 'windows/desktop/Zolvarin.lnk.json'))).target;
  const target: string = attempt(link, join(pc, 'Zolvarin/Zolvarin.exe'));
  const program = attempt(() => disk.readText(target));
  const folder =
    program === 'the stub' ? resolveCurrentVersion(disk, dirname(target))?.dir : program && dirname(target);
  if (!folder) return null;
  const version = disk.readText(join(folder, 'Zolvarin.exe')).replace('the hub, version ', '');
  for (const [name, text] of Object.entries(payloadOf(version))) assert.equal(disk.readText(join(folder, name)), text);
  return version;
}

export const NEW = '0.7.0';

/** Installs the new version over these, the last of which is current. */
export function interruptInstall(before: string[], { flat = false } = {}) {
  const finishedFrom = new Set<string>();
  return atEveryOperation(
    async folder => {
      layIn(disk, join(folder, 'Data'), LIBRARY);
      for (const version of before) {
        if (flat) layIn(disk, join(folder, 'Zolvarin'), payloadOf(version));
        else await install(folder, version);
        disk.remove(join(folder, `setup-${version}`));
      }
      layIn(disk, join(folder, `setup-${NEW}`), payloadOf(NEW));
    },
    async (folder, { files, state }) => {
      const root = join(folder, 'Zolvarin');
      const isDone = await install(folder, NEW, files).then(Boolean, () => false);
      const started = startedVersion(folder);
      if (before.length) assert.ok(started === NEW || started === before.at(-1), `${started} starts`);
      if (isDone && !state.stopped) assert.equal(resolveCurrentVersion(disk, root)?.version, NEW);

      // Most faults leave a disk that an earlier one left too, apart from the times noted in it, which no install reads.
      const left = JSON.stringify([...snapshotOf(folder)]).replace(/\d{4}-\d\d-\d\dT[\d:.]*/g, '');
      if (finishedFrom.has(left)) return;
      finishedFrom.add(left);

      const { versionDir } = await install(folder, NEW);
      assert.equal(startedVersion(folder), NEW);
      assert.deepEqual(
        disk.list(root).map(({ name }) => name),
        ['current.json', 'versions', 'Zolvarin.exe'],
      );
      assert.ok(disk.list(join(root, 'versions')).length <= 2);
      assert.equal(
        JSON.parse(disk.readText(join(folder, 'windows/registry.json'))).installRecord.versionDir,
        versionDir,
      );
      assert.deepEqual(contentsOf(disk, join(folder, 'Data')), LIBRARY);
    },
  );
}
