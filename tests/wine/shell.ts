// Runs under Wine in Electron's place: starts the packed application on the made-up Electron.
// It shows no pages. Each window connects to the test instead, which then calls the host as the page would.
import { appendFileSync, mkdirSync, readFileSync } from 'node:fs';
import { type RequestOptions, request } from 'node:http';
import Module from 'node:module';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { createInterface } from 'node:readline';
import { format } from 'node:util';
import { extractAll } from '@electron/asar';
import { makeUpElectron } from '../made-up-electron.ts';
import { fillWinesGaps } from './gaps.ts';
import type { Greeting } from './windows.ts';

const { APPDATA = '', USERPROFILE = '', TEST_PORT, TEST_INTERNET } = process.env;
const home = dirname(process.execPath);

mkdirSync('C:\\logs', { recursive: true });
/**
 * Several processes of the application can run at once, so each writes to a log named after its
 * process id. Appending synchronously keeps the last words of a process that dies right after.
 */
const log = (...words: unknown[]) => appendFileSync(`C:\\logs\\${process.pid}.txt`, `${format(...words)}\n`);
Object.assign(console, { log, info: log, debug: log, warn: log, error: log });
// The monitor event only observes: the error is logged and the process still ends as it would have
// without a listener.
process.on('uncaughtExceptionMonitor', log);
// Node names its script after the program.
process.argv.splice(1, 1);
log(process.argv);

const appDir = `C:\\unpacked\\${process.pid}`;
// Plain Node cannot read inside an asar archive as Electron does, so it is unpacked, into a
// separate folder for each process.
extractAll(join(home, 'resources/app.asar'), appDir);
const { version } = JSON.parse(readFileSync(join(appDir, 'package.json'), 'utf8'));

// The updater asks for Electron long after the start.
const loader = Module as unknown as { _load(name: string, ...rest: unknown[]): unknown };
const load = loader._load;
// `electron` is looked up at each call, so the hook can be installed before the constant below is
// set. Every other name goes to Node's own loader.
loader._load = (name, ...rest) => (name === 'electron' ? electron : load.call(loader, name, ...rest));

const { electron, app, windows, startHub, openPage } = makeUpElectron(home, appDir);
const folders = { exe: process.execPath, appData: APPDATA, desktop: join(USERPROFILE, 'Desktop'), temp: tmpdir() };
for (const [name, path] of Object.entries(folders)) app.setPath(name, path);
Object.assign(app, {
  isPackaged: true,
  getName: () => 'Zolvarin',
  getVersion: () => version,
  quit() {
    app.emit('before-quit');
    // Exiting a turn later lets the code that called `quit` finish first.
    setImmediate(() => process.exit());
  },
});
Object.assign(electron, {
  dialog: { showErrorBox: log },
  net: {
    // The whole address travels as one encoded parameter: `https:`, `host` and `/a?b=1` become
    // `?u=https%3A%2F%2Fhost%2Fa%3Fb%3D1`, so its own query does not mix with the outer one.
    request: ({ protocol, hostname, path, headers }: RequestOptions) =>
      request(`${TEST_INTERNET}?u=${encodeURIComponent(`${protocol}//${hostname}${path}`)}`, { headers }),
  },
});

function handToTest({ webContents }: (typeof windows)[number]) {
  const test = connect(Number(TEST_PORT), '127.0.0.1');
  const send = (message: object) => test.write(`${JSON.stringify(message)}\n`);
  // Replaced before the page is opened, so that whatever the host pushes from then on goes over
  // the socket.
  Object.assign(webContents, {
    isDestroyed: () => false,
    send: (_channel: string, _name: string, pushed: unknown) => send({ pushed }),
  });
  const [api = {}] = Object.values(openPage(webContents, { url: webContents.url, parent: null }));
  const greeting: Greeting = { url: webContents.url, pid: process.pid, exePath: process.execPath, version };
  send(greeting);
  createInterface(test).on('line', async line => {
    const { name, args } = JSON.parse(line);
    // JSON leaves out undefined values, and a message without `answer` would not be taken for a
    // reply. Null keeps the key, also for a name the bridge lacks.
    send({ answer: (await api[name]?.(...args)) ?? null });
  });
  // Once the connection to the test breaks, the process has nobody left to serve and ends itself.
  test.on('error', () => process.exit(1));
}

// Comes first so that the hub's earliest child process already goes through the replaced
// functions.
fillWinesGaps();
startHub();
const handed = new Set<unknown>();
setInterval(() => {
  // Checked anew on each tick, because a window may reach a matching address only some time after
  // it was made. `handed` keeps it from being connected twice.
  const shown = windows.filter(({ webContents }) => /^http:|(setup|uninstalled)\.html$/.test(webContents.url));
  for (const window of shown.filter(window => !handed.has(window))) {
    handed.add(window);
    handToTest(window);
  }
}, 50);
