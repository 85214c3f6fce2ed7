// The test's end of the windows that Zolvarin opens under Wine: it takes the place of their pages.
import { once } from 'node:events';
import { type AddressInfo, createServer, type Socket } from 'node:net';
import { createInterface } from 'node:readline';
import { until } from '../until.ts';

export const PATIENCE_MS = 150_000;

/** What a window says first. */
export interface Greeting {
  url: string;
  pid: number;
  exePath: string;
  version: string;
}

function pageOf(socket: Socket) {
  const pushes: unknown[] = [];
  const answers: unknown[] = [];
  const page = {
    ...({} as Greeting),
    pushes,
    /** Calls a member of the page's bridge, one at a time. */
    // biome-ignore lint/suspicious/noExplicitAny: the test says what each answer must be
    async ask(name: string, ...args: unknown[]): Promise<any> {
      socket.write(`${JSON.stringify({ name, args })}\n`);
      await until(() => answers.length || socket.closed, PATIENCE_MS);
      return answers.shift();
    },
    /** Until its process has ended. */
    ended: () => until(() => socket.closed, PATIENCE_MS),
  };
  // A process that is stopped resets the connection.
  createInterface(socket.on('error', () => {}))
    .on('error', () => {})
    .on('line', line => {
      const message = JSON.parse(line);
      if ('answer' in message) answers.push(message.answer);
      else if ('pushed' in message) pushes.push(message.pushed);
      else Object.assign(page, message);
    });
  return page;
}

export async function watchWindows() {
  const opened: ReturnType<typeof pageOf>[] = [];
  const server = createServer(socket => opened.push(pageOf(socket.unref()))).listen(0, '127.0.0.1');
  await once(server.unref(), 'listening');
  return {
    port: String((server.address() as AddressInfo).port),
    async next() {
      await until(() => opened[0]?.url, PATIENCE_MS);
      return opened.shift() as ReturnType<typeof pageOf>;
    },
  };
}
