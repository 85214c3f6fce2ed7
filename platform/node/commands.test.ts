/*
 * Runs real programs, mostly Node itself and once a shell, and compares what comes back. Where a
 * call exists in a waiting and a blocking form, both must give equal results, so a change to one
 * has to be made in the other. Long-lived helpers are followed through callbacks that settle
 * promises. Some tests change the environment of this very process and put it back afterwards,
 * since children inherit from it.
 */
import assert from 'node:assert/strict';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { createCommands } from './commands.ts';

const commands = createCommands();
const node = process.execPath;

test('run and runBlocking keep what was printed and put each failure in one sentence', async () => {
  // `expected` names only the fields that matter to a case. The second one shows how an error is
  // found: the blank first line of stderr is passed over, and "Disk full" is trimmed and kept.
  const cases: [name: string, script: string, options: object, expected: object][] = [
    ['success', 'console.log("é")', {}, { ok: true, stdout: 'é\n', error: '' }],
    [
      'the program explains itself',
      'console.log("half"); console.error("\\n Disk full\\nat line 1"); process.exitCode = 3',
      {},
      { ok: false, stdout: 'half\n', error: 'Disk full' },
    ],
    ['a silent failure', 'process.exitCode = 3', {}, { ok: false, error: 'node failed with exit code 3.' }],
    [
      'too much',
      'process.stdout.write("x".repeat(5000))',
      { maxBytes: 1000 },
      { ok: false, stdout: 'x'.repeat(1000), error: 'node printed more than expected.' },
    ],
  ];
  await Promise.all(
    cases.map(async ([name, script, options, expected]) => {
      const later = await commands.run(node, ['-e', script], options);
      // Fields that `expected` leaves out are filled from the result itself, so they compare equal
      // and only the named ones are tested.
      assert.deepEqual({ ...later, ...expected }, later, name);
      // Here the whole result counts, including the fields that the case did not name.
      assert.deepEqual(commands.runBlocking(node, ['-e', script], options), later, `${name}, blocking`);
    }),
  );
});

test('a program that takes too long is ended, and what it said so far counts', async () => {
  // The shell speaks at once, even on a busy machine.
  const slow: [string, string[], object] = ['sh', ['-c', 'echo first; exec sleep 60'], { timeoutMs: 600 }];
  // `exec` puts sleep in the place of the shell, so the kill reaches the process that waits and no
  // grandchild is left.
  const expected = { ok: false, stdout: 'first\n', stderr: '', error: 'sh did not answer in time.' };
  const later = commands.run(...slow);
  assert.deepEqual(await later, expected);
  assert.deepEqual(commands.runBlocking(...slow), expected);
});

test('a missing program is a sentence in run and a refusal in start', async () => {
  const missing = '/no/such/program.exe';
  const answer = { ok: false, stdout: '', stderr: '', error: `${missing} was not found.` };
  assert.deepEqual(await commands.run(missing, ['secret']), answer);
  assert.deepEqual(commands.runBlocking(missing, ['secret']), answer);
  await assert.rejects(commands.start(missing, []), { message: answer.error, code: 'ENOENT' });
  // The system reports ENOENT for a missing folder as well as for a missing program; the message
  // must name the folder.
  await assert.rejects(
    commands.start(node, [], { cwd: '/no/such/folder' }),
    /folder .*no\/such\/folder does not exist/,
  );
  // A NUL character makes `spawn` throw at once instead of sending an error event. The caller
  // still gets a rejection.
  await assert.rejects(commands.start(node, ['\0']), /node could not be started/, 'refused before it is tried');
});

test('start gives the program its folder and environment, without our release token', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'commands-'));
  process.env.GH_TOKEN = 'secret';
  try {
    // The file is renamed once it is complete, so the reader below cannot catch it empty. A
    // variable that is not set is written as the word "undefined".
    const write =
      'require("fs").writeFileSync("out.new", String(process.env.GH_TOKEN)); fs.renameSync("out.new", "out")';
    await commands.start(node, ['-e', write], { cwd: folder });
    // `start` settles when the program has started, not when it has ended, so the file is looked
    // for again after every 20 ms.
    const written = async (): Promise<string> =>
      readFile(join(folder, 'out'), 'utf8').catch(() => new Promise(r => setTimeout(r, 20)).then(written));
    assert.equal(await written(), 'undefined');
  } finally {
    // Assigning undefined would leave the text "undefined" in the environment; only `delete`
    // removes the variable.
    delete process.env.GH_TOKEN;
    await rm(folder, { recursive: true });
  }
});

test('a helper speaks in lines until it is stopped', async () => {
  const lines: string[] = [];
  const echo = 'process.stdin.on("data", d => process.stdout.write("got " + d)); console.log("READY")';
  let heard = () => {};
  // Each call replaces `heard`, so the promise has to be made before whatever causes the line.
  // Otherwise the line could come first and the wait would not end.
  const next = () => new Promise<void>(resolve => (heard = resolve));
  const ready = next();
  let ended: () => void;
  const exit = new Promise<void>(resolve => (ended = resolve));
  const helper = commands.keepRunning(node, ['-e', echo], {
    onLine(line) {
      lines.push(line);
      heard();
    },
    onExit: () => ended(),
  });
  await ready;
  const answer = next();
  helper.writeLine('1 2 3');
  await answer;
  assert.deepEqual(lines, ['READY', 'got 1 2 3']);
  helper.stop();
  await exit;
  assert.equal(helper.isOpen(), false);
  assert.throws(() => helper.writeLine('late'), /no longer running/);
});

test('a helper that cannot start says so once', async () => {
  const error = await new Promise<Error>(resolve => {
    const helper = commands.keepRunning('/no/such/helper', [], { onStartError: resolve });
    // A failed start leaves no process number, which shows at once, while the error event comes
    // later.
    assert.equal(helper.isOpen(), false);
  });
  assert.match(error.message, /was not found/);
});

test('isAlive knows running and missing processes', () => {
  assert.equal(commands.isAlive(process.pid), true);
  // An ordinary user may not signal process 1. The refusal itself proves that the process exists.
  assert.equal(commands.isAlive(1), true, 'not ours, yet alive');
  // Zero and negative numbers would address process groups, and 2 ** 22 + 1 lies above the highest
  // number that Linux gives out.
  for (const pid of [0, -1, 1.5, Number.NaN, 2 ** 22 + 1]) assert.equal(commands.isAlive(pid), false, String(pid));
});

test('helpers do not inherit the module path of another PowerShell', async t => {
  process.env.PSModulePath = 'C:\\Program Files\\PowerShell\\7\\Modules';
  t.after(() => delete process.env.PSModulePath);
  const { run, runBlocking, keepRunning } = createCommands();
  const call = [process.execPath, ['-p', "'PSModulePath' in process.env"]] as const;
  // The helper prints one line, and that line settles the promise. All three ways of starting a
  // program must drop the variable.
  const said = new Promise(onLine => keepRunning(...call, { onLine }));
  assert.deepEqual(
    [(await run(...call)).stdout.trim(), runBlocking(...call).stdout.trim(), await said],
    ['false', 'false', 'false'],
  );
});
