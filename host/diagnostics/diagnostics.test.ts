import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { InstallOutcomeRecord } from '../../setup/records/outcomes.ts';
import { makeUpPlatform } from '../../tests/made-up-platform.ts';
import { createDiagnostics } from './diagnostics.ts';
import { installOutcomeLine, outcomesWorthLogging } from './outcomes.ts';

const attempt = (day: number, ok: boolean): InstallOutcomeRecord => ({ at: `2026-03-0${day}T10:00:00.000Z`, ok });

test('the log tells of failed installs until a success has been told', () => {
  const cases: [string, string][] = [
    ['+--', '--'],
    ['-+', '+'],
    ['+', ''],
    ['++', ''],
    ['-----', '---'],
    ['--++', ''],
    ['', ''],
  ];
  for (const [history, logged] of cases) {
    const records = [...history].map((sign, index) => attempt(index + 1, sign === '+'));
    const expected = records.slice(records.length - logged.length);
    assert.deepEqual(outcomesWorthLogging(records), expected, history);
  }
});

test('an outcome reads as one line', () => {
  assert.equal(
    installOutcomeLine({
      at: '2026-03-01T10:00:00.000Z',
      ok: false,
      appVersion: '0.6.1',
      flow: 'updater',
      stage: 'Copying files',
      errorMessage: 'The install payload could not be copied',
      causeCode: 'EBUSY',
      causeMessage: null,
      entry: 'resources',
      events: [{ kind: 'app-force-closed' }, {}],
    }),
    'install failed during Copying files (2026-03-01, v0.6.1, updater): The install payload could not be copied' +
      ' [cause: EBUSY | resources] [events: app-force-closed, ?]',
  );
  assert.equal(installOutcomeLine({ ok: true }), 'install succeeded (unknown date, v?, unknown flow)');
});

test('outcomes come from the marked data folder and from a Setup that could not write there', async t => {
  const { platform, root } = makeUpPlatform(t);
  const data = join(root, 'Moved Data');
  const write = (path: string, value: unknown) => {
    mkdirSync(join(root, path, '..'), { recursive: true });
    writeFileSync(join(root, path), typeof value === 'string' ? value : JSON.stringify(value));
  };
  write('AppData/Zolvarin/data-location.txt', `${data}\n`);
  write('Moved Data/install-history.json', [attempt(1, true), attempt(3, false)]);
  write('Moved Data/last-install-result.json', '{ broken');
  write('Temp/Zolvarin-Setup-Data/last-install-result.json', attempt(2, false));

  const diagnostics = createDiagnostics(platform);
  diagnostics.loadInstallOutcomes();
  const answer = await diagnostics.handlers.mainDiag({});
  assert.ok(answer.ok);
  assert.deepEqual(answer.installOutcomes, {
    last: attempt(3, false),
    history: [attempt(1, true), attempt(2, false), attempt(3, false)],
  });
  assert.deepEqual(answer.stats, { setup: { lines: 2, failures: 2 } });
});

test('the first question about the processors already has an answer', async t => {
  const { handlers } = createDiagnostics(makeUpPlatform(t).platform);
  const answer = await handlers.cpuDiag({});
  assert.ok(answer.ok);
  assert.deepEqual(answer.metrics, [{ type: 'Browser', cpu: 1.2, memoryKB: 2048 }]);
  assert.ok(answer.sampler.samples >= 1);
});

test('diagnostics land on the Desktop and nowhere else', async t => {
  const { platform, root } = makeUpPlatform(t);
  const { saveDiagnostics } = createDiagnostics(platform).handlers;
  const names: Record<string, string> = {
    'session.txt': 'session.txt',
    '..\\..\\Startup\\run.TXT': 'run.TXT',
    '/etc/cron.d/job.txt': 'job.txt',
    'C:stream.txt': 'stream.txt',
  };
  for (const [fileName, saved] of Object.entries(names)) {
    const path = join(root, 'Desktop', saved);
    assert.deepEqual(await saveDiagnostics({ fileName, text: 'größer' }), { ok: true, path, fileName: saved });
    assert.equal(readFileSync(path, 'utf8'), 'größer');
  }

  const missing = { ok: false, error: 'missing filename or diagnostics text' };
  for (const sent of [{}, { fileName: 'a.txt', text: '' }, { fileName: 'a.exe', text: 'x' }, { text: 'x' }]) {
    assert.deepEqual(await saveDiagnostics(sent), missing);
  }
  mkdirSync(join(root, 'Desktop/folder.txt'));
  const refused = await saveDiagnostics({ fileName: 'folder.txt', text: 'x' });
  assert.match(refused.ok ? '' : refused.error, /EISDIR/);
});
